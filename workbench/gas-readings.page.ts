/*
 * Shows two gas tests below each other, one with nothing but a calibration date and one with both
 * readings filled in. The template variable belongs to its own pass of the loop, so a Submit
 * button depends only on the test above it.
 */
import { Component } from '@angular/core';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { GasReadingsComponent } from '../src/app/permits/gas-readings.component';
import type { AgtSegment } from '../src/app/permits/permit-record';

/** A new gas test with an expired detector, and one that is corrected, with an unsafe reading. */
@Component({
  imports: [GasReadingsComponent, ScreenComponent],
  template: `
    <app-screen heading="Gas Reading">
      @for (test of tests; track $index) {
        <app-gas-readings #readings [test]="test" />
        <button class="primary" [disabled]="!readings.complete()">Submit</button>
      }
    </app-screen>
  `,
})
export class GasReadingsWorkbenchPage {
  /**
   * A date alone is parsed as UTC, but a date with a time and no zone as local time. The two
   * readings, five minutes apart, differ only in methane, 12 and then 2.
   */
  protected readonly tests: AgtSegment[] = [
    { PGD_calibration_expiry_date: Date.parse('2026-01-31') },
    {
      first_reading_datetime: Date.parse('2026-12-22T08:10'),
      first_intake_methane: 12,
      first_intake_oxygen: 20.9,
      first_carbon_monoxide: 0,
      first_hydrogen_sulfide: 1,
      first_reading_image_url: 'assets/logo.svg',
      second_reading_datetime: Date.parse('2026-12-22T08:15'),
      second_intake_methane: 2,
      second_intake_oxygen: 20.9,
      second_carbon_monoxide: 0,
      second_hydrogen_sulfide: 1,
      second_reading_image_url: 'assets/logo.svg',
    },
  ];
}
