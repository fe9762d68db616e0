import { Injectable, computed, inject, signal } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, UserError, failureText } from '../core/api/failure';
import { request } from '../core/api/request';
import { DataFolderService } from '../core/device/data-folder.service';
import { FilesService } from '../core/device/files.service';
import { NetworkService } from '../core/device/network.service';
import { unreadable } from '../core/device/own-folder';
import { PhoneFull } from '../core/device/phone-full';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { MutexService } from '../core/device/mutex.service';
import type { OfflinePermitRecord, UploadState } from './offline-permit';
import { photoName, photosOf } from './photo-groups';
import { StoredPermitsService } from './stored-permits.service';
import { UploadNoticesService } from './upload-notices.service';
import { UploadedPermitsService } from './uploaded-permits.service';

/** The most photos in one request. */
const MAX_PHOTOS = 10;
/** Long, because a response after the timeout is lost: the next attempt would create a second permit. */
const UPLOAD_TIMEOUT = 300_000;
/** How long the server may fail to find a permit that it has accepted. It doubles with each copy that is sent. */
const MAX_DELAY = 10 * 60_000;

interface UploadProgress {
  /** How many permits and photos are still to be sent. */
  permits: number;
  photos: number;
  /** The permit that is being sent, and how many of its photos the server has. */
  current?: { _id: string; sent: number; photos: number };
}

/**
 * Uploads offline permits and their photos. A permit is removed from the phone once the server has all of it. After an
 * interruption, the next run sends only what is missing. The permit's `upload` holds its progress and its last error.
 */
@Injectable({ providedIn: 'root' })
export class PermitUploadService {
  private readonly api = inject(ApiHttpService);
  private readonly clock = inject(SteadyClockService);
  private readonly files = inject(FilesService);
  private readonly folder = inject(DataFolderService);
  private readonly network = inject(NetworkService);
  private readonly notices = inject(UploadNoticesService);
  private readonly stored = inject(StoredPermitsService);
  private readonly mutex = inject(MutexService);
  private readonly uploaded = inject(UploadedPermitsService);
  /** The next run, and the ids of the permits that it sends. */
  private next?: Promise<void>;
  private queued: string[] = [];
  /** The number of photos in one request. It is halved after a timeout, and reset with each run. */
  private photosAtOnce = MAX_PHOTOS;
  /** The id of the permit that is being sent. */
  private readonly sending = signal<string | undefined>(undefined);

  readonly progress = computed<UploadProgress>(() => {
    const permits = this.stored.permits().map((permit) => {
      const photos = photosOf(permit).length;
      return { _id: permit._id, sent: photos - (permit.upload?.left?.length ?? photos), photos };
    });
    return {
      permits: permits.length,
      photos: permits.reduce((sum, { sent, photos }) => sum + photos - sent, 0),
      current: permits.find(({ _id }) => _id === this.sending()),
    };
  });

  /** Sends the stored permits one after the other. All calls during a run share the next one. */
  async uploadPendingPermits(): Promise<void> {
    this.queued = (await this.stored.read()).map(({ _id }) => _id);
    return this.run();
  }

  /** Sends a permit that the user has just ended, if there is a network: runs skip it until then. */
  async uploadEndedPermit(id: string): Promise<void> {
    if (await this.isOff()) return;
    if (!this.queued.includes(id)) this.queued.push(id);
    return this.run();
  }

  private run(): Promise<void> {
    this.next ??= this.mutex.runExclusive('offline-upload', () => {
      this.next = undefined;
      return this.sendAll(this.queued.splice(0));
    });
    return this.next;
  }

