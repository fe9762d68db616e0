import { Injectable, computed, inject, signal } from '@angular/core';
import { CameraClosed } from '../core/device/camera.service';
import { PhoneFull } from '../core/device/phone-full';
import { DurableStoreService } from '../core/device/durable-store.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { MutexService } from '../core/device/mutex.service';
import { RetriedWritesService } from '../core/device/retried-writes.service';
import {
  type EndedStatus,
  type OfflinePermitRecord,
  type UploadState,
  endingOf,
  withSections,
} from './offline-permit';
import { canBeRemoved } from './upload-notices';

const PERMITS = 'offline-permits';
/** The ids of the permits that were uploaded last. */
const SENT = 'offline-permits-sent';
/** How long a permit waits for the photo of the site when the user ends it. After that, it is uploaded as it is. */
const PHOTO_TIMEOUT = 3_600_000;

const isPending = ({ upload }: OfflinePermitRecord) => !upload?.isSent;

/**
 * The permits stored on the phone, oldest first. Each change reads, changes and writes the list under a lock. If it can't be
 * written, the change throws and has no effect.
 */
@Injectable({ providedIn: 'root' })
export class StoredPermitsService {
  private readonly clock = inject(SteadyClockService);
  private readonly store = inject(DurableStoreService);
  private readonly mutex = inject(MutexService);
  private readonly writes = inject(RetriedWritesService);
  private readonly latest = signal<readonly OfflinePermitRecord[]>([]);
  /** The permits that are still to be uploaded, as last read or written. */
  readonly permits = computed(() => this.latest().filter(isPending));
  /** Upload states that aren't stored yet. If the phone is full, they stay in memory until there is room. */
  private readonly unwritten = new Map<string, UploadState>();
  /** Settles with the photo that ends a permit: until then, the user may close the camera and go on working. */
  endPhoto: Promise<unknown> = Promise.resolve();

  async read(): Promise<OfflinePermitRecord[]> {
    return (await this.readAll()).filter(isPending);
  }

  /** Also returns uploaded permits whose notices the user hasn't read yet. */
  readAll(): Promise<OfflinePermitRecord[]> {
    return this.mutex.runExclusive(PERMITS, () => this.load());
  }

  private async load(): Promise<OfflinePermitRecord[]> {
    const permits = (await this.store.get<OfflinePermitRecord[]>(PERMITS)) ?? [];
    const known = permits.map((permit) => {
      const note = this.unwritten.get(permit._id);
      return note ? { ...permit, upload: { ...permit.upload, ...note } } : permit;
    });
    this.latest.set(known);
    return known;
  }

  /** Stores a permit, unless it is stored or has been uploaded: another window may still show its draft. */
  add(permit: OfflinePermitRecord): Promise<void> {
    return this.write(async (permits) => {
      const known = [...permits.map(({ _id }) => _id), ...(await this.sent())];
      return known.includes(permit._id) ? permits : [...permits, permit];
    });
  }

  /**
   * Ends the work with a photo of the site, also while the permit is being sent as open: the user then gets a notice. Resolves to
   * false, without a photo, if the server already has the permit.
   */
  async end(id: string, permit_status: EndedStatus, photograph: () => Promise<string>): Promise<boolean> {
    await this.updateUpload(id, { ending: { status: permit_status, since: this.clock.mark() } });
    if (!(await this.endingOf(id))) return false;
    const photo = photograph().catch(async (thrown) => {
      // Closing the camera means that the work goes on. After any other error, it still has to end.
      if (thrown instanceof CameraClosed) await this.updateUpload(id, { ending: undefined });
      throw thrown;
    });
    this.endPhoto = photo.catch(() => undefined);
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

  /** Whether the user is ending the work: the permit must not be sent as open then. */
  async isBeingEnded(id: string): Promise<boolean> {
    const ending = await this.endingOf(id);
    return !!ending && (await this.clock.age(ending.since)) < PHOTO_TIMEOUT;
  }

  private async endingOf(id: string): Promise<UploadState['ending']> {
    const permit = (await this.read()).find(({ _id }) => _id === id);
    return permit && endingOf(permit);
  }

  /**
   * Records that the user ended a permit that is open on the server. It stays on the phone, or is stored again, until the user
   * has read the notice.
   */
  async endedLate(permit: OfflinePermitRecord): Promise<void> {
    const late: UploadState = { openThere: 'surely' };
    const isHere = (await this.readAll()).some(({ _id }) => _id === permit._id);
    if (!isHere)
      await this.write((permits) => [...permits, { ...permit, upload: { ...late, isSent: true } }]);
    else if (!(await this.updateUpload(permit._id, late))) throw new PhoneFull();
  }

  /** Changes the upload state of a permit. Resolves to false if the phone would lose it in a restart. */
  async updateUpload(id: string, state: UploadState): Promise<boolean> {
    this.unwritten.set(id, { ...this.unwritten.get(id), ...state });
    const sent = state.isSent && [...(await this.sent()), id].slice(-100);
    if (sent) await this.store.set(SENT, sent).catch(() => undefined);
    return this.writes.persist(PERMITS, () => this.write((permits) => permits));
  }

  private async sent(): Promise<string[]> {
    return (await this.store.get<string[]>(SENT).catch(() => undefined)) ?? [];
  }

  private write(
    change: (permits: OfflinePermitRecord[]) => OfflinePermitRecord[] | Promise<OfflinePermitRecord[]>,
  ): Promise<void> {
    return this.mutex.runExclusive(PERMITS, async () => {
      const noted = [...this.unwritten];
      const permits = (await change(await this.load())).filter((permit) => !canBeRemoved(permit));
      await this.store.set(PERMITS, permits).catch(() => {
        throw new PhoneFull();
      });
      this.latest.set(permits);
      for (const [id, note] of noted) if (this.unwritten.get(id) === note) this.unwritten.delete(id);
    });
  }
}
