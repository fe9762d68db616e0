import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { UserError, errorFirst } from '../core/api/failure';

interface UserExistence {
  is_existed?: boolean;
  /** The user still has to choose a password. */
  is_reset_password_required?: boolean;
}

/** Checks login IDs and sets new passwords. This needs no sign-in. */
@Injectable({ providedIn: 'root' })
export class PasswordService {
  private readonly api = inject(ApiHttpService);
  private readonly router = inject(Router);

  /** Throws if there is no user with this login ID. */
  async checkUserExistence(username: string): Promise<UserExistence> {
    const call = `users/check-user-existence?${query({ username })}`;
    const user = await this.api.get<UserExistence>(call).catch(errorFirst);
    if (user.is_existed === false) throw new UserError('Username does not exist');
    return user;
  }

  async resetPassword(username: string, new_password: string): Promise<void> {
    await this.api.post({ username, new_password }, 'users/reset-ft-password').catch(errorFirst);
  }

  /** Opens the screen for a new password. Call this only after the user's face was checked or enrolled. */
  async chooseNewPassword(username: string, { replaceUrl = false } = {}): Promise<void> {
    await this.router.navigate(['/confirm-password'], { queryParams: { username }, replaceUrl });
  }
}
