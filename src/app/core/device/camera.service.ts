import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Camera, CameraDirection, MediaTypeSelection, type MediaResult } from '@capacitor/camera';
import { UserError } from '../api/failure';
import { inBrowserCamera } from './browser-camera';
import { InterruptionService } from './interruption.service';

/** Target sizes of the pictures that the server keeps. */
export const PictureSize = {
  /** Faces and most photos. */
  square: { targetWidth: 400, targetHeight: 400, quality: 100 },
  /** Evidence for team members, certificates and the high-risk forms. */
  evidence: { targetWidth: 270, targetHeight: 512, quality: 100 },
  /** Letters: a page of text stays legible, and far below 1 MB. */
  document: { targetWidth: 1600, targetHeight: 1600, quality: 80 },
} as const;
export type PictureSize = keyof typeof PictureSize;

/** Thrown when the user closes the camera, the photo library or the file picker: nothing has happened. */
export class CameraClosed extends UserError {
  constructor() {
    super('No photo was taken');
  }
}

/** What a phone's camera calls its failures. Their messages are written for its user. */
const CAMERAS = /^OS-PLUG-CAMR-/;
/** What the plugin says on a phone, and what it says in a browser. */
const CLOSED = /^OS-PLUG-CAMR-00(06|20)$|^User cancelled photos app$|^No files? selected$/;

/** Takes pictures. Each comes back as the address of a local file. */
@Injectable({ providedIn: 'root' })
export class CameraService {
  private readonly interruption = inject(InterruptionService);

  takePhoto(size: PictureSize): Promise<string> {
    const options = {
      ...PictureSize[size],
      correctOrientation: true,
      cameraDirection: CameraDirection.Front,
    };
    return this.picture(size, () => inBrowserCamera(() => Camera.takePhoto(options)));
  }

  choosePhoto(size: PictureSize): Promise<string> {
    return this.picture(size, async () => {
      const options = { ...PictureSize[size], correctOrientation: true };
      const { results } = await Camera.chooseFromGallery({ ...options, mediaType: MediaTypeSelection.Photo });
      if (Capacitor.getPlatform() === 'android' && /\.heic$/i.test(results[0].uri ?? '')) {
        throw new UserError('File format not supported');
      }
      return results[0];
    });
  }

  private async picture(size: PictureSize, take: () => Promise<MediaResult>): Promise<string> {
    try {
      const { uri, webPath } = await this.interruption.during(take);
      return uri ?? (await shrunk(webPath!, PictureSize[size]));
    } catch (error) {
      const { code, message } = error as { code?: string; message?: string };
      if (CLOSED.test(code ?? '') || CLOSED.test(message ?? '')) throw new CameraClosed();
      throw CAMERAS.test(code ?? '') ? new UserError(message || 'The camera failed') : error;
    }
  }
}

/** A browser's camera pays no heed to the target size. */
async function shrunk(
  address: string,
  { targetWidth, targetHeight, quality }: (typeof PictureSize)[PictureSize],
): Promise<string> {
  const picture = await createImageBitmap(await (await fetch(address)).blob());
  const scale = Math.min(1, targetWidth / picture.width, targetHeight / picture.height);
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 }));
}
