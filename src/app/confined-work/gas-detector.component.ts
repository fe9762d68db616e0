/*
 * Edits the detector's part of a gas test: its calibration date and two photos. The test comes in
 * through a two-way model, the displayed values are computed from it, and each change goes back as
 * a new test object through `enter`. `missingOfDetector` checks the same three entries outside the
 * component, in the order of the screen.
 */
import { Component, computed, model } from '@angular/core';
import { DateFieldComponent } from '../core/ui/date-field.component';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { type UploadResult, photoNeeded, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { calibrationWarning } from './gas';
import type { AgtSegment } from './confined-space-work';

/** What is missing about the gas detector, in a few words. */
export function missingOfDetector(test: AgtSegment): FormIssue | undefined {
  // Only asks whether a date was entered. One that has passed isn't reported here.
  if (!test.PGD_calibration_expiry_date) return issueAt('Calibration Expiration Date');
  if (!test.PGD_calibration_expiry_date_image_url)
    return photoNeeded('Photo Calibration Sticker', 'Calibration Sticker');
  return test.PGD_accessories_image_url ? undefined : photoNeeded('Photo PGD Accessory', 'PGD Accessory');
}

/** The gas detector of a gas test: until when it is calibrated, and its photos. Content is shown beside the heading. */
@Component({
  selector: 'app-gas-detector',
  imports: [DateFieldComponent, PhotoSlotComponent],
  template: `
    <section class="card">
      <div class="row">
        <h2 class="title">PGD Calibration</h2>
        <ng-content />
      </div>
      <app-date-field
        label="Calibration Expiration Date"
        form="dayInWords"
        [value]="expiry()"
        (valueChange)="enter({ PGD_calibration_expiry_date: $event })"
      >
        @if (warning()) {
          <p class="warning" role="alert">{{ warning() }}</p>
        }
      </app-date-field>
    </section>
    <section class="card">
      <h2 class="title">PGD Photo</h2>
      <app-photo-slot
        label="Photo Calibration Sticker"
        [photo]="sticker()"
        (photoChange)="enter({ PGD_calibration_expiry_date_image_url: $event?.url })"
      />
      <app-photo-slot
        label="Photo PGD Accessory"
        objects="PGD_accessories_image_recognition"
        graded="none"
        [photo]="accessory()"
        (photoChange)="keepAccessory($event)"
      >
        <p class="title">Photo PGD Accessory</p>
        <p class="note">PGD Pump, Sampling Tube, Ball Float</p>
      </app-photo-slot>
    </section>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class GasDetectorComponent {
  readonly test = model.required<AgtSegment>();
  /**
   * Separate from `warning`, so that a new photo or reading, which replaces the whole test,
   * doesn't compute the warning again while the date is the same.
   */
  protected readonly expiry = computed(() => this.test().PGD_calibration_expiry_date);
  protected readonly warning = computed(() => calibrationWarning(this.expiry()));
  protected readonly sticker = computed(() => photoOf(this.test().PGD_calibration_expiry_date_image_url));
  protected readonly accessory = computed(() =>
    photoOf(this.test().PGD_accessories_image_url, this.test().PGD_accessories_image_recognition),
  );

  protected enter(changed: AgtSegment): void {
    // The copy keeps the gas readings, which are in the same object. A key that is present with
    // undefined still overwrites: removing the sticker photo passes an undefined address, and
    // `missingOfDetector` then asks for the photo again.
    this.test.update((test) => ({ ...test, ...changed }));
  }

  /**
   * The address and the detected objects change together, so objects found in an earlier photo
   * never stay beside a new one. Without a photo, the address becomes undefined and the list
   * empty.
   */
  protected keepAccessory(photo?: UploadResult): void {
    this.enter({
      PGD_accessories_image_url: photo?.url,
      PGD_accessories_image_recognition: photo?.objDetection ?? [],
    });
  }
}
