import { Component, inject, untracked } from '@angular/core';
import { withoutReadings } from '../../confined-work/gas';
import { type GasTest, gasReadings } from '../../confined-work/gas-readings';
import { GasReadingsComponent } from '../../confined-work/gas-readings.component';
import { mergeFields } from '../../core/merging';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { OfflineStepComponent } from '../offline-step.component';
import { type AnyPermit, stepEntries } from '../step-entries';
import { gasTestIn } from '../captured-gas-test';
import { WalkService } from '../walk.service';

/** What the air holds before anybody enters: two readings, with a wait between them unless they are corrected. */
@Component({
  selector: 'app-offline-cs-agt-gas-intake',
  imports: [GasReadingsComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="readings.missing()" [sections]="sections" [entered]="entered">
      <h2 class="title">Gas Reading Before Entrance</h2>
      <app-gas-readings [of]="readings" />
    </app-offline-step>
  `,
})
export class OfflineCsAgtGasIntakePage {
  private readonly offline = inject(OfflinePermitService);
  private readonly permit = untracked(this.offline.activePermit)!;
  private readonly step = untracked(inject(WalkService).step).path;
  private readonly isReadonly = untracked(inject(WalkService).isReadonly);
  private readonly test = gasTestIn(this.permit as AnyPermit);
  /** A test of another day, or of another tester, is taken anew. */
  private readonly counts = () => this.isReadonly || !this.offline.isOutdated(this.permit, this.step);
  protected readonly entered = stepEntries<GasTest>(
    () =>
      untracked(this.counts) && this.test.second_reading_image_url
        ? { test: this.test }
        : { test: withoutReadings(this.test), isNew: true },
    undefined,
    // Half a correction is no new test.
    (entered, began, now) => (now.isNew && !began.isNew ? now : mergeFields(entered, began, now)),
  );
  protected readonly readings = gasReadings(this.entered, {
    sent: () => (this.counts() ? this.test : undefined),
    takenAgain: ['first', 'second'],
  });

  protected readonly sections = (): OfflineSections => ({ form_segment_agt: this.readings.complete() });
}
