import { DestroyRef, Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, UserError, failureText } from '../core/api/failure';
import { bestEffort } from '../core/api/timeouts';
import { DataFolderService } from '../core/device/data-folder.service';
import { NetworkService } from '../core/device/network.service';
import { localPhotosIn } from '../core/local-photos';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { ToastsService } from '../core/ui/toasts.service';
import { type LocalPhoto, LocalPhotosService } from './local-photos.service';
import type { UploadResult } from './photo';
import { type PhotoFiling, UploadsService } from './uploads.service';
import { withUploads } from './with-uploads';

/** How far the upload of a photo is. */
interface PhotoState extends Pick<LocalPhoto, 'address' | 'label' | 'refusal'> {
  /** Missing if the photo is lost. */
  stored?: LocalPhoto;
  /** It isn't being uploaded now. It is tried again later. */
  hasFailed: boolean;
}

/** How long to wait after a failed attempt: each time twice as long. */
const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 5 * 60_000;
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
  private readonly local = inject(LocalPhotosService);
  private readonly toasts = inject(ToastsService);
  private readonly unsent = inject(FormDraftsService);
  private readonly uploads = inject(UploadsService);

  /** While photos are being uploaded: the addresses of those that were tried. */
  private readonly tried = signal<ReadonlySet<string> | undefined>(undefined);
  private uploading = Promise.resolve();
  /** What has taken the place of local photos in this run: their uploads, or other photos. By their addresses. */
  private readonly successors = new Map<string, UploadResult>();
  /** Photos on the server that go once these are uploaded, by the local addresses of these. */
  private readonly replaced = new Map<string, UploadResult>();

  /** The id of the user who is signed in. */
  private readonly user = computed(() => {
    const record = this.auth.currentUserHR();
    return record?.has_entered && !this.auth.needsSignIn() ? record.user._id : undefined;
  });

  /** Counts the rounds of uploads: only the latest one goes on. */
  private round = 0;
  private pause = FIRST_PAUSE;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    const { changed, refreshDue } = inject(NetworkService);
    effect(() => {
      changed();
      this.user();
      // This doesn't wait for a request that is in flight: its connection may be dead. A late response counts all the same.
      untracked(() => {
        this.tried.set(undefined);
        this.uploadNow();
      });
    });
    effect(() => {
      refreshDue();
      untracked(() => this.uploadNow());
    });
    inject(DestroyRef).onDestroy(() => {
      this.round++;
      clearTimeout(this.timer);
    });
  }

  /** Takes a new photo over from the camera, and uploads it as soon as that is possible. Throws if it is too large. */
  async add(file: string, filing: PhotoFiling): Promise<UploadResult> {
    const { name } = await this.uploads.open(file);
    const owner = this.auth.currentUserHR()?.user._id ?? '';
    const address = await this.local.add(file, /\w*$/.exec(name)![0], { ...filing, owner });
    this.uploadNow();
    return { url: address };
  }

  /** The photos in a draft, or in a part of one, that aren't uploaded; first those for which the user has to do something. */
  pendingIn(draft: unknown): PhotoState[] {
    const states = localPhotosIn(draft).map((address): PhotoState => {
      const stored = this.local.all().find((photo) => photo.address === address);
      const refusal = stored || !this.local.isLoaded() ? stored?.refusal : LOST;
      const hasFailed = this.tried()?.has(address) ?? true;
      return { address, label: stored?.label ?? 'Photo', refusal, hasFailed, stored };
    });
    const urgency = ({ refusal, hasFailed }: PhotoState) => (refusal ? 2 : Number(hasFailed));
    return states.sort((one, other) => urgency(other) - urgency(one));
  }

  /** The user wants them to be uploaded now. What is being uploaded goes on. */
  retry(): void {
    if (this.auth.needsSignIn()) return this.auth.sessionEnded.set(new Failure(401, '').message);
    this.uploadNow();
  }

  /** Waits a little until all photos are uploaded or refused, or their upload has failed. */
  async settle(timeout = 3000): Promise<void> {
    await bestEffort(this.uploading, timeout);
  }

  /** The photo, or a part of a draft, as it is by now: photos in it may have been uploaded. */
  latest<T>(photo: T): T {
    return this.unsent.latest(photo);
  }

  /** A new photo takes the place of an old one. On the server, that is deleted once the new one is there. */
  async replace(old: UploadResult, photo: UploadResult): Promise<void> {
    const latest = this.latest(old);
    const isLocal = localPhotosIn(latest.url).length > 0;
    const stored = isLocal ? this.replaced.get(latest.url) : latest;
    if (isLocal) await this.local.remove(latest.url);
    if (stored && this.local.find(photo.url)) this.replaced.set(photo.url, stored);
    else if (stored) await this.delete(stored.url);
  }

  /** A new photo takes the place of a refused one wherever that is named. */
  supersede(refused: string, photo: UploadResult): void {
    void this.replace({ url: refused }, photo);
    this.substitute(refused, photo);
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
    const url = this.successors.get(address)?.url ?? address;
    if (localPhotosIn(url).length) return this.local.remove(url);
    // After a restart, a draft that couldn't be stored would still name it.
    if (this.api.mayHaveSent(url) || !(await this.unsent.isPersisted())) return;
    await this.api.delete('attachment/by-url', { url }).catch(() => undefined);
  }

  /**
   * What is being uploaded goes on: on a slow connection, a second request would only delay it. What has failed before it is
   * tried again after it.
   */
  private uploadNow(): void {
    this.pause = FIRST_PAUSE;
    if (untracked(this.tried)) this.tried.set(new Set());
    else this.uploading = this.uploadAll();
  }

  /** Uploads what waits, one photo after the other. */
  private async uploadAll(): Promise<void> {
    const round = ++this.round;
    this.tried.set(new Set());
    clearTimeout(this.timer);
    await this.local.load();
    await this.checkFace();
    await this.local.prune(this.auth.currentUserHR()?.face_image_url);
    const next = () => this.waiting().find(({ address }) => !untracked(this.tried)?.has(address));
    let isReachable = true;
    for (let photo = next(); photo && isReachable && round === this.round; photo = next()) {
      const { address } = photo;
      isReachable = await this.upload(photo);
      if (round === this.round) this.tried.update((tried) => new Set(tried).add(address));
    }
    if (round !== this.round) return;
    this.tried.set(undefined);
    if (this.waiting().length) this.uploadLater();
  }

  /** Nothing is sent in the background: the phone may end that halfway. */
  private uploadLater(): void {
    const { pause } = this;
    this.timer = setTimeout(() => {
      if (globalThis.document?.hidden) return this.uploadLater();
      this.uploadNow();
      this.pause = Math.min(2 * pause, LONGEST_PAUSE);
    }, pause);
  }

  /** First the one that signs what the user sends. */
  private waiting(): LocalPhoto[] {
    const user = untracked(this.user);
    return untracked(this.local.all)
      .filter(({ address, owner, refusal }) => !refusal && owner === user && !this.successors.has(address))
      .sort((one, other) => Number(this.isFace(other.address)) - Number(this.isFace(one.address)));
  }

  /** Resolves to whether the server could be reached: if not, the other photos wait, too. */
  private async upload(photo: LocalPhoto): Promise<boolean> {
    const { address, owner, filedAs } = photo;
    try {
      const file = await this.uploads.open(address, filedAs === 'evidence' ? `${owner}.jpg` : undefined);
      if (owner !== untracked(this.user)) return false;
      await this.finish(photo, await this.uploads.storePhoto(file, photo));
      return true;
    } catch (thrown) {
      // An earlier request was answered meanwhile, or the user has removed the photo.
      if (!this.local.find(address)) return true;
      const isLost = !(thrown instanceof Failure) && (await this.folder.isLost(address).catch(() => false));
      if (isLost || isRefusal(thrown)) {
        await this.refuse(photo, isLost ? LOST : failureText(thrown));
        return true;
      }
      return !(thrown instanceof Failure) || ![0, 401].includes(thrown.httpStatus);
    }
  }

  private async finish({ address }: LocalPhoto, result: UploadResult): Promise<void> {
    if (!this.local.find(address) || this.successors.has(address)) {
      // The user has removed it meanwhile, or another request has uploaded it: the server needs no second copy.
      if (result.url !== this.successors.get(address)?.url) await this.delete(result.url);
      return;
    }
    this.substitute(address, result);
    if (this.isFace(address)) await this.auth.amend({ face_image_url: result.url });
    const old = this.replaced.get(address);
    if (old) void this.delete(old.url);
    // Drafts that a full phone couldn't store would still name it after a restart.
    if (await this.unsent.isPersisted()) await this.local.remove(address);
  }

  /** In all drafts, and in whatever is written to one later. */
  private substitute(address: string, photo: UploadResult): void {
    this.successors.set(address, photo);
    // What was written before an earlier change follows this one, too.
    for (const [earlier, { url }] of this.successors) {
      if (url === address) this.successors.set(earlier, photo);
    }
    this.unsent.replace((draft) => withUploads(draft, this.successors));
  }

  private async refuse(photo: LocalPhoto, refusal: string): Promise<void> {
    void this.toasts.error(`${photo.label}: ${refusal}`);
    if (!this.isFace(photo.address)) return this.local.refuse(photo, refusal);
    await this.local.remove(photo.address);
    await this.checkFace();
  }

  /** The sign-in's photo is in no draft, but in the record of who is signed in. */
  private isFace(address: string): boolean {
    return untracked(this.auth.currentUserHR)?.face_image_url === address;
  }

  /** Forgets the sign-in's photo if it is lost. High-risk forms are signed with an empty text then. */
  private async checkFace(): Promise<void> {
    const record = await this.auth.getCurrentUser();
    const [face] = localPhotosIn(record?.face_image_url);
    if (!face || !untracked(this.local.isLoaded) || this.local.find(face)) return;
    await this.auth.amend({ face_image_url: record?.permit_type === PermitType.highRisk ? '' : undefined });
  }
}

/** These say that the server may accept it later. */
const LATER = [408, 429];

/** Another attempt would fail, too. A photo that is too large may be refused before the permit server sees it. */
function isRefusal(thrown: unknown): boolean {
  if (!(thrown instanceof Failure)) return thrown instanceof UserError;
  return thrown.httpStatus === 413 || (thrown.isRefusal && !LATER.includes(thrown.httpStatus));
}
