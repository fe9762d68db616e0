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

const MOST_PHOTOS = 10;
const MINUTE = 60_000;
/** An answer that comes after the phone has given up would make a second permit. */
const PATIENCE = 5 * MINUTE;

export interface UploadProgress {
  /** What is still on the phone. */
  permits: number;
  photos: number;
  /** The permit that is being sent now, and how many of its photos the server has. */
  present?: { _id: string; sent: number; photos: number };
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
    if (!ids.length) return;
    await this.folder.open();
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
        await this.send(id);
      } catch (thrown) {
        failures.push(thrown);
        // Without a connection the others would only fail, too; none of them was refused.
        const isAnswered = !(thrown instanceof Failure) || thrown.httpStatus;
        if (!isAnswered && !(await this.network.isConnected().catch(() => false))) break;
        await this.stored.note(id, { refusal: failureText(thrown) });
      } finally {
        this.stored.sending.set(undefined);
      }
    }
    if (failures.length) throw failures[0];
  }

  private async send(id: string): Promise<void> {
    const permit = (await this.stored.read()).find(({ _id }) => _id === id);
    if (!permit) return; // another window has sent it
    const permit_id = permit.upload?.permit_id ?? (await this.sendPermit(permit));
    let sent = permit.upload?.photos ?? 0;
    for (let isLast = false; !isLast;) {
      const batch = await this.nextBatch(permit, sent);
      batch.form.append('permit_id', permit_id);
      batch.form.append('type', 'offline_permit');
      await request(this.addressOf('attachment'), { method: 'POST', body: batch.form, timeLimit: MINUTE });
      if (batch.lost.length) await this.lostPhotos.report(permit, batch.lost);
      ({ isLast, end: sent } = batch);
      await this.stored.note(id, isLast ? 'sent' : { photos: sent });
    }
  }

  /** Gives the server's id. Without one the photos would belong to nothing. */
  private async sendPermit(permit: OfflinePermitRecord): Promise<string> {
    const { _id, upload: _ownBusiness, ...record } = permit;
    const body = { ...record, permit_status: record.permit_status.toUpperCase() };
    const options = { overrideBaseUrl: true, timeLimit: PATIENCE };
    const stored = await this.api.post<{ _id?: string } | null>(body, this.addressOf('permit'), options);
    if (!stored?._id) throw new UserError('The server did not say that it has this permit');
    await this.stored.note(_id, { permit_id: stored._id, refusal: undefined });
    return stored._id;
  }

  /** The form with the photos from this place on. One that isn't full, be it empty, tells the server that it is the last. */
  private async nextBatch(permit: OfflinePermitRecord, start: number) {
    const photos = photosOf(permit);
    const form = new FormData();
    const lost: GroupedPhoto[] = [];
    let end = start;
    while (end < photos.length && end - start - lost.length < MOST_PHOTOS) {
      const photo = photos[end++];
      const content = await this.files.read(photo.path).catch(() => undefined);
      if (content)
        form.append(photo.group, new File([content], fileName(permit, end), { type: 'image/jpeg' }));
      else lost.push(photo);
    }
    return { form, lost, end, isLast: end - start - lost.length < MOST_PHOTOS };
  }

  private addressOf(call: string): string {
    return this.api.baseUrl.replace(/v1\/?$/, `offline-zuvo/${call}`);
  }
}

/**
 * A number below 10000. A photo that is sent again, because the answer to the first try got lost, has the name that it had
 * then, and no other photo of its permit has it.
 */
function fileName({ created_at }: OfflinePermitRecord, place: number): string {
  return `${(created_at + place) % 10_000}.png`;
}
