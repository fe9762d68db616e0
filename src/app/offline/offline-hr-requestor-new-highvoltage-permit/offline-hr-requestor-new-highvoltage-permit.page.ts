/*
 * Lets the user enter a safety distance and hands it to the shared offline step for checking and
 * storing. One draft, `distance`, feeds all three parts: the form edits it, `missing` checks it,
 * and `sections` turns it into the permit's section.
 */
import { Component, computed } from '@angular/core';
import { distanceKept, distanceToKeep } from '../../high-risk-work/offline';
import type { SafetyDistance } from '../../high-risk-work/high-risk-work';
import { nextToDo, withoutKept } from '../../high-risk-work/safe-distance';
import { SafeDistanceComponent } from '../../high-risk-work/safe-distance.component';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';

/** The first step for work near high voltage: the distance that the work keeps. */
@Component({
  selector: 'app-offline-hr-requestor-new-highvoltage-permit',
  imports: [OfflineStepComponent, SafeDistanceComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="distance">
      <p class="note">Jarak Kelegaan Selamat dari Infra Elektrik</p>
      <app-safe-distance [(entered)]="distance" />
    </app-offline-step>
  `,
})
export class OfflineHrRequestorNewHighvoltagePermitPage {
  /**
   * Reads the distance back from the stored section, the reverse of `sections` below.
   */
  protected readonly distance = stepDraft<SafetyDistance>(
    ({ permit_forms }) => distanceKept(permit_forms.permit_form_safety_distance),
    withoutKept,
  );
  protected readonly missing = computed(() => nextToDo(this.distance()));
  /**
   * A function and not a value, so that the distance is read when the step asks for it, with
   * everything entered by then.
   */
  protected readonly sections = (): OfflineSections => ({
    permit_form_safety_distance: distanceToKeep(this.distance()),
  });
}
