import { DestroyRef, Injectable, Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, UserError, failureText } from '../core/api/failure';
import { inTime } from '../core/api/once';
import { DataFolderService } from '../core/device/data-folder.service';
import { NetworkService } from '../core/device/network.service';
import { SureStoreService } from '../core/device/sure-store.service';
import { localPhotosIn, newLocalPhoto } from '../core/local-photos';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { UnsentService } from '../core/session/unsent.service';
import { ToastsService } from '../core/ui/toasts.service';
import type { PhotoFiling, UploadResult } from './photo';
import { UploadsService } from './uploads.service';
import { withUploads } from './with-uploads';

/** A photo that the server doesn't have yet, as the phone stores it. */
interface PendingPhoto extends PhotoFiling {
  /** The local address under which drafts name it. */
  address: string;
  /** The id of the user who took it. */
  owner: string;
  /** Why it can't be uploaded: it isn't tried again. */
  refusal?: string;
}

/** How far the upload of a photo is. */
interface PhotoState extends Pick<PendingPhoto, 'address' | 'label' | 'refusal'> {
  /** It isn't being uploaded now. It is tried again later. */
  hasFailed: boolean;
}

/** Begins the keys under which the phone stores them. */
const PREFIX = 'photo ';
/** How long to wait after a failed attempt: each time twice as long. */
const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 5 * 60_000;
/** How long a photo may be in no draft: its form is about to take it. */
const UNNAMED_FOR = 60_000;
const LOST = 'This photo is no longer on the phone. Please take it again.';

/**
 * Owns each photo until the server has it. Its file lies in the app's data folder, and drafts name it by a local address.
 * After the upload, its URL takes the place of that in all drafts, with what was recognised on it. A photo is uploaded
 * only while the user who took it is signed in.
 */
