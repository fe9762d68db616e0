import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { CameraService, type PictureSize } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import { FaceRecognitionService } from './face-recognition.service';
import type { UploadResult } from './photo';
import { UploadsService } from './uploads.service';

export interface PhotoWish {
  size: PictureSize;
  /** The server files evidence about people and high-risk work, and documents, in another way than other photos. */
  filedAs: 'photo' | 'evidence' | 'document';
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
  private readonly slots = signal<readonly Signal<boolean>[]>([]);
  /** Taken since the latest save, so that no other record can show them. */
  private readonly taken = new Set<string>();
  private readonly replaced = new Set<string>();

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
      : this.uploads.uploadImage({ file, objects, type: filedAs === 'document' ? 'PERMIT' : undefined }));
    this.taken.add(photo.url);
    return photo;
  }

  /** Another photo took its place, or none. It stays until the form is saved: an earlier save may still name it. */
  replace({ url }: UploadResult): void {
    this.replaced.add(url);
  }

  /** For a form, after each accepted save: what was replaced is deleted now. That it may fail does no harm. */
  saved(): void {
    for (const url of this.replaced) {
      if (this.taken.has(url)) this.deleteEvidencePhotoByURL(url).catch(() => undefined);
    }
    this.taken.clear();
    this.replaced.clear();
  }

  async deleteEvidencePhotoByURL(url: string): Promise<void> {
    await this.api.delete('attachment/by-url', { url }).catch((failure) => {
      // Gone already: the answer to an earlier request was lost on the way.
      if (failure.httpStatus !== 404) throw failure;
    });
  }

  /** For a slot: counts it as busy whenever it is, until it is gone. With the last one the form is left. */
  watch(slot: Signal<boolean>): void {
    this.slots.update((slots) => [...slots, slot]);
    inject(DestroyRef).onDestroy(() => {
      this.slots.update((slots) => slots.filter((other) => other !== slot));
      if (!this.slots().length) this.replaced.clear();
    });
  }
}
