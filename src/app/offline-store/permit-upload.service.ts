import { Injectable, computed, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, UserError, failureText } from '../core/api/failure';
import { request } from '../core/api/request';
import { DataFolderService } from '../core/device/data-folder.service';
import { FilesService } from '../core/device/files.service';
import { NetworkService } from '../core/device/network.service';
import { TurnsService } from '../core/device/turns.service';
import { LostPhotosService } from './lost-photos.service';
import type { OfflinePermitRecord } from './offline-permit';
import { type GroupedPhoto, photosOf } from './photo-groups';
import { StoredPermitsService } from './stored-permits.service';

/** In one form. */
const MOST_PHOTOS = 10;
/** An answer that comes after the phone has given up would make a second permit. */
const PATIENCE = 300_000;

export interface UploadProgress {
  /** What is still on the phone. */
  permits: number;
  photos: number;
  /** The permit that is being sent now, and how many of its photos the server has. */
  present?: { _id: string; sent: number; photos: number };
}

/** Photos that are sent together: those of a permit from `start` on, in the order of their groups. */
interface PhotoForm {
  parts: FormData;
  start: number;
  end: number;
  /** The phone can't read them any more. */
  lost: GroupedPhoto[];
  /** The server expects the last form not to be full, be it empty. */
  isLast: boolean;
}

/**
 * Brings permits that were made offline, and their photos, to the server. A permit leaves the phone once the server has
 * all of it; whatever breaks a run, the next one sends only what is missing. Why a permit is still here, its `upload` says.
 */
@Injectable({ providedIn: 'root' })
export class PermitUploadService {
  private readonly api = inject(ApiHttpService);
  private readonly files = inject(FilesService);
  private readonly folder = inject(DataFolderService);
  private readonly lostPhotos = inject(LostPhotosService);
  private readonly network = inject(NetworkService);
  private readonly stored = inject(StoredPermitsService);
  private readonly turns = inject(TurnsService);
  private run?: Promise<void>;
  /** So many the line has carried: on a slow one ten don't arrive in time. Each run tries anew. */
  private photosAtOnce = MOST_PHOTOS;

  readonly progress = computed<UploadProgress>(() => {
    const sending = this.stored.sending();
    const permits = this.stored.permits().map((permit) => {
      return { _id: permit._id, sent: permit.upload?.photos ?? 0, photos: photosOf(permit).length };
    });
    return {
      permits: permits.length,
      photos: permits.reduce((sum, { sent, photos }) => sum + photos - sent, 0),
      present: permits.find(({ _id }) => _id === sending),
    };
  });

  /** Sends what is stored, one permit after the other. A call during a run ends with that run. */
  uploadPendingPermits(): Promise<void> {
    this.run ??= this.turns
      .take('offline-upload', () => this.sendAll())
      .finally(() => (this.run = undefined));
    return this.run;
  }

  /** Throws the first failure, once everything else was sent. */
  private async sendAll(): Promise<void> {
    const ids = (await this.stored.read()).map(({ _id }) => _id);
    this.photosAtOnce = MOST_PHOTOS;
    const failures: unknown[] = [];
    const { length } = ids;
    for (const [place, id] of ids.entries()) {
      if (this.stored.isBeingChanged(id)) {
        // Its user may be done when the others are sent.
        if (place < length) ids.push(id);
        continue;
      }
      this.stored.sending.set(id);
      try {
        await this.stored.hold(id, () => this.send(id));
      } catch (thrown) {
        failures.push(thrown);
        const isAnswered = !(thrown instanceof Failure) || thrown.httpStatus;
        // Without a connection the others would only fail, too.
        if (!isAnswered && !(await this.network.isConnected().catch(() => false))) break;
        await this.stored.note(id, {
          failure: isAnswered ? failureText(thrown) : 'No answer from the server',
        });
      } finally {
        this.stored.sending.set(undefined);
      }
    }
    if (failures.length) throw failures[0];
  }

  private async send(id: string): Promise<void> {
    const permit = (await this.stored.read()).find(({ _id }) => _id === id);
    if (!permit) return; // another window has sent it
    await this.folder.open();
    // Photos are read while the line is busy with what goes before them.
    let next = this.nextForm(permit, permit.upload?.photos ?? 0);
    const permit_id = permit.upload?.permit_id ?? (await this.sendPermit(permit));
    let isSent = false;
    while (!isSent) {
      const { start, end, isLast, lost, parts } = await next;
      if (!isLast) next = this.nextForm(permit, end);
      parts.append('permit_id', permit_id);
      parts.append('type', 'offline_permit');
      try {
        await request(this.addressOf('attachment'), { method: 'POST', body: parts });
      } catch (thrown) {
        if (end - start < 2 || !isTooMuch(thrown)) throw thrown;
        this.photosAtOnce = Math.ceil((end - start) / 2);
        next = this.nextForm(permit, start);
        continue;
      }
      if (lost.length) await this.lostPhotos.report(permit, lost);
      await this.stored.note(id, isLast ? 'sent' : { photos: end, failure: undefined });
      isSent = isLast;
    }
  }

  /** Gives the server's id. Without one the photos would belong to nothing. */
  private async sendPermit(permit: OfflinePermitRecord): Promise<string> {
    const { _id, upload: _ownBusiness, ...record } = permit;
    const body = { ...record, permit_status: record.permit_status.toUpperCase() };
    const options = { overrideBaseUrl: true, timeLimit: PATIENCE };
    const stored = await this.api.post<{ _id?: string } | null>(body, this.addressOf('permit'), options);
    if (!stored?._id) throw new UserError('The server did not say that it has this permit');
    await this.stored.note(_id, { permit_id: stored._id, failure: undefined });
    return stored._id;
  }

  private async nextForm(permit: OfflinePermitRecord, start: number): Promise<PhotoForm> {
    const all = photosOf(permit);
    const photos = all.slice(start, start + this.photosAtOnce);
    const end = start + photos.length;
    const contents = await Promise.all(photos.map(({ path }) => this.read(path)));
    const parts = new FormData();
    for (const [place, content] of contents.entries()) {
      if (!content) continue;
      const file = new File([content], fileName(permit, start + place), { type: 'image/jpeg' });
      parts.append(photos[place].group, file);
    }
    const lost = photos.filter((_photo, place) => !contents[place]);
    return { parts, start, end, lost, isLast: end === all.length && photos.length < MOST_PHOTOS };
  }

  /** Nothing for a photo that is lost. A phone that was asleep may fail once to read what is there. */
  private read(path: string): Promise<Blob | undefined> {
    const read = () => this.files.read(path);
    return read().catch(() => read().catch(() => undefined));
  }

  private addressOf(call: string): string {
    return this.api.baseUrl.replace(/v1\/?$/, `offline-zuvo/${call}`);
  }
}

/** Nobody answered in time, or the server takes no form of this size: half of the photos may get through. */
function isTooMuch(thrown: unknown): boolean {
  return thrown instanceof Failure && [0, 413].includes(thrown.httpStatus);
}

/**
 * A number below 10000. A photo that is sent again, because the answer to the first try got lost, has the name that it had
 * then, and no other photo of its permit has it.
 */
function fileName({ created_at }: OfflinePermitRecord, place: number): string {
  return `${(created_at + place) % 10_000}.png`;
}
