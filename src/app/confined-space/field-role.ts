import type { Routes } from '@angular/router';
import type { Duty } from './duties';
import { WithPermitPage } from '../permits/with-permit.page';

/** Somebody who fills in his own part of permits. */
export interface FieldRole {
  /** With this his screens' names begin. */
  code: 'agt' | 'sp' | 'ae';
  /** The form that each of his duties opens. */
  forms: { 'to complete form': string } & Partial<Record<Duty, string>>;
}

/** A field role's screens: the list of his permits, one of them to read, and his forms. */
export function fieldRole(role: FieldRole, forms: Routes): Routes {
  return [
    {
      path: `${role.code}-landing`,
      data: { role },
      loadComponent: () => import('./field-landing/field-landing.page').then((m) => m.FieldLandingPage),
    },
    {
      path: `${role.code}-main`,
      data: { role },
      loadComponent: () => import('./field-main/field-main.page').then((m) => m.FieldMainPage),
    },
    { path: '', component: WithPermitPage, children: forms },
  ];
}
