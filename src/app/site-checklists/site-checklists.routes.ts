import type { Route, Routes } from '@angular/router';
import { TabsSsPage } from './tabs.page';
import { WithSiteChecklistPage } from './with-site-checklist.page';

const list = (role: string, opens: string) => ({
  path: `${role}-ss-landing`,
  loadComponent: () => import('./checklists.page').then((m) => m.ChecklistsPage),
  data: { opens },
});

const page = (path: string, loadComponent: Route['loadComponent']) => ({ path, loadComponent });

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
          page('requester-ss-info', () =>
            import('./requester-ss-info/requester-ss-info.page').then((m) => m.RequesterSsInfoPage),
          ),
          page('requester-ss-member', () =>
            import('./requester-ss-member/requester-ss-member.page').then((m) => m.RequesterSsMemberPage),
          ),
          page('requester-ss-add-member', () =>
            import('./requester-ss-add-member/requester-ss-add-member.page').then(
              (m) => m.RequesterSsAddMemberPage,
            ),
          ),
          page('requester-ss-checklist', () =>
            import('./requester-ss-checklist/requester-ss-checklist.page').then(
              (m) => m.RequesterSsChecklistPage,
            ),
          ),
          page('requester-ss-details', () =>
            import('./requester-ss-details/requester-ss-details.page').then((m) => m.RequesterSsDetailsPage),
          ),
          page('supervisor-ss-approved', () =>
            import('./supervisor-ss-approved/supervisor-ss-approved.page').then(
              (m) => m.SupervisorSsApprovedPage,
            ),
          ),
        ],
      },
    ],
  },
];
