import { Component, inject, input } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { Router, RouterLink } from '@angular/router';
import { action } from '../core/ui/action';
import { PasswordEyeComponent } from '../core/ui/password-eye.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { ToastsService } from '../core/ui/toasts.service';
import { passwordValidator } from './password-rules';
import { PasswordService } from './password.service';

/** Where a new password is chosen, after another screen has proven who the user is. */
@Component({
  selector: 'app-confirm-password',
  imports: [PasswordEyeComponent, ReactiveFormsModule, RouterLink, ScreenComponent],
  templateUrl: './confirm-password.page.html',
})
export class ConfirmPasswordPage {
  private readonly passwords = inject(PasswordService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly username = input<string>();

  protected readonly passwordForm = inject(NonNullableFormBuilder).group({
    password: ['', passwordValidator],
    confirmPassword: '',
  });

  protected brokenRule(): string | undefined {
    const { dirty, touched, errors } = this.passwordForm.controls.password;
    return dirty || touched ? Object.values(errors ?? {})[0] : undefined;
  }

  protected passMatch(): boolean {
    const { password, confirmPassword } = this.passwordForm.getRawValue();
    return password === confirmPassword;
  }

  protected readonly onFormSubmit = action(async () => {
    await this.passwords.resetPassword(this.username()!, this.passwordForm.getRawValue().confirmPassword);
    void this.toasts.success('Your password has been successfully reset');
    await this.router.navigateByUrl('/landing');
  });
}
