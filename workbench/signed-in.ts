import { inject } from '@angular/core';
import { AuthService } from '../src/app/core/session/auth.service';
import type { LoginData } from '../src/app/core/session/sign-in-record';

/** A guard for pieces that ask the permit server: somebody is signed in before they open. */
export const signedInAs =
  (username: string, login_role: string, permit_type: LoginData['permit_type']) => () =>
    inject(AuthService)
      .login({
        username,
        password: 'Zuvo123',
        login_role,
        permit_type,
        mobile_brand: '',
        os_version: '',
        meta: '',
      })
      .then(() => true);
