import type { Routes } from '@angular/router';
import { TabsSsPage } from './tabs.page';
import { WithSiteChecklistPage } from './with-site-checklist.page';

const list = (role: string, opens: string) => ({
  path: `${role}-ss-landing`,
  loadComponent: () => import('./checklists.page').then((m) => m.ChecklistsPage),
  data: { opens },
});

export const siteChecklistRoutes: Routes = [
  {
    path: '',
    component: TabsSsPage,
    children: [
      list('requester', 'requester-ss-details'),
      list('supervisor', 'supervisor-ss-approved'),
      {
        path: '',
        component: WithSiteChecklistPage,
        children: [
          {
            path: 'requester-ss-info',
            loadComponent: () =>
              import('./requester-ss-info/requester-ss-info.page').then((m) => m.RequesterSsInfoPage),
          },
          {
            path: 'requester-ss-member',
            loadComponent: () =>
              import('./requester-ss-member/requester-ss-member.page').then((m) => m.RequesterSsMemberPage),
          },
          {
            path: 'requester-ss-add-member',
            loadComponent: () =>
              import('./requester-ss-add-member/requester-ss-add-member.page').then(
                (m) => m.RequesterSsAddMemberPage,
              ),
          },
          {
            path: 'requester-ss-checklist',
            loadComponent: () =>
              import('./requester-ss-checklist/requester-ss-checklist.page').then(
                (m) => m.RequesterSsChecklistPage,
              ),
          },
          {
            path: 'requester-ss-details',
            loadComponent: () =>
              import('./requester-ss-details/requester-ss-details.page').then(
                (m) => m.RequesterSsDetailsPage,
              ),
          },
          {
            path: 'supervisor-ss-approved',
            loadComponent: () =>
              import('./supervisor-ss-approved/supervisor-ss-approved.page').then(
                (m) => m.SupervisorSsApprovedPage,
              ),
          },
        ],
      },
    ],
  },
];
