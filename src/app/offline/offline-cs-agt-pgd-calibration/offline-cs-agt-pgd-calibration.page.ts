/*
 * Holds the gas detector's details in a step draft that starts from the gas test found in the
 * permit. The detector component writes its changes straight into that draft through two-way
 * binding. Both the missing entry and the section to be stored are derived from it.
 */
import { Component, computed } from '@angular/core';
import { GasDetectorComponent, missingOfDetector } from '../../confined-work/gas-detector.component';
import type { AgtSegment } from '../../confined-work/confined-space-work';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';
import { gasTestIn } from '../captured-gas-test';

/** The gas detector with which the readings of the next step are taken. */
@Component({
  selector: 'app-offline-cs-agt-pgd-calibration',
  imports: [GasDetectorComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="test">
      <app-gas-detector [(test)]="test" />
    </app-offline-step>
  `,
})
export class OfflineCsAgtPgdCalibrationPage {
  protected readonly test = stepDraft<AgtSegment>(gasTestIn);
  protected readonly missing = computed(() => missingOfDetector(this.test()));

  protected readonly sections = (): OfflineSections => {
    // Image recognition needs the server.
    const { PGD_accessories_image_recognition: _none, ...form_segment_agt } = this.test();
    // The recognition result is left out of a copy, so the draft itself still holds it.
    return { form_segment_agt };
  };
}
