/*
 * Offers the signed-in user a new password before the old one expires; skipping only closes the
 * dialog. Accepting leads through a face check to the screen for the new password, in that order,
 * because that screen itself doesn't check who is there.
 */
import { Component, inject } from '@angular/core';
import { asError } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { action } from '../core/ui/action';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { DialogsService } from '../core/ui/dialogs.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { PasswordService } from './password.service';

/** Opened on a role's first screen while the signed-in user's password is about to expire. */
@Component({
  selector: 'app-expiring-password',
  imports: [DateTextPipe],
  template: `
    <section class="card centred">
      <img class="logo" src="assets/logo.svg" alt="" />
      <p class="title">
        Your password will expire on
        <span class="warning">{{ user?.password_expire_date | dateText: 'day' }}</span>
      </p>
      <p>After password expiration, you will be unable to login</p>
      <p>Reset password now?</p>
      <button class="primary" [disabled]="submit.busy()" (click)="submit()">Reset Password</button>
      <button class="link" [disabled]="submit.busy()" (click)="dialogs.close()">Skip</button>
    </section>
  `,
})
export class ExpiringPasswordComponent {
  private readonly faces = inject(FaceRecognitionService);
  private readonly passwords = inject(PasswordService);
  protected readonly dialogs = inject(DialogsService);
  /**
   * Read once, when the dialog is created: a later change of the session changes neither the date
   * shown nor the user whose password is reset.
   */
  protected readonly user = inject(AuthService).currentUserHR()?.user;

  protected readonly submit = action(async () => {
    const username = this.user!.username;
    await this.faces.takePhotoAndVerify({ username }).catch(asError);
    // Replaces the current address, so that going back doesn't lead to the screen under this
    // dialog. The dialog closes only afterwards and stays open if a step before throws.
    await this.passwords.chooseNewPassword(username, { replaceUrl: true });
    await this.dialogs.close();
  });
}
