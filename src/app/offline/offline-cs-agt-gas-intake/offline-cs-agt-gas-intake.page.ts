import { Component, computed, inject, untracked } from '@angular/core';
import { withoutReadings } from '../../confined-work/gas';
import { type GasTest, READINGS, gasReadings } from '../../confined-work/gas-readings';
import { GasReadingsComponent } from '../../confined-work/gas-readings.component';
import { mergeFields } from '../../core/merging';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { OfflineStepComponent } from '../offline-step.component';
import { type AnyPermit, stepDraft } from '../step-draft';
import { gasTestIn } from '../captured-gas-test';
import { WizardService } from '../wizard.service';

/** The gas test before the first entry: two readings, with a wait between them unless they are corrected. */
@Component({
  selector: 'app-offline-cs-agt-gas-intake',
  imports: [GasReadingsComponent, OfflineStepComponent],
  template: `
    <app-offline-step
      [missing]="readings.missing()"
      [sections]="sections"
      [draft]="entered"
      [declaredAt]="readAt()"
    >
      <h2 class="title">Gas Reading Before Entrance</h2>
      <app-gas-readings [of]="readings" />
    </app-offline-step>
  `,
})
export class OfflineCsAgtGasIntakePage {
  private readonly offline = inject(OfflinePermitService);
  private readonly permit = untracked(this.offline.activePermit)!;
  private readonly step = untracked(inject(WizardService).step).path;
  private readonly isReadonly = untracked(inject(WizardService).isReadonly);
  private readonly test = gasTestIn(this.permit as AnyPermit);
  /** A test has to be taken again on another day, or by another gas tester. */
  private readonly isValid = () => this.isReadonly || !this.offline.isOutdated(this.permit, this.step);
  protected readonly entered = stepDraft<GasTest>(
    () =>
      untracked(this.isValid) && this.test.second_reading_image_url
        ? { test: this.test }
        : { test: withoutReadings(this.test), isNew: true },
    undefined,
    // Once the test has to be taken again, a half-finished correction of the old one is dropped.
    (local, base, remote) => (remote.isNew && !base.isNew ? remote : mergeFields(local, base, remote)),
  );
  protected readonly readings = gasReadings(this.entered, {
    sent: () => (this.isValid() ? this.test : undefined),
    takenAgain: ['first', 'second'],
  });

  /** The time of the oldest reading. Each tap into a field renews the draft, but not the readings. */
  protected readonly readAt = computed(() => {
    const times = READINGS.flatMap(({ timeKey }) => this.entered().test[timeKey] ?? []);
    return times.length ? Math.min(...times) : undefined;
  });

  protected readonly sections = (): OfflineSections => ({ form_segment_agt: this.readings.complete() });
}
