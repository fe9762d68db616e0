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
import { UploadNewsService } from './upload-news.service';
import { UploadedPermitsService } from './uploaded-permits.service';

/** In one form. */
const MOST_PHOTOS = 10;
/** An answer that comes after the phone has given up would make a second permit. */
const UPLOAD_TIMEOUT = 300_000;
/** So long after it has accepted a permit the server may find nothing of its id. A copy is given twice the time. */
const LATEST = 10 * 60_000;

interface UploadProgress {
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
  private readonly clock = inject(SteadyClockService);
  private readonly files = inject(FilesService);
  private readonly folder = inject(DataFolderService);
  private readonly network = inject(NetworkService);
  private readonly news = inject(UploadNewsService);
  private readonly stored = inject(StoredPermitsService);
  private readonly turns = inject(MutexService);
  private readonly uploaded = inject(UploadedPermitsService);
  /** The run that comes next, and what is sent in it. */
  private next?: Promise<void>;
  private wanted: string[] = [];
  /** So many the line has carried: on a slow one ten don't arrive in time. Each run tries anew. */
  private photosAtOnce = MOST_PHOTOS;
  /** The id of the permit that is on its way. */
  private readonly sending = signal<string | undefined>(undefined);

  readonly progress = computed<UploadProgress>(() => {
    const permits = this.stored.permits().map((permit) => {
      const photos = photosOf(permit).length;
      return { _id: permit._id, sent: photos - (permit.upload?.left?.length ?? photos), photos };
    });
    return {
      permits: permits.length,
      photos: permits.reduce((sum, { sent, photos }) => sum + photos - sent, 0),
      present: permits.find(({ _id }) => _id === this.sending()),
    };
  });

  /** Sends what is stored by now, one permit after the other. What is asked for during a run comes after it, together. */
  async uploadPendingPermits(): Promise<void> {
    this.wanted = (await this.stored.read()).map(({ _id }) => _id);
    this.next ??= this.turns.runExclusive('offline-upload', () => {
      this.next = undefined;
      return this.sendAll(this.wanted);
    });
    return this.next;
  }

