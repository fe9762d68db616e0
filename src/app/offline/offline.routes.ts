import { inject } from '@angular/core';
import { type CanActivateFn, type Route, Router, type Routes } from '@angular/router';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { TabsOfflinePage } from './tabs-offline.page';
import { WIZARDS, kindIn } from './wizard';

/** Loads what the phone has stored before any screen opens. */
const isLoaded: CanActivateFn = async () => {
  const formDrafts = inject(FormDraftsService);
  const offline = inject(OfflinePermitService);
  return (await Promise.all([formDrafts.ready, offline.ready])).every(Boolean);
};

/** A step needs a permit of its kind. Without one, the list opens. */
const hasPermit: CanActivateFn = ({ routeConfig }) => {
  const kind = kindIn(routeConfig!.path!);
  const permit = inject(OfflinePermitService).active(kind);
  return permit
    ? inject(FormDraftsService).isReadable(permit._id)
    : inject(Router).parseUrl(`/tabs-offline/${WIZARDS[kind].list.path}`);
};

const list = (path: string): Route => ({
  path,
  loadComponent: () => import('./offline-main/offline-main.page').then((m) => m.OfflineMainPage),
});
const step = (path: string, loadComponent: Route['loadComponent']): Route => ({
  path,
  canActivate: [hasPermit],
  loadComponent,
});
const details = () => import('./offline-details/offline-details.page').then((m) => m.OfflineDetailsPage);
const issuer = () => import('./offline-issuer/offline-issuer.page').then((m) => m.OfflineIssuerPage);
const review = () => import('./offline-review/offline-review.page').then((m) => m.OfflineReviewPage);

export const offlineRoutes: Routes = [
  {
    path: '',
    component: TabsOfflinePage,
    canActivate: [isLoaded],
    children: [
      list('offline-cs-main'),
      step('offline-cs-es-new-permit', details),
      step('offline-cs-es-add-pi', issuer),
      step('offline-cs-es-add-member', () =>
        import('./offline-cs-es-add-member/offline-cs-es-add-member.page').then(
          (m) => m.OfflineCsEsAddMemberPage,
        ),
      ),
      step('offline-cs-es-add-work', () =>
        import('./offline-cs-es-add-work/offline-cs-es-add-work.page').then((m) => m.OfflineCsEsAddWorkPage),
      ),
      step('offline-cs-agt-pgd-calibration', () =>
        import('./offline-cs-agt-pgd-calibration/offline-cs-agt-pgd-calibration.page').then(
          (m) => m.OfflineCsAgtPgdCalibrationPage,
        ),
      ),
      step('offline-cs-agt-gas-intake', () =>
        import('./offline-cs-agt-gas-intake/offline-cs-agt-gas-intake.page').then(
          (m) => m.OfflineCsAgtGasIntakePage,
        ),
      ),
      step('offline-cs-sp-capture-record', () =>
        import('./offline-cs-sp-capture-record/offline-cs-sp-capture-record.page').then(
          (m) => m.OfflineCsSpCaptureRecordPage,
        ),
      ),
      step('offline-cs-ae-health', () =>
        import('./offline-cs-ae-health/offline-cs-ae-health.page').then((m) => m.OfflineCsAeHealthPage),
      ),
      {
        path: 'offline-cs-ae-declaration',
        loadComponent: () =>
          import('./offline-cs-ae-declaration/offline-cs-ae-declaration.page').then(
            (m) => m.OfflineCsAeDeclarationPage,
          ),
      },
      step('offline-cs-pi-approve', review),

      list('offline-hr-main'),
      step('offline-hr-requestor-new-highvoltage-permit', () =>
        import('./offline-hr-requestor-new-highvoltage-permit/offline-hr-requestor-new-highvoltage-permit.page').then(
          (m) => m.OfflineHrRequestorNewHighvoltagePermitPage,
        ),
      ),
      step('offline-hr-requestor-new-permit', details),
      step('offline-hr-requestor-add-pi', issuer),
      step('offline-hr-requestor-add-member', () =>
        import('./offline-hr-requestor-add-member/offline-hr-requestor-add-member.page').then(
          (m) => m.OfflineHrRequestorAddMemberPage,
        ),
      ),
      step('offline-hr-requestor-add-work', () =>
        import('./offline-hr-requestor-add-work/offline-hr-requestor-add-work.page').then(
          (m) => m.OfflineHrRequestorAddWorkPage,
        ),
      ),
      step('offline-hr-requestor-add-ppe', () =>
        import('./offline-hr-requestor-add-ppe/offline-hr-requestor-add-ppe.page').then(
          (m) => m.OfflineHrRequestorAddPpePage,
        ),
      ),
      step('offline-hr-requestor-add-ppe-safety-measure', () =>
        import('./offline-hr-requestor-add-ppe-safety-measure/offline-hr-requestor-add-ppe-safety-measure.page').then(
          (m) => m.OfflineHrRequestorAddPpeSafetyMeasurePage,
        ),
      ),
      step('offline-hr-supervisor-review', review),
      step('offline-hr-pi-verify', review),
    ],
  },
];
