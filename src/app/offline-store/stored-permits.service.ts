import { Injectable, inject, signal } from '@angular/core';
import { PhoneFull } from '../core/device/phone-full';
import { SureStoreService } from '../core/device/sure-store.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { TurnsService } from '../core/device/turns.service';
import { UnsentService } from '../core/session/unsent.service';
import type { OfflinePermitRecord, UploadState } from './offline-permit';

const PERMITS = 'offline-permits';
/** The ids of those that left the phone last. */
const SENT = 'offline-permits-sent';
const INTERRUPTED = 'offline-interrupted';
const HOUR = 3_600_000;

type Change = (permit: OfflinePermitRecord) => OfflinePermitRecord;

/**
 * The permits that wait on the phone, oldest first. Each change reads the list, changes it and writes it back before the
 * next one begins; one that can't be written throws and has changed nothing.
 */
@Injectable({ providedIn: 'root' })
export class StoredPermitsService {
  private readonly clock = inject(SteadyClockService);
  private readonly store = inject(SureStoreService);
  private readonly turns = inject(TurnsService);
  private readonly unsent = inject(UnsentService);
  private readonly latest = signal<readonly OfflinePermitRecord[]>([]);
  /** As they were read or written last. */
  readonly permits = this.latest.asReadonly();
  private readonly beingChanged = new Set<string>();
  /** The user was about to change it when the phone ended the client for its camera: he comes back to do it. */
  private interrupted?: { id: string; at: number };
  private readonly begun = this.store
    .get<typeof this.interrupted>(INTERRUPTED)
    .then((interrupted) => (this.interrupted = interrupted))
    .catch(() => undefined);
  /** What isn't written yet: a full phone knows it as long as the app runs, and writes it once there is room. */
  private readonly notes = new Map<string, UploadState | 'sent'>();

  read(): Promise<OfflinePermitRecord[]> {
    return this.turns.take(PERMITS, () => this.load());
  }

  private async load(): Promise<OfflinePermitRecord[]> {
    await this.begun;
    const permits = (await this.store.get<OfflinePermitRecord[]>(PERMITS)) ?? [];
    const known = permits.flatMap((permit) => {
      const note = this.notes.get(permit._id);
      return note === 'sent' ? [] : note ? { ...permit, upload: { ...permit.upload, ...note } } : permit;
    });
    this.latest.set(known);
    return known;
  }

  /** A second time adds nothing, also when the permit has been sent since: its draft may stand in another window. */
  add(permit: OfflinePermitRecord): Promise<void> {
    return this.write(async (permits) => {
      const known = [...permits.map(({ _id }) => _id), ...(await this.sent())];
      return known.includes(permit._id) ? permits : [...permits, permit];
    });
  }

  /** Lets the user change a permit, also while it is being sent as it was. Resolves to whether the server had it not yet. */
  async changeByUser(id: string, ask: () => Promise<Change>): Promise<boolean> {
    this.beingChanged.add(id);
    try {
      await this.store.set(INTERRUPTED, { id, at: this.clock.mark() }).catch(() => undefined);
      const change = await ask();
      let isInTime = false;
      await this.write((permits) => {
        const place = permits.findIndex(({ _id, upload }) => _id === id && !upload?.permit_id);
        isInTime = place >= 0;
        return isInTime ? permits.with(place, change(permits[place])) : permits;
      });
      return isInTime;
    } finally {
      this.beingChanged.delete(id);
      this.letGo();
    }
  }

  /** A permit that its user is about to change must not be sent as it was. */
  async isBeingChanged(id: string): Promise<boolean> {
    const { interrupted } = this;
    const isAwaited = interrupted?.id === id && (await this.clock.age(interrupted.at)) < HOUR;
    return isAwaited || this.beingChanged.has(id);
  }

  /** The user leaves the permits as they are: one that he was about to change waits for him no longer. */
  letGo(): void {
    this.interrupted = undefined;
    this.store.remove(INTERRUPTED).catch(() => undefined);
  }

  /** How far a permit has come; the phone gives it up once it is "sent". */
  async note(id: string, state: UploadState | 'sent'): Promise<void> {
    const before = this.notes.get(id);
    const isSent = state === 'sent' || before === 'sent';
    this.notes.set(id, isSent ? 'sent' : { ...before, ...state });
    const sent = isSent && [...(await this.sent()), id].slice(-100);
    if (sent) await this.store.set(SENT, sent).catch(() => undefined);
    await this.unsent.keep(PERMITS, () => this.writeNotes());
  }

  /** Throws on a phone that can't: it will have forgotten them when it is started again. */
  writeNotes(): Promise<void> {
    return this.write((permits) => permits);
  }

  private async sent(): Promise<string[]> {
    return (await this.store.get<string[]>(SENT).catch(() => undefined)) ?? [];
  }

  private write(
    change: (permits: OfflinePermitRecord[]) => OfflinePermitRecord[] | Promise<OfflinePermitRecord[]>,
  ): Promise<void> {
    return this.turns.take(PERMITS, async () => {
      const noted = [...this.notes];
      const permits = await change(await this.load());
      await this.store.set(PERMITS, permits).catch(() => {
        throw new PhoneFull();
      });
      this.latest.set(permits);
      for (const [id, note] of noted) if (this.notes.get(id) === note) this.notes.delete(id);
    });
  }
}
