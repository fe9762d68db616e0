import { Component, computed, inject } from '@angular/core';
import { GasDetectorComponent, missingOfDetector } from '../../confined-work/gas-detector.component';
import { type AgtSegment, partsOf } from '../../confined-work/record';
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
        <app-copy-switch
          [on]="!!entered().isCopied"
          (onChange)="entered.enter({ isCopied: $event })"
          [fill]="copy"
          [clear]="clear"
        />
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
    this.entered.enter({ test: { ...this.test(), ...changed } });
  }

  protected readonly copy = (earlier: PermitRecord) => {
    const test = partsOf(earlier).form_segment_agt;
    if (test) this.enter(detectorOf(test));
    return !!test;
  };
  protected readonly clear = () => this.enter(detectorOf({}));

  protected async next(): Promise<void> {
    await this.open.goOn('agt-gas-intake');
  }
}

function detectorOf(test: AgtSegment): AgtSegment {
  return {
    PGD_calibration_expiry_date: test.PGD_calibration_expiry_date,
    PGD_calibration_expiry_date_image_url: test.PGD_calibration_expiry_date_image_url,
    PGD_accessories_image_url: test.PGD_accessories_image_url,
    PGD_accessories_image_recognition: test.PGD_accessories_image_recognition ?? [],
  };
}
