/*
 * Maps the addresses of compliance management to their screens, whose code is loaded on first use.
 * Routes with an empty path add nothing to the address, but wrap their children in a component.
 * The nesting therefore expresses what a screen needs: the landing pages and the stop page sit
 * directly in `TabsCmPage`, while screens of one checklist also sit in `WithChecklistPage`. A
 * screen moved to another level keeps its address but loses or gains a wrapper.
 */
import type { Routes } from '@angular/router';
import { ReadyChecklistPage } from './ready-checklist.page';
import { TabsCmPage } from './tabs-cm.page';
import { WithChecklistPage } from './with-checklist.page';

export const complianceRoutes: Routes = [
  {
    path: '',
    component: TabsCmPage,
    children: [
      {
        path: 'qa-cm-landing',
        loadComponent: () => import('./qa-cm-landing/qa-cm-landing.page').then((m) => m.QaCmLandingPage),
      },
      {
        path: 'ci-cm-landing',
        // The landing page navigates by these path names under `/tabs-cm`, so a renamed path has
        // to be changed there as well.
        loadComponent: () => import('./ci-cm-landing/ci-cm-landing.page').then((m) => m.CiCmLandingPage),
      },
      {
        path: 'rework-cm-landing',
        loadComponent: () =>
          import('./rework-cm-landing/rework-cm-landing.page').then((m) => m.ReworkCmLandingPage),
      },
      {
        // Stopping work doesn't wait until the checklist can be read.
        path: 'qa-cm-stop',
        loadComponent: () => import('./qa-cm-stop/qa-cm-stop.page').then((m) => m.QaCmStopPage),
      },
      {
        path: '',
        component: WithChecklistPage,
        children: [
          {
            path: 'qa-cm-divisions',
            // `QaCmDivisionsPage` reads the current record while it is being constructed, so it
            // belongs inside the wrapper for an open checklist.
            loadComponent: () =>
              import('./qa-cm-divisions/qa-cm-divisions.page').then((m) => m.QaCmDivisionsPage),
          },
          {
            path: 'qa-cm-info',
            loadComponent: () => import('./qa-cm-info/qa-cm-info.page').then((m) => m.QaCmInfoPage),
          },
          {
            path: 'qa-cm-members',
            loadComponent: () => import('./qa-cm-members/qa-cm-members.page').then((m) => m.QaCmMembersPage),
          },
          {
            path: 'qa-cm-details',
            loadComponent: () => import('./qa-cm-details/qa-cm-details.page').then((m) => m.QaCmDetailsPage),
          },
          {
            path: 'ci-cm-assess',
            loadComponent: () => import('./ci-cm-assess/ci-cm-assess.page').then((m) => m.CiCmAssessPage),
          },
          {
            path: 'ci-cm-details',
            loadComponent: () => import('./ci-cm-details/ci-cm-details.page').then((m) => m.CiCmDetailsPage),
          },
          {
            path: '',
            component: ReadyChecklistPage,
            children: [
              {
                path: 'qa-cm-assess',
                // Three wrappers surround this screen, yet its path is still the single segment
                // `qa-cm-assess`. It starts from the checklist's answers or questions, and so
                // needs more than the record.
                loadComponent: () => import('./qa-cm-assess/qa-cm-assess.page').then((m) => m.QaCmAssessPage),
              },
              {
                path: 'rework-cm-assess',
                loadComponent: () =>
                  import('./rework-cm-assess/rework-cm-assess.page').then((m) => m.ReworkCmAssessPage),
              },
            ],
          },
        ],
      },
    ],
  },
];
