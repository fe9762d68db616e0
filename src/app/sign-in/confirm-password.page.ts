import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { Router, RouterLink } from '@angular/router';
import { action } from '../core/ui/action';
import { PasswordEyeComponent } from '../core/ui/password-eye.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { ToastsService } from '../core/ui/toasts.service';
import { brokenRule } from './password-rules';
import { PasswordService } from './password.service';

/** Where a new password is chosen, after another screen has proven who the user is. */
@Component({
  selector: 'app-confirm-password',
  imports: [FormField, PasswordEyeComponent, RouterLink, ScreenComponent],
  templateUrl: './confirm-password.page.html',
})
export class ConfirmPasswordPage {
  private readonly passwords = inject(PasswordService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly username = input<string>();

  private readonly entered = signal({ password: '', confirmPassword: '' });
  protected readonly form = form(this.entered);
  protected readonly broken = computed(() => brokenRule(this.entered().password));
  protected readonly passMatch = computed(() => this.entered().password === this.entered().confirmPassword);

  protected readonly onFormSubmit = action(async () => {
    await this.passwords.resetPassword(this.username()!, this.entered().confirmPassword);
    void this.toasts.success('Your password has been successfully reset');
    await this.router.navigateByUrl('/landing');
  });
}
