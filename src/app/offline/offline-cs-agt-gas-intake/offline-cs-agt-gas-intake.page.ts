import { Component, computed, inject, untracked } from '@angular/core';
import { withoutReadings } from '../../confined-work/gas';
import { type GasTest, gasReadings } from '../../confined-work/gas-readings';
import { GasReadingsComponent } from '../../confined-work/gas-readings.component';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { OfflineStepComponent } from '../offline-step.component';
import { type AnyPermit, stepEntries } from '../step-entries';
import { gasTestIn } from '../gas-test';
import { WalkService } from '../walk.service';

/** What the air holds before anybody enters: two readings, with a wait between them unless they are corrected. */
@Component({
  selector: 'app-offline-cs-agt-gas-intake',
  imports: [GasReadingsComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [entered]="entered">
      <h2 class="title">Gas Reading Before Entrance</h2>
      <app-gas-readings [of]="readings" />
    </app-offline-step>
  `,
})
export class OfflineCsAgtGasIntakePage {
  private readonly offline = inject(OfflinePermitService);
  private readonly walk = inject(WalkService);
  /** A test of another day, or of another tester, is taken anew. */
  private readonly recorded = untracked(() => {
    const permit = this.offline.activePermit()!;
    const test = gasTestIn(permit as AnyPermit);
    return this.offline.isOutdated(permit, this.walk.step().path) ? withoutReadings(test) : test;
  });
  protected readonly entered = stepEntries<GasTest>(() => ({ test: this.recorded }));
  protected readonly readings = gasReadings(this.entered, {
    sent: this.recorded.second_reading_image_url ? this.recorded : undefined,
    takenAgain: ['first', 'second'],
  });
  protected readonly missing = computed(() => this.readings.wait() || this.readings.missing());

  protected readonly sections = (): OfflineSections => ({ form_segment_agt: this.readings.complete() });
}
