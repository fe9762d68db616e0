import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { asError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { keepInAddress } from '../core/ui/address';
import { LoginIdDirective } from '../core/ui/login-id.directive';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { PasswordService } from './password.service';

/** The link "Forgot Password?" of every sign-in form: the user passes a face check, then chooses a new password. */
@Component({
  selector: 'app-reset-password',
  imports: [IonIcon, LoginIdDirective],
  template: `
    <button type="button" class="link" [attr.aria-expanded]="isOpen()" (click)="toggle()">
      Forgot Password? Reset
    </button>
    @if (isOpen()) {
      <div class="row">
        <input
          #field
          loginId
          aria-label="Your Login ID"
          placeholder="Login ID"
          [value]="loginId()"
          (input)="loginId.set(field.value)"
          (keydown.enter)="$event.preventDefault()"
        />
        <button
          type="button"
          class="icon"
          aria-label="Reset password"
          [disabled]="!loginId() || submit.busy()"
          (click)="submit()"
        >
          <ion-icon name="chevron-forward" />
        </button>
      </div>
    }
  `,
  styles: `
    .link {
      display: block;
      margin-inline-start: auto;
      text-decoration: underline;
    }
  `,
})
export class ResetPasswordComponent {
  private readonly faces = inject(FaceRecognitionService);
  private readonly passwords = inject(PasswordService);
  private readonly keepInAddress = keepInAddress();
  /** The address keeps the login ID while the camera is open, because the phone may unload the page. */
  private readonly restoredLoginId = inject(ActivatedRoute).snapshot.queryParams['forgotten'] ?? '';
  protected readonly isOpen = signal(!!this.restoredLoginId);
  protected readonly loginId = signal(this.restoredLoginId);

  protected toggle(): void {
    this.isOpen.update((open) => !open);
    this.loginId.set('');
  }

  protected readonly submit = action(async () => {
    // The new password is for the user whose face was checked, even if the field has changed since.
    const loginId = this.loginId();
    await this.passwords.checkUserExistence(loginId);
    await this.keepInAddress({ forgotten: loginId });
    await this.faces.takePhotoAndVerifyPassword(loginId).catch(asError);
    await this.passwords.chooseNewPassword(loginId);
  });
}
