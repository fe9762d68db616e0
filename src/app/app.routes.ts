import { inject } from '@angular/core';
import { provideSignalFormsConfig } from '@angular/forms/signals';
import { NG_STATUS_CLASSES } from '@angular/forms/signals/compat';
import { Router, type Routes } from '@angular/router';
import { AuthService } from './core/session/auth.service';
import { FormDraftsService } from './core/session/form-drafts.service';
import './core/ui/ionic';
import { SIGN_IN_MODULES, type SignInModule } from './sign-in/sign-in-modules';

const signIn = () => import('./sign-in/sign-in.page').then((m) => m.SignInPage);

/** A module's screens open for who has signed in to it, once it is known what was entered there before. */
const within = ({ address, permitType }: SignInModule) => ({
  canActivate: [
    async () => {
      const [auth, router] = [inject(AuthService), inject(Router)];
      await inject(FormDraftsService).ready;
      const record = auth.currentUserHR();
      return (record?.has_entered && record.permit_type === permitType) || router.parseUrl(address);
    },
  ],
});
const withinHighRisk = within(SIGN_IN_MODULES.highRisk);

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
    ...within(SIGN_IN_MODULES.confinedSpace),
    loadChildren: () => import('./confined-space/confined-space.routes').then((m) => m.confinedSpaceRoutes),
  },
  { path: 'landing-hr', loadComponent: signIn, data: { module: SIGN_IN_MODULES.highRisk } },
  {
    path: 'requester',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.requesterRoutes),
  },
  {
    path: 'supervisor',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.supervisorRoutes),
  },
  {
    path: 'permitissuer',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.issuerRoutes),
  },
  {
    path: 'hrpermit',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.wizardRoutes),
  },
  {
    path: 'hrhvmenu',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.safeDistanceRoutes),
  },
  {
    path: 'modalpopup',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.recordRoutes),
  },
  {
    path: 'editpermit',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.editRoutes),
  },
  {
    path: 'modifypermit',
    ...withinHighRisk,
    loadChildren: () => import('./high-risk/high-risk.routes').then((m) => m.modifyRoutes),
  },
  { path: 'landing-ss', loadComponent: signIn, data: { module: SIGN_IN_MODULES.siteChecklists } },
  {
    path: 'tabs-ss',
    ...within(SIGN_IN_MODULES.siteChecklists),
    loadChildren: () => import('./site-checklists/site-checklists.routes').then((m) => m.siteChecklistRoutes),
  },
  { path: 'landing-cm', loadComponent: signIn, data: { module: SIGN_IN_MODULES.compliance } },
  {
    path: 'tabs-cm',
    ...within(SIGN_IN_MODULES.compliance),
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
