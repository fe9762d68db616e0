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
 * Checks people's identity with a photo of their face. A check resolves only if the server recognises the face. Otherwise it
 * throws a message for the user.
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

  /** Checks the given person, or the signed-in user. With `signIn`, the photo is kept as the one of the sign-in. */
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

  /** Checks users who can't sign in, before they set a new password. There is no other proof of their identity. */
  async takePhotoAndVerifyPassword(username: string): Promise<void> {
    if (!this.settings.enableFaceRecognition) {
      throw new UserError("Face recognition is switched off, so you can't set a new password here");
    }
    const face_to_recognize = await this.uploads.open(await this.takeFace());
    await this.verify('face-recognition/validate-face-public', { face_to_recognize, username });
  }

  /** Checks the user at the high-risk sign-in. */
  async takePhotoForFaceRecognitionVerificationUsingBase64(): Promise<void> {
    if (!this.settings.enableFaceRecognition) {
      return this.auth.amend({ face_image_url: '../../assets/avatar.png' });
    }
    const again = 'Authentication Failed. Please try again...';
    const photo = await this.takeFace(again);
    const face_to_recognize_base64 = await base64(await this.uploads.open(photo));
    const body = { user_id: await this.signedInId(), face_to_recognize_base64 };
    const check = this.api.post<FaceVerificationResult>(body, VALIDATE_FACE, {
      headers: { responseType: 'text' },
    });
    await recognised(check, again);
    await this.keepFace(photo, 'evidence');
  }

  /** Checks the supervisor who was chosen for high-risk work. */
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
   * Returns the URL of the sign-in's photo, which signs what the user sends. Waits briefly for its upload, and throws if that
   * takes longer: on a slow connection, too, everything has to be signed.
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

  /** Signs the user out, and removes the face photo from the session. */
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

  /** Takes a photo of a face. If the user closes the camera, this throws a message: nothing has been proved. */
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
    // The server has found no face on the photo.
    throw isDeclined(thrown) ? new NotRecognised(again ?? 'No face detected!') : thrown;
  });
  if (!answer?.faceRecognitionResult) {
    const refusal = again ?? 'Authentication failed: Face recognition failed';
    // The server gives the same response for a wrong face and for a person who isn't enrolled.
    throw new NotRecognised(`${refusal}\nNot enrolled yet? Use "Enroll" on the home screen.`);
  }
}

/** Whether the server has refused the request without an HTTP error. */
function isDeclined(thrown: unknown): boolean {
  return thrown instanceof Failure && thrown.httpStatus < 300 && !!thrown.response;
}
