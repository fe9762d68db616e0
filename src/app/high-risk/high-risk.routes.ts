/*
 * Builds the route trees for high-risk permits: the home and console pages, single records, and
 * the wizards for new, edited and modified permits. `inFrame` puts pages into the shared tabs
 * frame, and `steps` adds a second layer inside it that holds the pages back until the permit is
 * there. Settings such as the task's title, the question on going home or the discard button
 * travel as route data on the frame. The pages are loaded on demand, while the two layers are
 * imported at once.
 */
import type { Routes } from '@angular/router';
import type { DiscardButton } from '../core/ui/tab-shell.component';
import { WithPermitPage } from '../permits/with-permit.page';
import type { HighRiskRole } from './consoles';
import { HighRiskTabsPage } from './tabs.page';

/**
 * The empty path adds no segment, so the children's paths follow directly on the address where
 * these routes are mounted.
 */
const inFrame = (children: Routes, data = {}): Routes => [
  { path: '', component: HighRiskTabsPage, data, children },
];

const confirmation = (message: string) => ({ header: 'Confirm!', message, confirm: 'Ok' });
const discardButton = (label: string, message: string): DiscardButton => ({
  label,
  question: confirmation(message),
});

/** The steps of a wizard. They open once the permit has loaded. */
const steps = (children: Routes, data?: object): Routes =>
  inFrame([{ path: '', component: WithPermitPage, children }], data);

export const requesterRoutes = inFrame([
  { path: '', loadComponent: () => import('./requester/requester.page').then((m) => m.RequesterPage) },
]);

/** A permit that a user opens from a list. */
export const recordRoutes = inFrame(
  [{ path: '', loadComponent: () => import('./modalpopup/permit.page').then((m) => m.PermitPage) }],
  { homeQuestion: false },
);

/**
 * Both consoles are the same component, and the role in the route data is the only difference. It
 * sits on the page's own route, not on the frame's.
 */
const consoleOf = (role: HighRiskRole) =>
  inFrame([
    {
      path: '',
      loadComponent: () => import('./console.component').then((m) => m.ConsoleComponent),
      data: { role },
    },
  ]);
export const supervisorRoutes = consoleOf('SUPERVISOR');
export const issuerRoutes = consoleOf('PI');

export const safeDistanceRoutes = steps(
  [{ path: '', loadComponent: () => import('./hrhvmenu/hrhvmenu.page').then((m) => m.HrhvmenuPage) }],
  { isForDrafts: true, exitsAtOnce: true, homeQuestion: confirmation('Go back to Requestor Home Page?') },
);

/** The pages about the work, for new and for edited permits. */
const work: Routes = [
  { path: 'work', loadComponent: () => import('./hrpermit/work.page').then((m) => m.WorkPage) },
  {
    path: 'equipment',
    loadComponent: () => import('./hrpermit/equipment.page').then((m) => m.EquipmentPage),
  },
  {
    path: 'measures',
    loadComponent: () => import('./hrpermit/measures.page').then((m) => m.MeasuresPage),
  },
];

/**
 * The redirect needs `pathMatch: 'full'`: an empty path is a prefix of each address and would
 * otherwise match `team` or `issuer`, too.
 */
export const wizardRoutes = steps(
  [
    { path: '', pathMatch: 'full', redirectTo: 'project' },
    { path: 'project', loadComponent: () => import('./hrpermit/project.page').then((m) => m.ProjectPage) },
    { path: 'team', loadComponent: () => import('./hrpermit/team.page').then((m) => m.TeamPage) },
    { path: 'issuer', loadComponent: () => import('./hrpermit/issuer.page').then((m) => m.IssuerPage) },
    ...work,
  ],
  { isForDrafts: true, task: 'New Permit Application' },
);

/** Once a permit is submitted, only the work can be edited. */
export const editRoutes = steps([{ path: '', pathMatch: 'full', redirectTo: 'work' }, ...work], {
  task: 'Edit Permit Application',
  discardButton: discardButton('Cancel Editing', 'Are you sure to cancel editing this permit?'),
});

/**
 * A change begins with the team and has no project or issuer step. Team, work and measures have
 * pages of their own here, but the equipment page is the one that new and edited permits use, so
 * altering it affects all three wizards.
 */
export const modifyRoutes = steps(
  [
    { path: '', pathMatch: 'full', redirectTo: 'team' },
    { path: 'team', loadComponent: () => import('./modifypermit/team.page').then((m) => m.ChangeTeamPage) },
    { path: 'work', loadComponent: () => import('./modifypermit/work.page').then((m) => m.ChangeWorkPage) },
    {
      path: 'equipment',
      loadComponent: () => import('./hrpermit/equipment.page').then((m) => m.EquipmentPage),
    },
    {
      path: 'measures',
      loadComponent: () => import('./modifypermit/measures.page').then((m) => m.ChangeMeasuresPage),
    },
  ],
  {
    task: 'Modify Permit Application',
    discardButton: discardButton('Cancel Modify', 'Are you sure to cancel to modify this permit?'),
  },
);
