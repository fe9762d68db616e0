/*
 * Makes the environment object injectable under a typed token, with no provider to register.
 */
import { InjectionToken } from '@angular/core';
import { environment } from '../../environments/environment';
import type { Settings } from '../../environments/settings';

export const SETTINGS = new InjectionToken<Settings>('settings', {
  providedIn: 'root',
  factory: () => environment,
});
