import { Injectable, computed, inject, signal } from '@angular/core';
import { CameraClosed } from '../core/device/camera.service';
import { PhoneFull } from '../core/device/phone-full';
import { DurableStoreService } from '../core/device/durable-store.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { MutexService } from '../core/device/mutex.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import {
  type EndedStatus,
  type OfflinePermitRecord,
  type UploadState,
  endingOf,
  withSections,
} from './offline-permit';
import { mayLeave } from './upload-news';

const PERMITS = 'offline-permits';
/** The ids of those that left the phone last. */
const SENT = 'offline-permits-sent';
/** So long a permit waits for the photo with which its work ends. Then the server has to know of it as it is. */
const HOUR = 3_600_000;

const isWaiting = ({ upload }: OfflinePermitRecord) => !upload?.isSent;

/**
 * The permits that wait on the phone, oldest first. Each change reads the list, changes it and writes it back before the
 * next one begins; one that can't be written throws and has changed nothing.
 */
@Injectable({ providedIn: 'root' })
export class StoredPermitsService {
  private readonly clock = inject(SteadyClockService);
  private readonly store = inject(DurableStoreService);
  private readonly turns = inject(MutexService);
  private readonly unsent = inject(FormDraftsService);
  private readonly latest = signal<readonly OfflinePermitRecord[]>([]);
  /** As they were read or written last. */
  readonly permits = computed(() => this.latest().filter(isWaiting));
  /** What isn't written yet: a full phone knows it as long as the app runs, and writes it once there is room. */
  private readonly notes = new Map<string, UploadState>();
  /** Until then nobody knows whether its user ends the work: he may close the camera. */
  photographed: Promise<unknown> = Promise.resolve();

  async read(): Promise<OfflinePermitRecord[]> {
    return (await this.readAll()).filter(isWaiting);
  }

  /** With those that the server has, and whose user doesn't know yet what he must. */
  readAll(): Promise<OfflinePermitRecord[]> {
    return this.turns.runExclusive(PERMITS, () => this.load());
  }

  private async load(): Promise<OfflinePermitRecord[]> {
    const permits = (await this.store.get<OfflinePermitRecord[]>(PERMITS)) ?? [];
    const known = permits.map((permit) => {
      const note = this.notes.get(permit._id);
      return note ? { ...permit, upload: { ...permit.upload, ...note } } : permit;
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

  /**
   * The user ends the work with a photo of its site, also while the permit is being sent as it was: who sends it tells him
   * that he was late. Resolves to false, and asks for no photo, where the server had it before.
   */
  async end(id: string, permit_status: EndedStatus, photograph: () => Promise<string>): Promise<boolean> {
    await this.note(id, { ending: { status: permit_status, since: this.clock.mark() } });
    if (!(await this.endingOf(id))) return false;
    const photo = photograph().catch(async (thrown) => {
      // Whoever closes the camera goes on working. Whatever else has failed, the work has to end.
      if (thrown instanceof CameraClosed) await this.note(id, { ending: undefined });
      throw thrown;
    });
    this.photographed = photo.catch(() => undefined);
    const permit_site_image_url = await photo;
    const end = (permit: OfflinePermitRecord) => ({
      ...withSections(permit, { permit_site_image_url }),
      permit_status,
      updated_at: Date.now(),
      upload: { ...permit.upload, ending: undefined },
    });
    await this.write((permits) =>
      permits.map((permit) => (permit._id === id && !permit.upload?.permit_id ? end(permit) : permit)),
    );
    return true;
  }

  /** A permit whose work its user ends must not be sent as it was. */
  async isBeingChanged(id: string): Promise<boolean> {
    const ending = await this.endingOf(id);
    return !!ending && (await this.clock.age(ending.since)) < HOUR;
  }

  private async endingOf(id: string): Promise<UploadState['ending']> {
    const permit = (await this.read()).find(({ _id }) => _id === id);
    return permit && endingOf(permit);
  }

  /** The user ends a permit that the server has as open: it stays, or comes back, until he has read that. */
  async endedLate(permit: OfflinePermitRecord): Promise<void> {
    const late: UploadState = { openThere: 'surely' };
    const isHere = (await this.readAll()).some(({ _id }) => _id === permit._id);
    if (!isHere)
      await this.write((permits) => [...permits, { ...permit, upload: { ...late, isSent: true } }]);
    else if (!(await this.note(permit._id, late))) throw new PhoneFull();
  }

  /** How far a permit has come. Resolves to whether the phone will know it when it is started again. */
  async note(id: string, state: UploadState): Promise<boolean> {
    this.notes.set(id, { ...this.notes.get(id), ...state });
    const sent = state.isSent && [...(await this.sent()), id].slice(-100);
    if (sent) await this.store.set(SENT, sent).catch(() => undefined);
    return this.unsent.persist(PERMITS, () => this.write((permits) => permits));
  }

  private async sent(): Promise<string[]> {
    return (await this.store.get<string[]>(SENT).catch(() => undefined)) ?? [];
  }

  private write(
    change: (permits: OfflinePermitRecord[]) => OfflinePermitRecord[] | Promise<OfflinePermitRecord[]>,
  ): Promise<void> {
    return this.turns.runExclusive(PERMITS, async () => {
      const noted = [...this.notes];
      const permits = (await change(await this.load())).filter((permit) => !mayLeave(permit));
      await this.store.set(PERMITS, permits).catch(() => {
        throw new PhoneFull();
      });
      this.latest.set(permits);
      for (const [id, note] of noted) if (this.notes.get(id) === note) this.notes.delete(id);
    });
  }
}
