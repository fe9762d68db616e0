import { inject } from '@angular/core';
import { provideSignalFormsConfig } from '@angular/forms/signals';
import { NG_STATUS_CLASSES } from '@angular/forms/signals/compat';
import type { Routes } from '@angular/router';
import { UnsentService } from './core/session/unsent.service';
import './core/ui/ionic';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

const signIn = () => import('./sign-in/sign-in.page').then((m) => m.SignInPage);

/** Screens with forms open once it is known what was entered there before. */
const canActivate = [() => inject(UnsentService).ready];

/** The top-level paths beside the first screen's. All are fetched in the background. */
const paths: Routes = [
  { path: 'version', loadComponent: () => import('./home/version.page').then((m) => m.VersionPage) },
  { path: 'enroll', loadComponent: () => import('./home/enroll.page').then((m) => m.EnrollPage) },
  {
    path: 'confirm-password',
    loadComponent: () => import('./sign-in/confirm-password.page').then((m) => m.ConfirmPasswordPage),
  },
  { path: 'landing-cs', loadComponent: signIn, data: { module: SIGN_IN_MODULES.confinedSpace } },
  {
    path: 'tabs',
    canActivate,
    loadChildren: () => import('./confined-space/confined-space.routes').then((m) => m.confinedSpaceRoutes),
  },
  { path: 'landing-hr', loadComponent: signIn, data: { module: SIGN_IN_MODULES.highRisk } },
  {
    path: 'requester',
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.requesterRoutes),
  },
  {
    path: 'supervisor',
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.supervisorRoutes),
  },
  {
    path: 'permitissuer',
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.issuerRoutes),
  },
  {
    path: 'hrpermit',
    canActivate,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.wizardRoutes),
  },
  {
    path: 'hrhvmenu',
    canActivate,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.safeDistanceRoutes),
  },
  {
    path: 'modalpopup',
    canActivate,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.recordRoutes),
  },
  {
    path: 'editpermit',
    canActivate,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.editRoutes),
  },
  {
    path: 'modifypermit',
    canActivate,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.modifyRoutes),
  },
  { path: 'landing-ss', loadComponent: signIn, data: { module: SIGN_IN_MODULES.siteChecklists } },
  {
    path: 'tabs-ss',
    canActivate,
    loadChildren: () => import('./site-checklists/site-checklists.routes').then((m) => m.siteChecklistRoutes),
  },
  { path: 'landing-cm', loadComponent: signIn, data: { module: SIGN_IN_MODULES.compliance } },
  {
    path: 'tabs-cm',
    canActivate,
    loadChildren: () => import('./compliance/compliance.routes').then((m) => m.complianceRoutes),
  },
  {
    path: 'landing-offline',
    loadComponent: () =>
      import('./offline/landing-offline/landing-offline.page').then((m) => m.LandingOfflinePage),
  },
  {
    path: 'tabs-offline',
    loadChildren: () => import('./offline/offline.routes').then((m) => m.offlineRoutes),
  },
  { path: '**', redirectTo: '/landing' },
];

/** Fields have the status classes by which the theme knows what is wrong. */
export const routes: Routes = [
  { path: '', providers: provideSignalFormsConfig({ classes: NG_STATUS_CLASSES }), children: paths },
];
