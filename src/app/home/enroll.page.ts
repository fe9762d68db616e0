import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { Failure, errorFirst } from '../core/api/failure';
import { CameraService } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import { action } from '../core/ui/action';
import { keepInAddress } from '../core/ui/address';
import { LoginIdDirective } from '../core/ui/login-id.directive';
import { ScreenComponent } from '../core/ui/screen.component';
import { ToastsService } from '../core/ui/toasts.service';
import { UploadsService } from '../photos/uploads.service';
import { PasswordService } from '../sign-in/password.service';

interface Enrolment {
  username: string;
  /** The face photo on the phone. */
  photo: string;
  mustChoosePassword: boolean;
}

/** First-time users register a face photo for their login ID here. */
@Component({
  selector: 'app-enroll',
  imports: [LoginIdDirective, RouterLink, ScreenComponent],
  templateUrl: './enroll.page.html',
  styles: `
    .face {
      width: 100%;
      border-radius: 10px;
    }
  `,
})
export class EnrollPage {
  private readonly camera = inject(CameraService);
  private readonly passwords = inject(PasswordService);
  private readonly keepInAddress = keepInAddress();
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly uploads = inject(UploadsService);
  protected readonly files = inject(FilesService);
  /** The address keeps the login ID while the camera is open, because the phone may unload the page. */
  readonly username = input<string>();
  protected readonly userName = linkedSignal(() => this.username() ?? '');
  protected readonly enrolment = signal<Enrolment | undefined>(undefined);

  protected readonly takeFace = action(
    async () => {
      const username = this.userName();
      const user = await this.passwords.checkUserExistence(username);
      await this.keepInAddress({ username });
      const photo = await this.camera.takePhoto('square');
      this.enrolment.set({ username, photo, mustChoosePassword: !!user.is_reset_password_required });
    },
    { failed: () => this.enrolment.set(undefined) },
  );

  protected readonly confirm = action(
    async () => {
      const { username, photo, mustChoosePassword } = this.enrolment()!;
      const parts = { myFile: await this.uploads.open(photo), username };
      await this.uploads.send('users/enrol', parts).catch(errorFirst);
      void this.toasts.success();
      if (mustChoosePassword) await this.passwords.chooseNewPassword(username, { replaceUrl: true });
      else await this.goHome();
    },
    {
      // If the server has refused the photo, it would refuse it again. After other failures, the user starts again with the
      // login ID.
      failed: (thrown) =>
        thrown instanceof Failure && thrown.isRefusal ? this.goHome() : this.enrolment.set(undefined),
    },
  );

  private goHome(): Promise<boolean> {
    return this.router.navigateByUrl('/landing', { replaceUrl: true });
  }
}
