import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { CameraService, type PictureSize } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import { UnsentService } from '../core/session/unsent.service';
import { FaceRecognitionService } from './face-recognition.service';
import type { UploadResult } from './photo';
import { UploadsService } from './uploads.service';

export interface PhotoWish {
  size: PictureSize;
  /**
   * The server files evidence about people and high-risk work, documents, and what proves a checklist, in another way
   * than other photos.
   */
  filedAs: 'photo' | 'evidence' | 'document' | 'checklist';
  /** What the server is to recognise on it. */
  objects?: string;
  /** It may be among the phone's pictures already, or be a document in its files. */
  from?: 'camera' | 'library' | 'files';
}

/**
 * A form's photos: each one's road from the camera to its stored address, and the end of those that nobody wants any
 * more. Screens whose photos take another road (they stay on the phone, or come from a picker) provide a subclass with a
 * `take` of its own.
 */
@Injectable({ providedIn: 'root' })
export class PhotosService {
  private readonly api = inject(ApiHttpService);
  private readonly camera = inject(CameraService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly files = inject(FilesService);
  private readonly uploads = inject(UploadsService);
  private readonly unsent = inject(UnsentService);
  private readonly slots = signal<readonly Signal<boolean>[]>([]);

  /** The form is only looked at: its photos can be enlarged, and nothing else. */
  readonly isReadonly: Signal<boolean> = signal(false);
  /** A photo of this screen is on its way: submitting has to wait for it. */
  readonly busy = computed(() => this.slots().some((busy) => busy()));

  /** What happens to a photo until it is there. */
  readonly underWay: string = 'Uploading...';

  async take({ size, filedAs, objects, from = 'camera' }: PhotoWish): Promise<UploadResult> {
    const sources = {
      camera: () => this.camera.takePhoto(size),
      library: () => this.camera.choosePhoto(size),
      files: () => this.files.choose(),
    };
    const file = await sources[from]();
    const photo = await (filedAs === 'evidence'
      ? this.faces.uploadEvidence(file, objects)
      : this.uploads.uploadImage({ file, objects, type: filedAs === 'photo' ? undefined : 'PERMIT' }));
    return filedAs === 'checklist' ? { ...photo, file } : photo;
  }

  /**
   * Nobody wants this photo any more: another one took its place, or none. It goes from the server only where no record can
   * name it: taken here, and never sent since. An orphan there harms nobody.
   */
  async deletePhoto(url: string): Promise<void> {
    // After a restart, a form that couldn't be kept would name it still.
    if (this.api.mayHaveSent(url) || !(await this.unsent.isKept())) return;
    await this.deleteEvidencePhotoByURL(url).catch(() => undefined);
  }

  async deleteEvidencePhotoByURL(url: string): Promise<void> {
    await this.api.delete('attachment/by-url', { url });
  }

  /** For a slot: counts it as busy whenever it is, until it is gone. */
  watch(slot: Signal<boolean>): void {
    this.slots.update((slots) => [...slots, slot]);
    inject(DestroyRef).onDestroy(() => this.slots.update((slots) => slots.filter((other) => other !== slot)));
  }
}