  /** Sends all permits, then throws the first error. */
  private async sendAll(ids: string[]): Promise<void> {
    this.photosAtOnce = MAX_PHOTOS;
    const failures: unknown[] = [];
    const { length } = ids;
    for (const [index, id] of ids.entries()) {
      if (await this.stored.isBeingEnded(id)) {
        // The user is ending it: try once more after the others.
        if (index < length) ids.push(id);
        continue;
      }
      this.sending.set(id);
      try {
        await this.send(id);
      } catch (thrown) {
        failures.push(thrown);
        // Without a connection, the others would fail as well.
        if (hasNoResponse(thrown) && (await this.isOff())) break;
        await this.stored.updateUpload(id, {
          failure: failureText(hasNoResponse(thrown) ? new Failure(0, '') : thrown),
        });
      } finally {
        this.sending.set(undefined);
        void this.notices.show();
      }
    }
    if (failures.length) throw failures[0];
  }

  private async send(id: string): Promise<void> {
    const find = async () => (await this.stored.read()).find(({ _id }) => _id === id);
    await this.folder.open();
    const captured = await find();
    if (!captured) return; // another window has sent it
    if (!captured.upload?.permit_id && !(await this.isFound(captured))) await this.sendPermit(captured);
    // The user may have ended it while it was being sent. From now on it can't change.
    const permit = (await find())!;
    try {
      await this.sendPhotos(permit);
    } catch (thrown) {
      if (isNotFound(thrown)) {
        const { permit_id, missed: before } = permit.upload!;
        const latest = before ? 2 * before.latest : MAX_DELAY;
        const missed = { permit_id: permit_id!, since: this.clock.mark(), latest };
        const state: UploadState = { missed, permit_id: undefined, left: undefined, lost: undefined };
        // If the server finds it later, it is open there, even if the user ends it here meanwhile.
        const isOpen = permit.permit_status === 'approved';
        await this.stored.updateUpload(id, isOpen ? { ...state, openThere: 'surely' } : state);
      }
      throw thrown;
    }
    // First stores the notice that the permit is on the server: only then it may disappear from the list.
    if (!(await this.uploaded.add(permit))) throw new PhoneFull();
    await this.stored.updateUpload(id, { isSent: true });
  }

  /**
   * Whether the server finds a permit again that it had accepted and then didn't find. Throws as long as it may still be late:
   * until then the user can end the permit here. After that, it is sent again as a whole.
   */
  private async isFound({ _id, upload }: OfflinePermitRecord): Promise<boolean> {
    const { missed } = upload ?? {};
    if (!missed) return false;
    const { permit_id, since, latest } = missed;
    try {
      await this.sendParts(permit_id, new FormData());
    } catch (thrown) {
      if (isNotFound(thrown) && (await this.clock.age(since)) > latest) return false;
      throw thrown;
    }
    await this.stored.updateUpload(_id, { permit_id, missed: undefined, failure: undefined });
    return true;
  }

  /**
   * Sends the photos that are left. One that the server refuses doesn't block the others: it is reported at the end, and comes
   * last in the next run.
   */
  private async sendPhotos(permit: OfflinePermitRecord): Promise<void> {
    const photos = photosOf(permit);
    let { left = [...photos.keys()] } = permit.upload!;
    const lost = [...(permit.upload!.lost ?? [])];
    /** How many photos of a refused request are still to be sent one by one, to find the one that the server refuses. */
    let suspects = 0;
    const refused: number[] = [];
    let reason: unknown;
    // The server expects the last request to hold fewer than `MAX_PHOTOS`. If necessary, an empty one follows.
    let isComplete = false;
    while (left.length || !isComplete) {
      const indices = left.slice(0, suspects ? 1 : this.photosAtOnce);
      try {
        lost.push(...(await this.sendForm(permit, indices)));
      } catch (thrown) {
        if (!indices.length || isNotFound(thrown)) throw thrown;
        if (indices.length > 1) {
          if (isTooLarge(thrown)) this.photosAtOnce = Math.ceil(indices.length / 2);
          else suspects = indices.length;
          continue;
        }
        refused.push(...indices);
        reason = thrown;
      }
      left = left.slice(indices.length);
      suspects = Math.max(0, suspects - 1);
      isComplete = indices.length < MAX_PHOTOS;
      await this.stored.updateUpload(permit._id, { left: [...left, ...refused], lost, failure: undefined });
      if (hasNoResponse(reason)) throw reason;
    }
    if (!refused.length) return;
    const names = refused.map((index) => photoName(photos[index])).join(', ');
    const what = refused.length > 3 ? `${refused.length} photos not sent` : `Photo not sent: ${names}`;
    throw new UserError(`${what}. ${failureText(reason)}`);
  }

