import { Component, computed, inject } from '@angular/core';
import { GasDetectorComponent, missingOfDetector } from '../../confined-work/gas-detector.component';
import { type AgtSegment, partsOf } from '../../confined-work/confined-space-work';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { PhotosService } from '../../photos/photos.service';
import { CopySwitchComponent } from '../copy-switch.component';
import { gasTest } from '../gas-test';
import { FormEndComponent } from '../../core/ui/form-end.component';

/** The gas detector of a gas test. Its readings come next; they are sent together. */
@Component({
  selector: 'app-agt-gas-record',
  imports: [CopySwitchComponent, FormEndComponent, GasDetectorComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="Gas Equipment">
      <app-gas-detector [test]="test()" (testChange)="enter($event)">
        <app-copy-switch [on]="!!entered().copied" [fill]="copy" [clear]="clear" />
      </app-gas-detector>
      <app-form-end footer [missing]="missing()" [busy]="photos.busy()" (goOn)="next()"> Next </app-form-end>
    </app-permit-form>
  `,
})
export class AgtGasRecordPage {
  private readonly open = inject(OpenPermitService);
  protected readonly photos = inject(PhotosService);
  protected readonly entered = gasTest().entered;
  protected readonly test = computed(() => this.entered().test);
  protected readonly missing = computed(() => missingOfDetector(this.test()));

  protected enter(changed: AgtSegment): void {
    this.entered.patch({ test: { ...this.test(), ...changed } });
  }

  /** What he has photographed himself is newer: it stays, also when the rest is taken out again. */
  protected readonly copy = (earlier: PermitRecord) => {
    const test = partsOf(earlier).form_segment_agt;
    if (!test) return false;
    const own = this.test();
    const missing = PHOTOS.filter((photo) => !own[photo]);
    this.enter(detectorOf((photo) => (missing.includes(photo) ? test : own)));
    this.entered.patch({ copied: missing.flatMap((photo) => test[photo] ?? []) });
    return true;
  };
  protected readonly clear = () => {
    const { test, copied } = this.entered();
    this.enter(detectorOf((photo) => (test[photo] && !copied?.includes(test[photo]) ? test : {})));
    this.entered.patch({ copied: undefined });
  };

  protected async next(): Promise<void> {
    await this.open.openStep('agt-gas-intake');
  }
}

const PHOTOS = ['PGD_calibration_expiry_date_image_url', 'PGD_accessories_image_url'] as const;

/** A detector from one test or two: what belongs to a photo comes with it. */
function detectorOf(testOf: (photo: (typeof PHOTOS)[number]) => AgtSegment): AgtSegment {
  const [calibration, accessories] = PHOTOS.map(testOf);
  return {
    PGD_calibration_expiry_date: calibration.PGD_calibration_expiry_date,
    PGD_calibration_expiry_date_image_url: calibration.PGD_calibration_expiry_date_image_url,
    PGD_accessories_image_url: accessories.PGD_accessories_image_url,
    PGD_accessories_image_recognition: accessories.PGD_accessories_image_recognition ?? [],
  };
}
