import { Injectable, computed, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, NotRecognised, UserError } from '../core/api/failure';
import { base64 } from '../core/device/base64';
import { CameraClosed, CameraService } from '../core/device/camera.service';
import { localPhotosIn } from '../core/local-photos';
import { AuthService } from '../core/session/auth.service';
import { SETTINGS } from '../core/settings';
import { PendingPhotosService } from './pending-photos.service';
import { type FormParts, HIGH_RISK_HEADERS, type PhotoFiling, UploadsService } from './uploads.service';

interface FaceVerificationResult {
  faceRecognitionResult: boolean;
}

const VALIDATE_FACE = 'face-recognition/validate-face';
/** How long a form waits for the photo that signs it. */
const SIGNATURE_TIMEOUT = 5000;

/**
 * Checks with a photo that people are who they say. A check resolves only if the server recognises the face; everything
 * else throws what the user has to be told.
 */
@Injectable({ providedIn: 'root' })
export class FaceRecognitionService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly camera = inject(CameraService);
  private readonly pending = inject(PendingPhotosService);
  private readonly settings = inject(SETTINGS);
  private readonly uploads = inject(UploadsService);

  /** The face photo of the latest sign-in: at a local address until it is uploaded. */
  readonly currentFaceImageUrl = computed(
    () =>
      this.auth.currentUserHR()?.face_image_url ??
      (this.settings.enableFaceRecognition ? undefined : this.settings.imagePlaceHolder),
  );

  /** Checks a chosen person, or whoever is signed in. With `signIn` the photo becomes the sign-in's face. */
  async takePhotoAndVerify({
    userId,
    username = '',
    signIn,
  }: { userId?: string; username?: string; signIn?: boolean } = {}): Promise<void> {
    if (!this.settings.enableFaceRecognition) return;
    const photo = await this.takeFace();
    await this.verify(VALIDATE_FACE, {
      face_to_recognize: await this.uploads.open(photo),
      user_id: userId ?? (await this.signedInId()),
      username,
    });
    if (signIn) await this.keepFace(photo, 'photo');
  }

  /** Checks somebody who can't sign in, before he sets a new password. Nothing else proves who he is. */
  async takePhotoAndVerifyPassword(username: string): Promise<void> {
    if (!this.settings.enableFaceRecognition) {
      throw new UserError('Without face recognition a password cannot be renewed here');
    }
    const face_to_recognize = await this.uploads.open(await this.takeFace());
    await this.verify('face-recognition/validate-face-public', { face_to_recognize, username });
  }

  /** The high-risk sign-in's check. */
  async takePhotoForFaceRecognitionVerificationUsingBase64(): Promise<void> {
    if (!this.settings.enableFaceRecognition) {
      return this.auth.amend({ face_image_url: '../../assets/avatar.png' });
    }
    const again = 'Authentication Failed. Please try again...';
    const photo = await this.takeFace(again);
    const face_to_recognize_base64 = await base64(await this.uploads.open(photo));
    const question = { user_id: await this.signedInId(), face_to_recognize_base64 };
    const check = this.api.post<FaceVerificationResult>(question, VALIDATE_FACE, {
      headers: { responseType: 'text' },
    });
    await recognised(check, again);
    await this.keepFace(photo, 'evidence');
  }

  /** The check of a supervisor chosen for high-risk work. */
  async takePhotoForFaceRecognitionVerificationUsingFile(userId: string): Promise<void> {
    const again = 'Please select supervisor again to proceed ...';
    const photo = await this.takeFace(`No image captured. ${again}`);
    const face_to_recognize = await this.uploads.open(photo, `${userId}.jpg`);
    const check = this.uploads.send<FaceVerificationResult>(
      VALIDATE_FACE,
      { face_to_recognize, user_id: userId },
      { headers: HIGH_RISK_HEADERS },
    );
    await recognised(check, `Face is not recognized. ${again}`);
  }

  /**
   * The URL of the sign-in's photo, which signs what the user sends. It waits a little for the upload, and throws if that
   * takes longer: on a thin line, too, everything is signed.
   */
  async signature(): Promise<string | undefined> {
    const isPending = () => localPhotosIn(this.currentFaceImageUrl()).length > 0;
    if (isPending()) {
      this.pending.retry();
      await this.pending.settle(SIGNATURE_TIMEOUT);
    }
    if (isPending()) {
      throw new UserError('Nothing was sent: your sign-in photo is not uploaded yet. Please try again.');
    }
    return this.currentFaceImageUrl();
  }

  /** Whoever signs out leaves no face behind. */
  async loggedOut(): Promise<void> {
    await this.auth.leave();
  }

  private async keepFace(photo: string, filedAs: PhotoFiling['filedAs']): Promise<void> {
    const { url } = await this.pending.add(photo, { label: 'Sign-in photo', size: 'square', filedAs });
    await this.auth.amend({ face_image_url: url });
  }

  private verify(endpoint: string, parts: FormParts): Promise<void> {
    return recognised(this.uploads.send(endpoint, parts));
  }

  /** Whoever closes the camera here has not proved anything, and is told so. */
  private async takeFace(closed = 'No photo taken. Take a photo of the face to continue.'): Promise<string> {
    try {
      return await this.camera.takePhoto('square');
    } catch (thrown) {
      throw thrown instanceof CameraClosed ? new UserError(closed) : thrown;
    }
  }

  private async signedInId(): Promise<string> {
    return (await this.auth.getCurrentUser())?.user._id ?? '';
  }
}

async function recognised(check: Promise<FaceVerificationResult | null>, again?: string): Promise<void> {
  const answer = await check.catch((thrown) => {
    // There was no face on the photo.
    throw isDeclined(thrown) ? new NotRecognised(again ?? 'No face detected!') : thrown;
  });
  if (!answer?.faceRecognitionResult) {
    const refusal = again ?? 'Authentication failed: Face recognition failed';
    // The server doesn't tell an unknown face from a wrong one.
    throw new NotRecognised(`${refusal}\nNot enrolled yet? Use "Enroll" on the home screen.`);
  }
}

/** An answer that declines without an HTTP error. */
function isDeclined(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.httpStatus < 300 && !!thrown.answer;
}
