import type { Routes } from '@angular/router';
import { WithPermitPage } from '../permits/with-permit.page';
import { HrhvmenuTabsPage } from './hrhvmenu/hrhvmenu-tabs.page';
import { HrpermitPage } from './hrpermit/hrpermit.page';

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

/** The steps of a new permit. */
export const wizardRoutes: Routes = [
  {
    path: '',
    component: HrpermitPage,
    children: [
      {
        path: '',
        component: WithPermitPage,
        children: [
          { path: 'work', loadComponent: () => import('./hrpermit/work.page').then((m) => m.WorkPage) },
          {
            path: 'equipment',
            loadComponent: () => import('./hrpermit/equipment.page').then((m) => m.EquipmentPage),
          },
          {
            path: 'measures',
            loadComponent: () => import('./hrpermit/measures.page').then((m) => m.MeasuresPage),
          },
        ],
      },
    ],
  },
];
