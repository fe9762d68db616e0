import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { CameraService } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { action } from '../core/ui/action';
import type { FormIssue } from '../core/ui/form-issue';
import type { LocalPhoto } from './local-photos.service';
import { PendingPhotosService } from './pending-photos.service';
import type { UploadResult } from './photo';
import type { PhotoFiling } from './uploads.service';

/*
 * Photos and documents as evidence. Forms show them with `photo-slot.component`, records with `evidence.component`. A new photo
 * passes through these services:
 *
 * - `photos.service` (here): takes it, and says why a form has to wait for it
 * - `pending-photos.service`: starts its upload and retries it, then replaces its local address with its URL in all drafts
 * - `local-photos.service`: keeps it on the phone until then
 * - `uploads.service`: does the upload: sends the file to the server, once
 *
 * The other files are about:
 *
 * - `photo`: a photo in a form
 * - `with-uploads`: putting the URLs of uploaded photos into a draft
 * - `upload-state.component`: shows the user how far the upload is
 * - `photo-squares.component`, `evidence-source.component`: the small pictures, and the choice of camera, gallery or document
 * - `recognition`, `recognition.component`: what the server recognised on a photo
 * - `face-recognition.service`: checks people's identity with a photo of their face
 *
 * A pending photo is one that the server doesn't have yet. The photos of offline permits aren't among them: they stay with their
 * permit, and `offline-store/` uploads both.
 */

export interface PhotoOptions extends PhotoFiling {
  /** Where the photo or document comes from. The default is the camera. */
  from?: 'camera' | 'library' | 'files';
}

/**
 * Takes the photos of forms. Each is stored on the phone, then uploaded by `PendingPhotosService`. Screens whose photos stay on
 * the phone provide a subclass with its own `take`.
 */
@Injectable({ providedIn: 'root' })
export class PhotosService {
  private readonly camera = inject(CameraService);
  private readonly files = inject(FilesService);
  private readonly pending = inject(PendingPhotosService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly slots = signal<readonly Signal<boolean>[]>([]);

  /** The form can't be edited: its photos can only be enlarged. */
  readonly isReadonly: Signal<boolean> = signal(false);
  /** A photo of this screen is being taken. */
  readonly busy = computed(() => [...this.slots(), this.takeAgain.busy].some((busy) => busy()));

  /** Why the open forms can't be submitted yet: a photo in them is being taken, or isn't uploaded. */
  readonly missing = computed((): FormIssue | undefined => {
    if (this.busy()) return { text: this.underWay };
    const photo = this.pending.pendingIn(this.formDrafts.openContents()).at(0);
    if (!photo) return undefined;
    const { label, refusal, hasFailed, stored } = photo;
    if (refusal) {
      return { text: `Take this photo again: ${label}`, fix: stored && (() => this.takeAgain(stored)) };
    }
    if (!hasFailed) return { text: `Uploading: ${label}` };
    return { text: `Not uploaded yet: ${label}`, fix: () => this.pending.retry() };
  });
  /** Replaces a refused photo whose slot isn't on this screen. A slot on this screen removes the photo itself. */
  private readonly takeAgain = action(
    async ({ address, label, size, filedAs, objects }: LocalPhoto) =>
      this.pending.supersede(address, await this.take({ label, size, filedAs, objects })),
    { overlay: false },
  );

  /** Shown until a new photo is ready. */
  readonly underWay: string = 'Uploading...';

  /**
   * Takes a photo, or lets the user choose one or a document. Returns its local address, which drafts use until it is uploaded.
   */
  async take({ from = 'camera', ...filing }: PhotoOptions): Promise<UploadResult> {
    const sources = {
      camera: () => this.camera.takePhoto(filing.size),
      library: () => this.camera.choosePhoto(filing.size),
      files: () => this.files.choose(),
    };
    const photo = await this.pending.add(await sources[from](), filing);
    return filing.filedAs === 'checklist' ? { ...photo, file: photo.url } : photo;
  }

  /** Takes the photo of a new team member. Returns undefined if the server refuses it: a member needs a photo. */
  async takeSelfie(label: string): Promise<UploadResult | undefined> {
    const photo = await this.take({ label, size: 'evidence', filedAs: 'evidence' });
    await this.pending.settle();
    const selfie = this.pending.latest(photo);
    if (!this.pending.pendingIn(selfie).at(0)?.refusal) return selfie;
    await this.deletePhoto(selfie.url);
    return undefined;
  }

  /** Deletes a photo that the user has removed. No draft may contain it any more. */
  async deletePhoto(url: string): Promise<void> {
    await this.pending.delete(url);
  }

  /** Counts a slot's photo in `busy`, until the slot is destroyed. */
  watch(slot: Signal<boolean>): void {
    this.slots.update((slots) => [...slots, slot]);
    inject(DestroyRef).onDestroy(() => this.slots.update((slots) => slots.filter((other) => other !== slot)));
  }
}
