import { Component, computed, inject } from '@angular/core';
import { type AgtSegment, partsOf } from '../../confined-work/record';
import { isExpired } from '../../core/dates';
import { DateFieldComponent } from '../../core/ui/date-field.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { type UploadResult, photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { CopySwitchComponent } from '../copy-switch.component';
import { gasTest } from '../gas-test';

/** The gas detector of a gas test. Its readings come next; they are sent together. */
@Component({
  selector: 'app-agt-gas-record',
  imports: [CopySwitchComponent, DateFieldComponent, PermitFormComponent, PhotoSlotComponent],
  templateUrl: './agt-gas-record.page.html',
})
export class AgtGasRecordPage {
  private readonly open = inject(OpenPermitService);
  protected readonly photos = inject(PhotosService);
  private readonly entered = gasTest().entered;

  private readonly test = computed(() => this.entered().test);
  protected readonly expiry = computed(() => this.test().PGD_calibration_expiry_date);
  protected readonly isExpired = computed(() => isExpired(this.expiry()));
  protected readonly sticker = computed(() => photoOf(this.test().PGD_calibration_expiry_date_image_url));
  protected readonly accessory = computed(() =>
    photoOf(this.test().PGD_accessories_image_url, this.test().PGD_accessories_image_recognition),
  );

  protected readonly missing = computed(() => {
    if (!this.expiry()) return 'Select the calibration date';
    if (!this.sticker()) return 'Photo needed: Calibration Sticker';
    return this.accessory() ? '' : 'Photo needed: PGD Accessory';
  });

  protected enter(changed: AgtSegment): void {
    this.entered.update((entered) => ({ ...entered, test: { ...entered.test, ...changed } }));
  }

  protected keepAccessory(photo?: UploadResult): void {
    this.enter({
      PGD_accessories_image_url: photo?.url,
      PGD_accessories_image_recognition: photo?.objDetection ?? [],
    });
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
