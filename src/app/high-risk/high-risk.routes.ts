import type { Routes } from '@angular/router';
import { WithPermitPage } from '../permits/with-permit.page';
import { HrhvmenuTabsPage } from './hrhvmenu/hrhvmenu-tabs.page';

/** The safe-distance step, which opens once its draft is there. */
export const safeDistanceRoutes: Routes = [
  {
    path: '',
    component: HrhvmenuTabsPage,
    children: [
      {
        path: '',
        component: WithPermitPage,
        children: [
          {
            path: '',
            loadComponent: () => import('./hrhvmenu/hrhvmenu.page').then((m) => m.HrhvmenuPage),
          },
        ],
      },
    ],
  },
];
