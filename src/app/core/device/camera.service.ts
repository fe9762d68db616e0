import { Injectable, inject } from '@angular/core';
import { Camera, CameraDirection, MediaTypeSelection, type MediaResult } from '@capacitor/camera';
import { Aborted, UnreadableFile, UserError } from '../api/failure';
import { inBrowserCamera } from './browser-camera';
import { CacheFolderService } from './cache-folder.service';
import { InterruptionService } from './interruption.service';

interface Size {
  /** In pixels. */
  targetWidth: number;
  targetHeight: number;
  /** In percent. */
  quality: number;
  /** A long picture may be larger than the target, so that it keeps this many pixels. */
  fewestPixels?: number;
}

/** The sizes to which photos are reduced before they are uploaded. */
export const PictureSize = {
  /** Faces and most photos. */
  square: { targetWidth: 400, targetHeight: 400, quality: 100 },
  /** Evidence for team members and the high-risk forms. */
  evidence: { targetWidth: 270, targetHeight: 512, quality: 100 },
  /** Letters, certificates and identity cards: a page of text stays legible, in a file far below 1 MB. */
  document: { targetWidth: 1600, targetHeight: 1600, quality: 80, fewestPixels: 1600 * 1200 },
} as const satisfies Record<string, Size>;
export type PictureSize = keyof typeof PictureSize;

/** Thrown when the user closes the camera, the photo library or the file picker. */
export class CameraClosed extends Aborted {
  constructor() {
    super('No photo was taken');
  }
}

/** Error codes of the phone's camera. Their messages are written for users. */
const CAMERA_ERROR = /^OS-PLUG-CAMR-/;
/** How the plugin reports that the user has closed it, on a phone and in a browser. */
const CLOSED = /^OS-PLUG-CAMR-00(06|20)$|^User cancelled photos app$|^No files? selected$/;

/**
 * Takes photos, or lets the user choose one. Returns the address of a local file: an upright JPEG of the given size. The plugin
 * doesn't ensure that: Android returns the camera's original file, and both platforms return originals from the library.
 */
@Injectable({ providedIn: 'root' })
export class CameraService {
  private readonly cache = inject(CacheFolderService);
  private readonly interruption = inject(InterruptionService);

  async takePhoto(size: PictureSize): Promise<string> {
    const options = {
      ...PictureSize[size],
      correctOrientation: true,
      cameraDirection: CameraDirection.Front,
    };
    return this.shrink(await this.open(() => inBrowserCamera(() => Camera.takePhoto(options))), size);
  }

  async choosePhoto(size: PictureSize): Promise<string> {
    const options = { ...PictureSize[size], correctOrientation: true, mediaType: MediaTypeSelection.Photo };
    const { results } = await this.open(() => Camera.chooseFromGallery(options));
    // The photo may be in the cloud, and out of reach.
    if (!results.length) throw new UserError("This photo isn't stored on the phone. Choose another one.");
    return this.shrink(results[0], size);
  }

  private async open<T>(camera: () => Promise<T>): Promise<T> {
    await this.cache.prepare();
    try {
      return await this.interruption.during(camera);
    } catch (error) {
      const { code, message } = error as { code?: string; message?: string };
      if (CLOSED.test(code ?? '') || CLOSED.test(message ?? '')) throw new CameraClosed();
      throw CAMERA_ERROR.test(code ?? '')
        ? new UserError(message || "The camera didn't work. Please try again.")
        : error;
    }
  }

  private async shrink({ uri, webPath, thumbnail }: MediaResult, size: PictureSize): Promise<string> {
    try {
      return await this.cache.write(await resized(webPath!, thumbnail, PictureSize[size]));
    } finally {
      await this.cache.removeCopy(uri);
    }
  }
}

async function resized(
  address: string,
  thumbnail: string | undefined,
  { targetWidth, targetHeight, quality, fewestPixels = 0 }: Size,
): Promise<Blob> {
  // The browser may have cached an earlier photo of the same address, so the photo gets a new one.
  const file = await fetch(address)
    .then((response) => response.blob())
    .catch(() => undefined);
  if (!file) throw new UnreadableFile();
  const original = URL.createObjectURL(file);
  // All browsers turn an <img> upright, but not a bitmap.
  const picture = new Image();
  picture.src = original;
  try {
    await picture.decode().catch(() => {
      // Android can't draw a HEIC picture, but its thumbnail is a JPEG, and large enough for evidence.
      picture.src = `data:image/jpeg;base64,${thumbnail}`;
      return picture.decode();
    });
  } catch {
    throw new UserError('File format not supported');
  } finally {
    URL.revokeObjectURL(original);
  }
  const { naturalWidth: width, naturalHeight: height } = picture;
  const fitting = Math.min(targetWidth / width, targetHeight / height);
  const scale = Math.min(1, Math.max(fitting, Math.sqrt(fewestPixels / (width * height))));
  const canvas = document.createElement('canvas');
  canvas.width = width * scale;
  canvas.height = height * scale;
  const context = canvas.getContext('2d')!;
  // A JPEG has no transparency: without this, the background of a logo or stamp would be black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return new Promise((resolve) => canvas.toBlob((photo) => resolve(photo!), 'image/jpeg', quality / 100));
}