  /** Returns the indices of the photos that are no longer on the phone. */
  private async sendForm(permit: OfflinePermitRecord, indices: number[]): Promise<number[]> {
    const photos = photosOf(permit);
    const parts = new FormData();
    const contents = await Promise.all(indices.map((index) => this.read(photos[index].path)));
    for (const [position, index] of indices.entries()) {
      const content = contents[position];
      if (!content) continue;
      parts.append(photos[index].group, new File([content], fileName(permit, index), { type: 'image/jpeg' }));
    }
    await this.sendParts(permit.upload!.permit_id!, parts);
    return indices.filter((_index, position) => !contents[position]);
  }

  private async sendParts(permit_id: string, parts: FormData): Promise<void> {
    parts.append('permit_id', permit_id);
    parts.append('type', 'offline_permit');
    await request(this.addressOf('attachment'), { method: 'POST', body: parts, acceptsText: true });
  }

  private async sendPermit(permit: OfflinePermitRecord): Promise<void> {
    const { _id, upload: { openThere } = {}, ...record } = permit;
    const isOpen = record.permit_status === 'approved';
    const attempt: UploadState = { openThere: isOpen || openThere ? 'perhaps' : undefined };
    // If the phone can't store that it sent this, it would send it again after every restart. Without a network, nothing is sent
    // anyway.
    if (!(await this.isOff()) && !(await this.stored.updateUpload(_id, attempt))) throw new PhoneFull();
    const body = { ...record, permit_status: record.permit_status.toUpperCase() };
    const options = { overrideBaseUrl: true, outlivesSession: true, timeLimit: UPLOAD_TIMEOUT };
    try {
      const stored = await this.api.post<{ _id?: string } | null>(body, this.addressOf('permit'), options);
      // Without an id, the photos can't be added to it.
      if (!stored?._id) throw new UserError("The server hasn't confirmed this permit");
      const accepted: UploadState = { permit_id: stored._id, failure: undefined };
      await this.stored.updateUpload(_id, isOpen ? { ...accepted, openThere: 'surely' } : accepted);
    } catch (thrown) {
      // After a server error (5xx), the permit may have been stored.
      const isRefused = thrown instanceof Failure && thrown.response && thrown.httpStatus < 500;
      if (isRefused) await this.stored.updateUpload(_id, { openThere });
      throw thrown;
    }
  }

  /**
   * Returns undefined for a photo that is no longer on the phone. Throws if it can't be read now: then it waits for the next run.
   */
  private async read(path: string): Promise<Blob | undefined> {
    const read = () => this.files.read(path);
    try {
      // The first attempt may fail after the phone has been asleep.
      return await read().catch(read);
    } catch {
      return (await this.folder.isLost(path)) ? undefined : unreadable();
    }
  }

  private isOff(): Promise<boolean> {
    return this.network.isOff().catch(() => false);
  }

  private addressOf(call: string): string {
    return this.api.baseUrl.replace(/v1\/?$/, `offline-zuvo/${call}`);
  }
}

/** The server doesn't find the permit that the photos belong to. */
function isNotFound(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.isNotFound;
}

/** The permit server hasn't responded. The sign-in page of a guest network doesn't count as a response. */
function hasNoResponse(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.httpStatus < 300 && !thrown.response;
}

/** There was no response, or the server refuses a request of this size: half of the photos may get through. */
function isTooLarge(thrown: unknown): boolean {
  return hasNoResponse(thrown) || (thrown instanceof Failure && thrown.httpStatus === 413);
}

/** A number below 10000, unique within the permit. A photo that is sent again after a lost response keeps its name. */
function fileName({ created_at }: OfflinePermitRecord, index: number): string {
  return `${(created_at + index) % 10_000}.png`;
}
