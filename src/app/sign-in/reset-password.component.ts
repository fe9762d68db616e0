import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { asError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { keepInAddress } from '../core/ui/address';
import { LoginIdDirective } from '../core/ui/login-id.directive';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { PasswordService } from './password.service';

/** Stands under every sign-in form: whoever forgot the password proves his face and chooses a new one. */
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
  /** As at the sign-in, the address keeps who is at it while the camera is open. */
  private readonly begun = inject(ActivatedRoute).snapshot.queryParams['forgotten'] ?? '';
  protected readonly isOpen = signal(!!this.begun);
  protected readonly loginId = signal(this.begun);

  protected toggle(): void {
    this.isOpen.update((open) => !open);
    this.loginId.set('');
  }

  protected readonly submit = action(async () => {
    // The new password is for the user whose face was checked, whatever is typed meanwhile.
    const loginId = this.loginId();
    await this.passwords.checkUserExistence(loginId);
    await this.keepInAddress({ forgotten: loginId });
    await this.faces.takePhotoAndVerifyPassword(loginId).catch(asError);
    await this.passwords.chooseNewPassword(loginId);
  });
}
