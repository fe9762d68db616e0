/*
 * Must be called where injection is possible; the result follows the login role, and a role
 * unknown to the module gets its first landing.
 */
import { type Signal, computed, inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import type { SignInModule } from './sign-in-modules';

/** The first screen of the signed-in user's role. */
export function ownLanding({ roles }: Pick<SignInModule, 'roles'>): Signal<string> {
  const { loginRole } = inject(AuthService);
  return computed(() => (roles.find(({ code }) => code === loginRole()) ?? roles[0]).landing);
}
