import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { CameraService, type PictureSize } from '../core/device/camera.service';
import { FaceRecognitionService } from './face-recognition.service';
import type { UploadResult } from './photo';
import { UploadsService } from './uploads.service';

export interface PhotoWish {
  size: PictureSize;
  /** What the server is to recognise on it. */
  objects?: string;
}

/**
 * The road of a slot's photo, from the camera to its stored address. Screens whose photos take another one (they
 * stay on the phone, or come from a picker) provide a subclass with a `take` of its own.
 */
@Injectable({ providedIn: 'root' })
export class PhotosService {
  private readonly camera = inject(CameraService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly uploads = inject(UploadsService);
  private readonly slots = signal<readonly Signal<boolean>[]>([]);

  /** A photo of this screen is on its way: submitting has to wait for it. */
  readonly busy = computed(() => this.slots().some((busy) => busy()));

  async take({ size, objects }: PhotoWish): Promise<UploadResult> {
    if (size === 'square') {
      return this.uploads.uploadImage({ file: await this.camera.takePhoto(size), objects });
    }
    return objects
      ? this.faces.takePhotoForEvidenceUsingFileByObjectRecognition(objects)
      : this.faces.takePhotoForEvidenceUsingFile();
  }

  /** Deletes a photo that no record can name, so none that came with one. That it may fail does no harm. */
  drop({ url, stored }: UploadResult): void {
    if (stored) return;
    this.faces.deleteEvidencePhotoByURL(url).catch(() => undefined);
  }

  /** For a slot: counts it as busy whenever it is, until it is gone. */
  watch(slot: Signal<boolean>): void {
    this.slots.update((slots) => [...slots, slot]);
    inject(DestroyRef).onDestroy(() => this.slots.update((slots) => slots.filter((other) => other !== slot)));
  }
}
