/*
 * Takes a new password twice, reports the first rule it breaks and whether both entries are equal,
 * and sends it for the user named in the input. That name arrives as a query parameter from the
 * password service, which opens this screen.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { Router, RouterLink } from '@angular/router';
import { action } from '../core/ui/action';
import { PasswordEyeComponent } from '../core/ui/password-eye.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { ToastsService } from '../core/ui/toasts.service';
import { brokenRule } from './password-rules';
import { PasswordService } from './password.service';

/** The user chooses a new password here, after a face check or an enrolment on another screen. */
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

  private readonly values = signal({ password: '', confirmPassword: '' });
  protected readonly form = form(this.values);
  protected readonly broken = computed(() => brokenRule(this.values().password));
  /**
   * Two empty fields also match, so this alone doesn't show that a password was entered. The rules
   * cover that: an empty one breaks "missingNumber".
   */
  protected readonly passMatch = computed(() => this.values().password === this.values().confirmPassword);

  protected readonly onFormSubmit = action(async () => {
    // A failed request throws here, so neither the success message nor the home screen follows.
    await this.passwords.resetPassword(this.username()!, this.values().confirmPassword);
    void this.toasts.success('Your password has been successfully reset');
    await this.router.navigateByUrl('/landing');
  });
}