  /** Throws the first failure, once everything else was sent. */
  private async sendAll(ids: string[]): Promise<void> {
    this.photosAtOnce = MOST_PHOTOS;
    const failures: unknown[] = [];
    const { length } = ids;
    for (const [place, id] of ids.entries()) {
      if (await this.stored.isBeingChanged(id)) {
        // Its user may be done when the others are sent.
        if (place < length) ids.push(id);
        continue;
      }
      this.sending.set(id);
      try {
        await this.send(id);
      } catch (thrown) {
        failures.push(thrown);
        // Without a connection the others would only fail, too.
        if (isUnanswered(thrown) && (await this.isOff())) break;
        await this.stored.note(id, {
          failure: failureText(isUnanswered(thrown) ? new Failure(0, '') : thrown),
        });
      } finally {
        this.sending.set(undefined);
        void this.news.tell();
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
    // Nothing changes it any more, but its user may have ended it while it was on its way.
    const permit = (await find())!;
    try {
      await this.sendPhotos(permit);
    } catch (thrown) {
      if (isGone(thrown)) {
        const { permit_id, missed: before } = permit.upload!;
        const latest = before ? 2 * before.latest : LATEST;
        const missed = { permit_id: permit_id!, since: this.clock.mark(), latest };
        const state: UploadState = { missed, permit_id: undefined, left: undefined, lost: undefined };
        // Found again, it is still open there, whatever its user has read and done meanwhile.
        const isOpen = permit.permit_status === 'approved';
        await this.stored.note(id, isOpen ? { ...state, openThere: 'surely' } : state);
      }
      throw thrown;
    }
    // The permit stays in its list until the phone has stored where it is.
    if (!(await this.uploaded.add(permit))) throw new PhoneFull();
    await this.stored.note(id, { isSent: true });
  }

  /**
   * Whether the server has found what it had accepted and then missed. Throws as long as it may still do so: until then the
   * permit can be ended here, and afterwards it goes again as a whole.
   */
  private async isFound({ _id, upload }: OfflinePermitRecord): Promise<boolean> {
    const { missed } = upload ?? {};
    if (!missed) return false;
    const { permit_id, since, latest } = missed;
    try {
      await this.sendParts(permit_id, new FormData());
    } catch (thrown) {
      if (isGone(thrown) && (await this.clock.age(since)) > latest) return false;
      throw thrown;
    }
    await this.stored.note(_id, { permit_id, missed: undefined, failure: undefined });
    return true;
  }

  /** A photo that the server refuses holds up no other: it is tried last next time, and told once all were tried. */
  private async sendPhotos(permit: OfflinePermitRecord): Promise<void> {
    const photos = photosOf(permit);
    let { left = [...photos.keys()] } = permit.upload!;
    const lost = [...(permit.upload!.lost ?? [])];
    /** So many were refused together: now each is tried alone. */
    let suspects = 0;
    const refused: number[] = [];
    let reason: unknown;
    // The server expects the last form not to be full, be it empty.
    let isEnded = false;
    while (left.length || !isEnded) {
      const places = left.slice(0, suspects ? 1 : this.photosAtOnce);
      try {
        lost.push(...(await this.sendForm(permit, places)));
      } catch (thrown) {
        if (!places.length || isGone(thrown)) throw thrown;
        if (places.length > 1) {
          if (isTooMuch(thrown)) this.photosAtOnce = Math.ceil(places.length / 2);
          else suspects = places.length;
          continue;
        }
        refused.push(...places);
        reason = thrown;
      }
      left = left.slice(places.length);
      suspects = Math.max(0, suspects - 1);
      isEnded = places.length < MOST_PHOTOS;
      await this.stored.note(permit._id, { left: [...left, ...refused], lost, failure: undefined });
      if (isUnanswered(reason)) throw reason;
    }
    if (!refused.length) return;
    const names = refused.map((place) => photoName(photos[place])).join(', ');
    const what = refused.length > 3 ? `${refused.length} photos not sent` : `Photo not sent: ${names}`;
    throw new UserError(`${what}. ${failureText(reason)}`);
  }

  /** Gives the places of those that are lost. */
  private async sendForm(permit: OfflinePermitRecord, places: number[]): Promise<number[]> {
    const photos = photosOf(permit);
    const parts = new FormData();
    const contents = await Promise.all(places.map((place) => this.read(photos[place].path)));
    for (const [index, place] of places.entries()) {
      const content = contents[index];
      if (!content) continue;
      parts.append(photos[place].group, new File([content], fileName(permit, place), { type: 'image/jpeg' }));
    }
    await this.sendParts(permit.upload!.permit_id!, parts);
    return places.filter((_place, index) => !contents[index]);
  }

  private async sendParts(permit_id: string, parts: FormData): Promise<void> {
    parts.append('permit_id', permit_id);
    parts.append('type', 'offline_permit');
    await request(this.addressOf('attachment'), { method: 'POST', body: parts, anyWord: true });
  }

  private async sendPermit(permit: OfflinePermitRecord): Promise<void> {
    const { _id, upload: { openThere } = {}, ...record } = permit;
    const isOpen = record.permit_status === 'approved';
    const tried: UploadState = { openThere: isOpen || openThere ? 'perhaps' : undefined };
    // Without a network nothing arrives. With one, what can't be noted would be sent again at each start of the phone.
    if (!(await this.isOff()) && !(await this.stored.note(_id, tried))) throw new PhoneFull();
    const body = { ...record, permit_status: record.permit_status.toUpperCase() };
    const options = { overrideBaseUrl: true, outlivesSession: true, timeLimit: UPLOAD_TIMEOUT };
    try {
      const stored = await this.api.post<{ _id?: string } | null>(body, this.addressOf('permit'), options);
      // Without its id the photos would belong to nothing.
      if (!stored?._id) throw new UserError("The server hasn't confirmed this permit");
      const accepted: UploadState = { permit_id: stored._id, failure: undefined };
      await this.stored.note(_id, isOpen ? { ...accepted, openThere: 'surely' } : accepted);
    } catch (thrown) {
      // A server that stumbles may have done it before.
      const isRefused = thrown instanceof Failure && thrown.answer && thrown.httpStatus < 500;
      if (isRefused) await this.stored.note(_id, { openThere });
      throw thrown;
    }
  }

  /** Nothing for a photo that is lost. One that the phone can't read now waits for the next run. */
  private async read(path: string): Promise<Blob | undefined> {
    const read = () => this.files.read(path);
    try {
      // A phone that was asleep may fail once.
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

/** The server doesn't know the permit to which the photos belong. */
function isGone(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.isAboutNothing;
}

/** A guest network's page is no answer, either. */
function isUnanswered(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.httpStatus < 300 && !thrown.answer;
}

/** Nobody answered in time, or the server takes no form of this size: half of the photos may get through. */
function isTooMuch(thrown: unknown): boolean {
  return isUnanswered(thrown) || (thrown instanceof Failure && thrown.httpStatus === 413);
}

/**
 * A number below 10000. A photo that is sent again, because the answer to the first try got lost, has the name that it had
 * then, and no other photo of its permit has it.
 */
function fileName({ created_at }: OfflinePermitRecord, place: number): string {
  return `${(created_at + place) % 10_000}.png`;
}
