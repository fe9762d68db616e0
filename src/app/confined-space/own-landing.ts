import { type Signal, computed, inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';

export const SUPERVISORS_LANDING = '/tabs/es-landing';

/** The first screen of the role that somebody signed in under. */
export function ownLanding(): Signal<string> {
  const { loginRole } = inject(AuthService);
  const { roles } = SIGN_IN_MODULES.confinedSpace;
  return computed(() => roles.find(({ code }) => code === loginRole())?.landing ?? SUPERVISORS_LANDING);
}