@Injectable({ providedIn: 'root' })
export class PendingPhotosService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly folder = inject(DataFolderService);
  private readonly injector = inject(Injector);
  private readonly store = inject(SureStoreService);
  private readonly toasts = inject(ToastsService);
  private readonly unsent = inject(UnsentService);
  private readonly uploads = inject(UploadsService);

  private readonly photos = signal<readonly PendingPhoto[]>([]);
  private loading?: Promise<void>;
  private readonly isLoaded = signal(false);
  /** The addresses of those that aren't being uploaded now, because an attempt has failed. */
  private readonly failed = signal<ReadonlySet<string>>(new Set());
  /** What has become of those that were uploaded in this run, by their local addresses. */
  private readonly uploaded = new Map<string, UploadResult>();
  /** Photos on the server that go once these are uploaded, by the local addresses of these. */
  private readonly replaced = new Map<string, UploadResult>();

  /** The id of the user who is signed in. */
  private readonly user = computed(() => {
    const record = this.auth.currentUserHR();
    return record?.has_entered && !this.auth.needsSignIn() ? record.user._id : undefined;
  });

  /** Counts the rounds of uploads: only the latest one goes on. */
  private round = 0;
  private isUploading = false;
  private pause = FIRST_PAUSE;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    const { refreshDue } = inject(NetworkService);
    effect(() => {
      refreshDue();
      this.user();
      this.pause = FIRST_PAUSE;
      // This doesn't wait for a request that is in flight: its connection may be dead. A late response counts all the same.
      untracked(() => void this.uploadAll());
    });
    inject(DestroyRef).onDestroy(() => {
      this.round++;
      clearTimeout(this.timer);
    });
  }

  /** Takes a new photo over from the camera, and uploads it as soon as that is possible. Throws if it is too large. */
  async add(file: string, filing: PhotoFiling): Promise<UploadResult> {
    const { name } = await this.uploads.open(file);
    const address = newLocalPhoto(/\w*$/.exec(name)![0]);
    const photo = { ...filing, address, owner: this.auth.currentUserHR()?.user._id ?? '' };
    this.folder.adopt(file, address);
    this.photos.update((photos) => [...photos, photo]);
    const isKept = await this.unsent.keep(address, async () => {
      if (!this.find(address)) return;
      // Its entry comes first: nothing would ever delete a file without one.
      await this.store.set(PREFIX + address, photo);
      await this.folder.move(address);
    });
    if (!isKept) void this.toasts.notKept();
    if (!this.isUploading) void this.uploadAll();
    return { url: address };
  }

  /** The photos in a draft, or in a part of one, that aren't uploaded; first those for which the user has to do something. */
  pendingIn(draft: unknown): PhotoState[] {
    const states = localPhotosIn(draft).map((address): PhotoState => {
      const photo = this.photos().find((photo) => photo.address === address);
      const refusal = photo || !this.isLoaded() ? photo?.refusal : LOST;
      return { address, label: photo?.label ?? 'Photo', refusal, hasFailed: this.failed().has(address) };
    });
    const urgency = ({ refusal, hasFailed }: PhotoState) => (refusal ? 2 : Number(hasFailed));
    return states.sort((one, other) => urgency(other) - urgency(one));
  }

  /** The user wants them to be uploaded now. What is being uploaded goes on. */
  retry(): void {
    if (this.auth.needsSignIn()) return this.auth.sessionEnded.set(new Failure(401, '').message);
    this.pause = FIRST_PAUSE;
    if (!this.isUploading) void this.uploadAll();
  }

  /** Waits a little until a photo is uploaded or refused, or its upload has failed. */
  async settle(photo: UploadResult, timeout = 3000): Promise<void> {
    const isUploading = () =>
      this.pendingIn(this.latest(photo)).some(({ refusal, hasFailed }) => !refusal && !hasFailed);
    await inTime(
      this.until(() => !isUploading()),
      timeout,
    );
  }

  /** The photo, or a part of a draft, as it is by now: photos in it may have been uploaded. */
  latest<T>(photo: T): T {
    return this.unsent.latest(photo);
  }

  /** The old photo goes: on the server, once that has the new one. */
  async replace(old: UploadResult, photo: UploadResult): Promise<void> {
    const latest = this.latest(old);
    const isNeeded = !localPhotosIn(latest.url).length && this.find(photo.url);
    if (isNeeded) this.replaced.set(photo.url, latest);
    else await this.delete(latest.url);
  }

  /** The photo that is on the server still, because this one isn't. */
  replacedBy(address: string): UploadResult | undefined {
    return this.replaced.get(address);
  }

  /**
   * Deletes a photo that no draft names any more; on the server only if no record can name it: taken here, and never sent
   * since. An orphan there harms nobody.
   */
  async delete(address: string): Promise<void> {
    const url = this.uploaded.get(address)?.url ?? address;
    if (localPhotosIn(url).length) return this.discard(url);
    // After a restart, a draft that couldn't be stored would still name it.
    if (this.api.mayHaveSent(url) || !(await this.unsent.isKept())) return;
    await this.api.delete('attachment/by-url', { url }).catch(() => undefined);
  }

  /** Uploads what waits, one photo after the other. */
  private async uploadAll(): Promise<void> {
    const round = ++this.round;
    this.isUploading = true;
    clearTimeout(this.timer);
    await this.load();
    await this.prune();
    const tried = new Set<string>();
    const next = () => this.waiting().find(({ address }) => !tried.has(address));
    let isReachable = true;
    for (let photo = next(); photo && isReachable && round === this.round; photo = next()) {
      tried.add(photo.address);
      isReachable = await this.upload(photo);
    }
    if (round !== this.round) return;
    this.isUploading = false;
    // Those that weren't tried wait, too.
    this.failed.set(new Set(untracked(this.photos).map(({ address }) => address)));
    if (this.waiting().length) this.uploadLater();
  }

  /** Nothing is sent in the background: the phone may end that halfway. */
  private uploadLater(): void {
    const { pause } = this;
    this.timer = setTimeout(() => {
      if (globalThis.document?.hidden) return this.uploadLater();
      this.pause = Math.min(2 * pause, LONGEST_PAUSE);
      void this.uploadAll();
    }, pause);
  }

  /** First the one that signs what the user sends. */
  private waiting(): PendingPhoto[] {
    const user = untracked(this.user);
    return untracked(this.photos)
      .filter(({ owner, refusal }) => !refusal && owner === user)
      .sort((one, other) => Number(this.isFace(other.address)) - Number(this.isFace(one.address)));
  }

  /** Resolves to whether the server could be reached: if not, the other photos wait, too. */
  private async upload(photo: PendingPhoto): Promise<boolean> {
    const { address, owner, filedAs } = photo;
    this.note(address, false);
    try {
      const file = await this.uploads.open(address, filedAs === 'evidence' ? `${owner}.jpg` : undefined);
      if (owner !== untracked(this.user)) return false;
      await this.finish(photo, await this.uploads.storePhoto(file, photo));
      return true;
    } catch (thrown) {
      const isLost = !(thrown instanceof Failure) && (await this.folder.isLost(address).catch(() => false));
      if (isLost || isRefusal(thrown)) {
        await this.refuse(photo, isLost ? LOST : failureText(thrown));
        return true;
      }
      this.note(address, true);
      return !(thrown instanceof Failure) || ![0, 401].includes(thrown.httpStatus);
    }
  }

  private note(address: string, hasFailed: boolean): void {
    this.failed.update((failed) => {
      const others = [...failed].filter((other) => other !== address);
      return new Set(hasFailed ? [...others, address] : others);
    });
  }

  private async finish({ address }: PendingPhoto, result: UploadResult): Promise<void> {
    // An earlier request was answered, too, or the user has removed the photo.
    if (!this.find(address)) return;
    this.uploaded.set(address, result);
    this.unsent.replace((draft) => withUploads(draft, this.uploaded));
    if (this.isFace(address)) await this.auth.amend({ face_image_url: result.url });
    this.photos.update((photos) => photos.filter((photo) => photo.address !== address));
    const old = this.replaced.get(address);
    if (old) void this.delete(old.url);
    // What a full phone couldn't store would still name it after a restart.
    if (await this.unsent.isKept()) await this.discard(address);
  }

  private async refuse(photo: PendingPhoto, refusal: string): Promise<void> {
    void this.toasts.error(`${photo.label}: ${refusal}`);
    const { address } = photo;
    if (this.isFace(address)) {
      await this.removeFace();
      return this.discard(address);
    }
    const refused = { ...photo, refusal };
    this.photos.update((photos) => photos.map((other) => (other.address === address ? refused : other)));
    await this.store.set(PREFIX + address, refused).catch(() => undefined);
  }

  /** The sign-in's photo is in no draft, but in the record of who is signed in. */
  private isFace(address: string): boolean {
    return untracked(this.auth.currentUserHR)?.face_image_url === address;
  }

  /** Without one, high-risk forms are signed with an empty text. */
  private async removeFace(): Promise<void> {
    const isHighRisk = this.auth.currentUserHR()?.permit_type === PermitType.highRisk;
    await this.auth.amend({ face_image_url: isHighRisk ? '' : undefined });
  }

  private find(address: string): PendingPhoto | undefined {
    return untracked(this.photos).find((photo) => photo.address === address);
  }

  private async discard(address: string): Promise<void> {
    this.photos.update((photos) => photos.filter((photo) => photo.address !== address));
    await this.folder.remove(address);
    await this.store.remove(PREFIX + address).catch(() => undefined);
  }

  /** What the phone can't read now is read in the next round. */
  private load(): Promise<void> {
    return (this.loading ??= this.read().catch(() => void (this.loading = undefined)));
  }

  private async read(): Promise<void> {
    await this.folder.open();
    const keys = (await this.store.keys()).filter((key) => key.startsWith(PREFIX));
    const stored = await Promise.all(keys.map((key) => this.store.get<PendingPhoto>(key)));
    const earlier = stored.filter((photo) => photo && !this.find(photo.address)) as PendingPhoto[];
    this.photos.update((photos) => [...earlier, ...photos]);
    this.isLoaded.set(true);
    // A full phone could not store it.
    const face = (await this.auth.getCurrentUser())?.face_image_url ?? '';
    if (localPhotosIn(face).length && !this.find(face)) await this.removeFace();
  }

  /** Deletes photos whose drafts are gone, or name others by now. */
  private async prune(): Promise<void> {
    const named = await this.unsent.localPhotos();
    if (!named) return;
    const isNeeded = ({ address }: PendingPhoto) =>
      named.includes(address) ||
      this.isFace(address) ||
      Date.now() - Number(/\d{13}/.exec(address)) < UNNAMED_FOR;
    const old = untracked(this.photos).filter((photo) => !isNeeded(photo));
    await Promise.all(old.map(({ address }) => this.discard(address)));
  }

  private until(isSo: () => boolean): Promise<void> {
    return new Promise((resolve) => {
      const watch = effect(
        () => {
          if (!isSo()) return;
          watch.destroy();
          resolve();
        },
        { injector: this.injector },
      );
    });
  }
}

/** These say that the server may accept it later. */
const LATER = [408, 429];

/** Another attempt would fail, too. A photo that is too large may be refused before the permit server sees it. */
function isRefusal(thrown: unknown): boolean {
  if (!(thrown instanceof Failure)) return thrown instanceof UserError;
  return thrown.httpStatus === 413 || (thrown.isRefusal && !LATER.includes(thrown.httpStatus));
}
