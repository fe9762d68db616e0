import type { Routes } from '@angular/router';
import type { Duty } from './duties';
import { WithPermitPage } from '../permits/with-permit.page';

/** A role that fills in its own part of permits. */
export interface FieldRole {
  /** The names of the role's screens start with this. */
  code: 'agt' | 'sp' | 'ae';
  /** The form that opens for each task. */
  forms: { 'to complete form': string } & Partial<Record<Duty, string>>;
}

/** The routes of a field role: its list of permits, a permit to read, and its forms. */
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
