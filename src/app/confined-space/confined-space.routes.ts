/*
 * Maps the addresses of the module to its screens, with `TabsPage` as the frame around them and a
 * redirect from the empty address to the landing screen. Screens are listed directly, grouped
 * under `WithPermitPage`, or passed through `fieldRole` with a role code and a map from task to
 * path. The routes that `fieldRole` returns are spread into the same list, so the router tries
 * them in order with the rest. Both frames are imported directly, while a screen's code is fetched
 * when it is first opened.
 */
import type { Routes } from '@angular/router';
import { fieldRole } from './field-role';
import { TabsPage } from './tabs/tabs.page';
import { WithPermitPage } from '../permits/with-permit.page';

/** All screens of the confined-space module, by role. Each screen has its own folder. */
export const confinedSpaceRoutes: Routes = [
  {
    path: '',
    component: TabsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: '/tabs/es-landing' },

      {
        path: 'es-landing',
        loadComponent: () => import('./es-landing/es-landing.page').then((m) => m.EsLandingPage),
      },
      { path: 'es-main', loadComponent: () => import('./es-main/es-main.page').then((m) => m.EsMainPage) },
      {
        path: '',
        component: WithPermitPage,
        children: [
          {
            path: 'es-workitem',
            // The parent's path is empty, so it adds nothing to the address: this screen is a
            // sibling of `es-main` by address, but is shown inside `WithPermitPage`. Moving a
            // screen out of the group keeps its address and removes that frame.
            loadComponent: () => import('./es-workitem/es-workitem.page').then((m) => m.EsWorkitemPage),
          },
          {
            path: 'team-member',
            loadComponent: () => import('./team-member/team-member.page').then((m) => m.TeamMemberPage),
          },
          {
            path: 'es-worktype-add-member',
            loadComponent: () =>
              import('./es-worktype-add-member/es-worktype-add-member.page').then(
                (m) => m.EsWorktypeAddMemberPage,
              ),
          },
          {
            path: 'select-pi',
            loadComponent: () => import('./select-pi/select-pi.page').then((m) => m.SelectPiPage),
          },
          {
            path: 'es-worktype',
            loadComponent: () => import('./es-worktype/es-worktype.page').then((m) => m.EsWorktypePage),
          },
          {
            path: 'es-worktype-member',
            loadComponent: () =>
              import('./es-worktype-member/es-worktype-member.page').then((m) => m.EsWorktypeMemberPage),
          },
        ],
      },
      {
        path: 'es-accept-approval',
        // The empty path of the group above fits any address, but if none of its children matches,
        // the router goes on to the next sibling. That is how `es-accept-approval` gets here.
        loadComponent: () =>
          import('./es-accept-approval/es-accept-approval.page').then((m) => m.EsAcceptApprovalPage),
      },
      {
        path: 'es-record',
        loadComponent: () => import('./es-record/es-record.page').then((m) => m.EsRecordPage),
      },

      ...fieldRole({ code: 'agt', forms: { 'to complete form': 'agt-gas-record' } }, [
        {
          path: 'agt-gas-record',
          loadComponent: () => import('./agt-gas-record/agt-gas-record.page').then((m) => m.AgtGasRecordPage),
        },
        {
          path: 'agt-gas-intake',
          loadComponent: () => import('./agt-gas-intake/agt-gas-intake.page').then((m) => m.AgtGasIntakePage),
        },
      ]),
      ...fieldRole({ code: 'sp', forms: { 'to complete form': 'sp-record' } }, [
        {
          path: 'sp-record',
          loadComponent: () => import('./sp-record/sp-record.page').then((m) => m.SpRecordPage),
        },
      ]),
      ...fieldRole(
        {
          code: 'ae',
          forms: { 'to complete form': 'ae-health', 'declare entry and start work': 'ae-declare-entry' },
        },
        [
          {
            path: 'ae-health',
            loadComponent: () => import('./ae-health/ae-health.page').then((m) => m.AeHealthPage),
          },
          {
            path: 'ae-declare-entry',
            // `forms` above leads from the task 'declare entry and start work' to this path, so a
            // new path has to be entered in both places.
            loadComponent: () =>
              import('./ae-declare-entry/ae-declare-entry.page').then((m) => m.AeDeclareEntryPage),
          },
        ],
      ),

      { path: 'pi-main', loadComponent: () => import('./pi-main/pi-main.page').then((m) => m.PiMainPage) },
      {
        path: 'pi-approved',
        loadComponent: () => import('./pi-approved/pi-approved.page').then((m) => m.PiApprovedPage),
      },
      {
        path: 'pi-endorse',
        loadComponent: () => import('./pi-endorse/pi-endorse.page').then((m) => m.PiEndorsePage),
      },
      {
        path: 'pi-record',
        loadComponent: () => import('./pi-record/pi-record.page').then((m) => m.PiRecordPage),
      },
    ],
  },
];
