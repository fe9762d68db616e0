import type { Routes } from '@angular/router';
import { TabsPage } from './tabs/tabs.page';

/** Every screen of the confined-space module, a folder each. */
export const confinedSpaceRoutes: Routes = [
  {
    path: '',
    component: TabsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: '/tabs/es-landing' },
    ],
  },
];
