import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Router } from '@angular/router';
import { dayOf, isExpired } from '../../core/day';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import { type AgtSegment, type PermitRecord, partsOf } from '../../permits/permit-record';
import { keepUnsent, unsentWork } from '../../permits/unsent-work';
import { photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';

/** The gas detector of a gas test. Its readings come next; they are sent together. */
@Component({
  selector: 'app-agt-gas-record',
  imports: [CopySwitchComponent, DatePipe, PhotoSlotComponent, ProfileComponent, ScreenComponent],
  templateUrl: './agt-gas-record.page.html',
})
export class AgtGasRecordPage {
  private readonly context = inject(PermitContextService);
  private readonly router = inject(Router);
  protected readonly photos = inject(PhotosService);
  /** Set when a gas test is corrected that was sent before. */
  readonly isUpdateView = input<string>();

  private readonly permit = this.context.selectedActivePermit()!;
  private readonly unsent = unsentWork(this.permit._id)?.form_segment_agt;
  private readonly begun = computed<AgtSegment>(
    () => this.unsent ?? ((this.isUpdateView() && partsOf(this.permit).form_segment_agt) || {}),
  );
  /** Where the detector is taken from; what the user changes comes on top. */
  private readonly source = linkedSignal(() => this.begun());
  protected readonly expiry = linkedSignal(() => this.source().PGD_calibration_expiry_date);
  protected readonly sticker = linkedSignal(() =>
    photoOf(this.source().PGD_calibration_expiry_date_image_url),
  );
  protected readonly accessory = linkedSignal(() =>
    photoOf(this.source().PGD_accessories_image_url, this.source().PGD_accessories_image_recognition),
  );
  protected readonly dayOf = dayOf;
  protected readonly isExpired = computed(() => isExpired(this.expiry()));

  protected readonly copy = (earlier: PermitRecord) => {
    const test = partsOf(earlier).form_segment_agt;
    if (test) this.source.set(test);
    return !!test;
  };
  protected readonly clear = () => this.source.set({});

  private readonly test = computed<AgtSegment>(() => ({
    ...this.begun(),
    PGD_calibration_expiry_date: this.expiry(),
    PGD_calibration_expiry_date_image_url: this.sticker()?.url,
    PGD_accessories_image_url: this.accessory()?.url,
    PGD_accessories_image_recognition: this.accessory()?.objDetection ?? [],
  }));

  constructor() {
    keepUnsent(this.permit._id, () => ({ form_segment_agt: this.test() }));
  }

  protected async next(): Promise<void> {
    this.context.agtPermit.set(this.test());
    await this.router.navigateByUrl('/tabs/agt-gas-intake', { replaceUrl: true });
  }
}
