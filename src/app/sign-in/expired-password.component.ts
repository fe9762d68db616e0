import { Component, inject, input } from '@angular/core';
import { asError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { keepInAddress } from '../core/ui/address';
import { DialogsService } from '../core/ui/dialogs.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { PasswordService } from './password.service';

/** Opened by a sign-in that was refused because the password expired or was never set. */
@Component({
  selector: 'app-expired-password',
  template: `
    <section class="card centred">
      <img class="logo" src="assets/logo.svg" alt="" />
      <p class="title">Password for this user has not been set/expired</p>
      <p class="title warning">{{ loginInfo().toUpperCase() }}</p>
      <p>Until you've reset your password, you will be unable to login.</p>
      <button class="primary" [disabled]="okay.busy()" (click)="okay()">Reset Password</button>
    </section>
  `,
})
export class ExpiredPasswordComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly passwords = inject(PasswordService);
  private readonly keepInAddress = keepInAddress();
  /** The login id as typed. */
  readonly loginInfo = input.required<string>();

  protected readonly okay = action(async () => {
    // If the phone unloads the page while the camera is open, "Forgot Password?" opens with the login ID.
    await this.keepInAddress({ forgotten: this.loginInfo() });
    await this.faces.takePhotoAndVerifyPassword(this.loginInfo()).catch(asError);
    await this.passwords.chooseNewPassword(this.loginInfo(), { replaceUrl: true });
    await this.dialogs.close();
  });
}
