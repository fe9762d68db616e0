/*
 * Shows the equipment checklist inside the shared offline step and writes the user's agreement
 * into the work form which that step holds. The template reaches the form through `#step`: the
 * stored time goes down to the checklist, and a change there updates the same `work`.
 */
import { Component } from '@angular/core';
import { SsklComponent } from '../../confined-work/sskl.component';
import { SSKA_PICTURE } from '../../high-risk-work/equipment-items';
import { tick } from '../../high-risk-work/rules';
import type { WorkForm } from '../../high-risk-work/work-form';
import { OfflineWorkComponent } from '../offline-work.component';

/** The safety measures on site, and the Requestor's confirmation of the equipment. All of it is optional. */
@Component({
  selector: 'app-offline-hr-requestor-add-ppe-safety-measure',
  imports: [OfflineWorkComponent, SsklComponent],
  template: `
    <app-offline-work #step page="measures">
      <section class="card">
        <app-sskl
          name="SSKA Checklist (Senarai Semakan Peralatan Untuk Kerja Awam - SSKA)"
          [picture]="SSKA_PICTURE"
          [agreedAt]="step.work().equipmentChecklist?.at"
          (agreedAtChange)="step.work.update(agreed)"
        />
      </section>
    </app-offline-work>
  `,
})
export class OfflineHrRequestorAddPpeSafetyMeasurePage {
  protected readonly SSKA_PICTURE = SSKA_PICTURE;
  /**
   * An updater that `step.work.update` calls with the current form. What the checklist emits is
   * not passed on: any change ticks with `true`.
   */
  protected readonly agreed = (work: WorkForm) => tick(work, 'equipmentChecklist', true);
}
