import type { Routes } from '@angular/router';

/** A module that isn't built yet shows a plain page that says so. */
const notBuilt = () => import('./core/ui/not-built.page').then((m) => m.NotBuiltPage);

/** The top-level paths. All but the first screen's are fetched in the background. */
export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'landing' },
  { path: 'landing', loadComponent: notBuilt },
  { path: 'version', loadComponent: notBuilt },
  { path: 'enroll', loadComponent: notBuilt },
  { path: 'confirm-password', loadComponent: notBuilt },
  { path: 'landing-cs', loadComponent: notBuilt },
  { path: 'tabs', children: [{ path: '**', loadComponent: notBuilt }] },
  { path: 'landing-hr', loadComponent: notBuilt },
  { path: 'requester', loadComponent: notBuilt },
  { path: 'supervisor', loadComponent: notBuilt },
  { path: 'permitissuer', loadComponent: notBuilt },
  { path: 'hrpermit', loadComponent: notBuilt },
  { path: 'hrhvmenu', loadComponent: notBuilt },
  { path: 'modalpopup', loadComponent: notBuilt },
  { path: 'editpermit', loadComponent: notBuilt },
  { path: 'modifypermit', loadComponent: notBuilt },
  { path: 'landing-ss', loadComponent: notBuilt },
  { path: 'tabs-ss', children: [{ path: '**', loadComponent: notBuilt }] },
  { path: 'landing-cm', loadComponent: notBuilt },
  { path: 'tabs-cm', children: [{ path: '**', loadComponent: notBuilt }] },
  { path: 'landing-offline', loadComponent: notBuilt },
  { path: 'tabs-offline', children: [{ path: '**', loadComponent: notBuilt }] },
];
