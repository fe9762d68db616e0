import { inject } from '@angular/core';
import { provideSignalFormsConfig } from '@angular/forms/signals';
import { NG_STATUS_CLASSES } from '@angular/forms/signals/compat';
import { Router, type Routes } from '@angular/router';
import { AuthService } from './core/session/auth.service';
import { FormDraftsService } from './core/session/form-drafts.service';
import './core/ui/ionic';
import { SIGN_IN_MODULES, type SignInModule } from './sign-in/sign-in-modules';

const signIn = () => import('./sign-in/sign-in.page').then((m) => m.SignInPage);

/** Opens a module's screens if the user is signed in to it, and its sign-in otherwise. Waits until the drafts are loaded. */
const requireSignIn = ({ address, permitType }: SignInModule) => ({
  canActivate: [
    async () => {
      const [auth, router] = [inject(AuthService), inject(Router)];
      await inject(FormDraftsService).ready;
      const record = auth.currentUserHR();
      return (record?.has_entered && record.permit_type === permitType) || router.parseUrl(address);
    },
  ],
});
const requireHighRisk = requireSignIn(SIGN_IN_MODULES.highRisk);

/** All top-level paths except the first screen's. They load in the background. */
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
    ...requireSignIn(SIGN_IN_MODULES.confinedSpace),
    loadChildren: () => import('./confined-space/confined-space.routes').then((m) => m.confinedSpaceRoutes),
  },
  { path: 'landing-hr', loadComponent: signIn, data: { module: SIGN_IN_MODULES.highRisk } },
  {
    path: 'requester',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.requesterRoutes),
  },
  {
    path: 'supervisor',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.supervisorRoutes),
  },
  {
    path: 'permitissuer',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.issuerRoutes),
  },
  {
    path: 'hrpermit',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.wizardRoutes),
  },
  {
    path: 'hrhvmenu',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.safeDistanceRoutes),
  },
  {
    path: 'modalpopup',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.recordRoutes),
  },
  {
    path: 'editpermit',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.editRoutes),
  },
  {
    path: 'modifypermit',
    ...requireHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.modifyRoutes),
  },
  { path: 'landing-ss', loadComponent: signIn, data: { module: SIGN_IN_MODULES.siteChecklists } },
  {
    path: 'tabs-ss',
    ...requireSignIn(SIGN_IN_MODULES.siteChecklists),
    loadChildren: () => import('./site-checklists/site-checklists.routes').then((m) => m.siteChecklistRoutes),
  },
  { path: 'landing-cm', loadComponent: signIn, data: { module: SIGN_IN_MODULES.compliance } },
  {
    path: 'tabs-cm',
    ...requireSignIn(SIGN_IN_MODULES.compliance),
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

/** Gives form fields the status classes with which the theme marks invalid ones. */
export const routes: Routes = [
  { path: '', providers: provideSignalFormsConfig({ classes: NG_STATUS_CLASSES }), children: paths },
];
