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

/** The state of a photo's upload. */
interface PhotoState extends Pick<LocalPhoto, 'address' | 'label' | 'refusal'> {
  /** Missing if the photo is lost. */
  stored?: LocalPhoto;
  /** The photo isn't being uploaded now. It will be retried. */
  hasFailed: boolean;
}

/** The wait after a failed attempt. It doubles with each one, up to the longest. */
const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 5 * 60_000;
const LOST = 'This photo is no longer on the phone. Please take it again.';

/**
 * Keeps each photo until the server has it. Its file is in the app's data folder, and drafts contain its local address. After
 * the upload, its URL replaces that address in all drafts, and what was recognised on the photo is added. A photo is uploaded
 * only while the user who took it is signed in.
 *
 * After a lost response, or if the app is killed during the upload, the photo is uploaded again. An unused copy may stay on the
 * server.
 */
@Injectable({ providedIn: 'root' })
export class PendingPhotosService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly folder = inject(DataFolderService);
  private readonly local = inject(LocalPhotosService);
  private readonly toasts = inject(ToastsService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly uploads = inject(UploadsService);

  /** The addresses that were tried in the current round of uploads; undefined between rounds. */
  private readonly tried = signal<ReadonlySet<string> | undefined>(undefined);
  private uploading = Promise.resolve();
  /** What has replaced local photos in this run, by their addresses: the uploaded photo, or another one. */
  private readonly successors = new Map<string, UploadResult>();

  /** The id of the signed-in user, while the session is valid. */
  private readonly user = computed(() => {
    const record = this.auth.currentUserHR();
    return record?.has_entered && !this.auth.needsSignIn() ? record.user._id : undefined;
  });

  /** Counts the rounds of uploads: only the latest one continues. */
  private round = 0;
  private pause = FIRST_PAUSE;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    const { changed, refreshDue } = inject(NetworkService);
    effect(() => {
      changed();
      this.user();
      // Starts a new round even if a request is in flight: its connection may be dead. A late response still counts.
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

  /** Takes over a new photo from the camera, and uploads it as soon as possible. Throws if it is too large. */
  async add(file: string, filing: PhotoFiling): Promise<UploadResult> {
    const { name } = await this.uploads.open(file);
    const owner = this.auth.currentUserHR()?.user._id ?? '';
    const address = await this.local.add(file, /\w*$/.exec(name)![0], { ...filing, owner });
    this.uploadNow();
    return { url: address };
  }

  /**
   * Returns the photos in a draft, or in a part of one, that aren't uploaded. Those that need the user's attention come first.
   */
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

  /** Uploads photos now, at the user's request. An upload that is in progress continues. */
  retry(): void {
    if (this.auth.needsSignIn()) return this.auth.sessionEnded.set(new Failure(401, '').message);
    this.uploadNow();
  }

  /** Waits until all photos are uploaded or refused, or their upload has failed, but no longer than `timeout`. */
  async settle(timeout = 3000): Promise<void> {
    await bestEffort(this.uploading, timeout);
  }

  /** Returns the latest version of a photo, or of a part of a draft: photos in it may have been uploaded. */
  latest<T>(photo: T): T {
    return this.formDrafts.latest(photo);
  }

  /** Replaces an old photo with a new one. On the server, the old one is deleted once the new one is uploaded. */
  async replace(old: UploadResult, photo: UploadResult): Promise<void> {
    const latest = this.latest(old);
    const isLocal = localPhotosIn(latest.url).length > 0;
    const replaces = isLocal ? this.replacedBy(latest.url) : latest;
    const isPending = !!this.local.find(photo.url);
    if (replaces && isPending) void this.local.update(photo.url, { replaces });
    if (isLocal) await this.local.remove(latest.url);
    if (replaces && !isPending) await this.delete(replaces.url);
  }

  /** Replaces a refused photo with a new one in all drafts. */
  supersede(refused: string, photo: UploadResult): void {
    void this.replace({ url: refused }, photo);
    this.substitute(refused, photo);
  }

  /** Returns the photo on the server that this local photo is going to replace, as the form had it. */
  replacedBy(address: string): UploadResult | undefined {
    return this.local.find(address)?.replaces;
  }

  /**
   * Deletes a photo that no draft contains any more. On the server, it is deleted only if no record can contain it: it was
   * uploaded in this run, and hasn't been sent since. An unused photo that stays there does no harm.
   */
  async delete(address: string): Promise<void> {
    const url = this.successors.get(address)?.url ?? address;
    if (localPhotosIn(url).length) return this.local.remove(url);
    // If a draft couldn't be stored, its previous version may contain the photo after a restart.
    if (this.api.mayHaveSent(url) || !(await this.formDrafts.isPersisted())) return;
    await this.api.delete('attachment/by-url', { url }).catch(() => undefined);
  }

  /**
   * Starts a round of uploads. If one is in progress, it continues, because a second request would only delay the first one on a
   * slow connection; then it also retries what has failed.
   */
  private uploadNow(): void {
    this.pause = FIRST_PAUSE;
    if (untracked(this.tried)) this.tried.set(new Set());
    else this.uploading = this.uploadAll();
  }

  /** Uploads the waiting photos one after the other. */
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

  /** Schedules the next round. It waits while the app is in the background, where the phone may interrupt uploads. */
  private uploadLater(): void {
    const { pause } = this;
    this.timer = setTimeout(() => {
      if (globalThis.document?.hidden) return this.uploadLater();
      this.uploadNow();
      this.pause = Math.min(2 * pause, LONGEST_PAUSE);
    }, pause);
  }

  /** Returns the photos to upload. The sign-in's photo is the first: it signs what the user sends. */
  private waiting(): LocalPhoto[] {
    const user = untracked(this.user);
    return untracked(this.local.all)
      .filter(({ address, owner, refusal }) => !refusal && owner === user && !this.successors.has(address))
      .sort((one, other) => Number(this.isFace(other.address)) - Number(this.isFace(one.address)));
  }

  /** Returns whether the server could be reached. If not, the other photos wait, too. */
  private async upload(photo: LocalPhoto): Promise<boolean> {
    const { address, owner, filedAs } = photo;
    try {
      const file = await this.uploads.open(address, filedAs === 'evidence' ? `${owner}.jpg` : undefined);
      if (owner !== untracked(this.user)) return false;
      await this.finish(photo, await this.uploads.storePhoto(file, photo));
      return true;
    } catch (thrown) {
      // An earlier request has uploaded the photo meanwhile, or the user has removed it.
      if (!this.local.find(address)) return true;
      const isLost = !(thrown instanceof Failure) && (await this.folder.isLost(address).catch(() => false));
      if (isLost || isPermanent(thrown)) {
        await this.refuse(photo, isLost ? LOST : failureText(thrown));
        return true;
      }
      return !(thrown instanceof Failure) || ![0, 401].includes(thrown.httpStatus);
    }
  }

  private async finish({ address }: LocalPhoto, result: UploadResult): Promise<void> {
    if (!this.local.find(address) || this.successors.has(address)) {
      // The user has removed the photo meanwhile, or another request has uploaded it: the server needs no second copy.
      if (result.url !== this.successors.get(address)?.url) await this.delete(result.url);
      return;
    }
    this.substitute(address, result);
    if (this.isFace(address)) await this.auth.amend({ face_image_url: result.url });
    const old = this.replacedBy(address);
    if (old) void this.delete(old.url);
    await this.local.remove(address);
  }

  /** Replaces a photo in all drafts, and in everything that is written to them later. */
  private substitute(address: string, photo: UploadResult): void {
    this.successors.set(address, photo);
    // Earlier photos that were replaced with this one are now replaced with the new one.
    for (const [earlier, { url }] of this.successors) {
      if (url === address) this.successors.set(earlier, photo);
    }
    this.formDrafts.replace((draft) => withUploads(draft, this.successors));
  }

  private async refuse(photo: LocalPhoto, refusal: string): Promise<void> {
    void this.toasts.error(`${photo.label}: ${refusal}`);
    if (!this.isFace(photo.address)) return this.local.update(photo.address, { refusal });
    await this.local.remove(photo.address);
    await this.checkFace();
  }

  /** Whether this is the sign-in's photo, which is in the session, not in a draft. */
  private isFace(address: string): boolean {
    return untracked(this.auth.currentUserHR)?.face_image_url === address;
  }

  /** Removes the sign-in's photo from the session if its file is lost. High-risk forms are signed with an empty text then. */
  private async checkFace(): Promise<void> {
    const record = await this.auth.getCurrentUser();
    const [face] = localPhotosIn(record?.face_image_url);
    if (!face || !untracked(this.local.isLoaded) || this.local.find(face)) return;
    await this.auth.amend({ face_image_url: record?.permit_type === PermitType.highRisk ? '' : undefined });
  }
}

/** HTTP statuses after which a later attempt may succeed. */
const RETRYABLE = [408, 429];

/** Whether another attempt would fail, too. A photo that is too large may be refused before it reaches the permit server. */
function isPermanent(thrown: unknown): boolean {
  if (!(thrown instanceof Failure)) return thrown instanceof UserError;
  return thrown.httpStatus === 413 || (thrown.isRefusal && !RETRYABLE.includes(thrown.httpStatus));
}
