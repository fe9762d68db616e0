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

/** The details of the gas detector. They are sent together with the readings, which are the next step. */
@Component({
  selector: 'app-agt-gas-record',
  imports: [CopySwitchComponent, FormEndComponent, GasDetectorComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="Gas Equipment">
      <app-gas-detector [test]="test()" (testChange)="enter($event)">
        <app-copy-switch [on]="!!draft().copied" [fill]="copy" [clear]="clear" />
      </app-gas-detector>
      <app-form-end footer [missing]="missing()" [busy]="photos.busy()" (goOn)="next()"> Next </app-form-end>
    </app-permit-form>
  `,
})
export class AgtGasRecordPage {
  private readonly open = inject(OpenPermitService);
  protected readonly photos = inject(PhotosService);
  protected readonly draft = gasTest().draft;
  protected readonly test = computed(() => this.draft().test);
  protected readonly missing = computed(() => missingOfDetector(this.test()));

  /** A copied expiry date goes with the copied photo of the sticker: a new photo may show another date. */
  protected enter(changed: AgtSegment): void {
    const { test, copied } = this.draft();
    const entered = { ...test, ...changed };
    const hasNewSticker = entered[STICKER] !== test[STICKER];
    this.draft.patch(hasNewSticker && copied ? withoutCopiedExpiry(entered, copied) : { test: entered });
  }

  /** Copies only photos that the test doesn't have yet: the gas tester's own are newer. `clear` removes only copied ones. */
  protected readonly copy = (earlier: PermitRecord) => {
    const test = partsOf(earlier).form_segment_agt;
    if (!test) return false;
    const own = this.test();
    const missing = PHOTOS.filter((photo) => !own[photo]);
    this.enter(detectorOf((photo) => (missing.includes(photo) ? test : own)));
    const expiry = missing.includes(STICKER) ? test.PGD_calibration_expiry_date : undefined;
    const copied = [expiry, ...missing.map((photo) => test[photo])];
    this.draft.patch({ copied: [WITH_EXPIRY, ...copied.flatMap((value) => value ?? [])] });
    return true;
  };
  protected readonly clear = () => {
    const { test, copied = [] } = this.draft();
    const own = detectorOf((photo) => (test[photo] && !copied.includes(test[photo]) ? test : {}));
    const { PGD_calibration_expiry_date } = withoutCopiedExpiry(test, copied).test;
    this.draft.patch({ test: { ...test, ...own, PGD_calibration_expiry_date }, copied: undefined });
  };

  protected async next(): Promise<void> {
    await this.open.openStep('agt-gas-intake');
  }
}

const STICKER = 'PGD_calibration_expiry_date_image_url';
const PHOTOS = [STICKER, 'PGD_accessories_image_url'] as const;

/** Marks lists that also have the expiry date, if it was copied. Drafts of earlier versions don't: their date counts as copied. */
const WITH_EXPIRY = 0;

/** Removes the expiry date if it was copied. A date that the gas tester has entered stays. */
function withoutCopiedExpiry(test: AgtSegment, copied: (string | number)[]) {
  const expiry = test.PGD_calibration_expiry_date;
  const isOldDraft = !copied.includes(WITH_EXPIRY);
  if (!expiry || !(isOldDraft || copied.includes(expiry))) return { test, copied };
  return {
    test: { ...test, PGD_calibration_expiry_date: undefined },
    copied: [WITH_EXPIRY, ...copied.filter((value) => value !== expiry && value !== WITH_EXPIRY)],
  };
}

/** Combines the details of a detector. `testOf` returns the test that a photo is taken from, with the data that belongs to it. */
function detectorOf(testOf: (photo: (typeof PHOTOS)[number]) => AgtSegment): AgtSegment {
  const [calibration, accessories] = PHOTOS.map(testOf);
  return {
    PGD_calibration_expiry_date: calibration.PGD_calibration_expiry_date,
    PGD_calibration_expiry_date_image_url: calibration.PGD_calibration_expiry_date_image_url,
    PGD_accessories_image_url: accessories.PGD_accessories_image_url,
    PGD_accessories_image_recognition: accessories.PGD_accessories_image_recognition ?? [],
  };
}
