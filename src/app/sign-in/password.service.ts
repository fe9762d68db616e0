import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { UserError, errorFirst } from '../core/api/failure';

interface UserExistence {
  is_existed?: boolean;
  /** The user has yet to choose a password. */
  is_reset_password_required?: boolean;
}

/** Passwords of people who can't sign in: who exists, and a new password. */
@Injectable({ providedIn: 'root' })
export class PasswordService {
  private readonly api = inject(ApiHttpService);
  private readonly router = inject(Router);

  /** Throws when nobody has this login id. */
  async checkUserExistence(username: string): Promise<UserExistence> {
    const call = `users/check-user-existence?${query({ username })}`;
    const user = await this.api.get<UserExistence>(call).catch(errorFirst);
    if (user.is_existed === false) throw new UserError('Username does not exist');
    return user;
  }

  async resetPassword(username: string, new_password: string): Promise<void> {
    await this.api.post({ username, new_password }, 'users/reset-ft-password').catch(errorFirst);
  }

  /** Every way to a new password ends here, after it was proven who asks. */
  async chooseNewPassword(username: string, { replaceUrl = false } = {}): Promise<void> {
    await this.router.navigate(['/confirm-password'], { queryParams: { username }, replaceUrl });
  }
}
