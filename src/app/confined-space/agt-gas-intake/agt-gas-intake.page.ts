import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { missingOfDetector } from '../../confined-work/gas-detector.component';
import { expiredReading, gasReadings } from '../../confined-work/gas-readings';
import { GasReadingsComponent } from '../../confined-work/gas-readings.component';
import { UserError } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { requirePreviousStep } from '../previous-step';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { gasTest } from '../gas-test';
import { RecordedMeanwhileComponent } from '../recorded-meanwhile.component';
import { OpenPermitService } from '../../permits/open-permit';

/** The gas tester enters the readings, and sends them together with the details of the gas detector. */
@Component({
  selector: 'app-agt-gas-intake',
  imports: [FormEndComponent, GasReadingsComponent, PermitFormComponent, RecordedMeanwhileComponent],
  template: `
    <app-permit-form heading="Gas Reading">
      <section class="card">
        <h2 class="title">Gas Reading Before Entrance</h2>
        <p>Arahan:</p>
        <p>1. Setiap dokumen PTW adalah untuk SATU (1) LURANG sahaja.</p>
        <p>
          2. 'Pengujian Gas Sebelum Masuk' hendaklah dijalankan DUA (2) KALI dalam sela masa minimum 5 minit.
        </p>
      </section>
      @if (gasTest.draft.hasRemoteChanges() || replacesRecent()) {
        <app-recorded-meanwhile role="AGT" />
      }
      <app-gas-readings [of]="readings" />
      <app-form-end footer [missing]="readings.missing()" [busy]="submit.busy()" (goOn)="submit()">
        Submit
      </app-form-end>
    </app-permit-form>
  `,
})
export class AgtGasIntakePage {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly router = inject(Router);
  protected readonly gasTest = gasTest();
  protected readonly readings = gasReadings(this.gasTest.draft, {
    sent: this.gasTest.sent,
    isUnconfirmed: this.gasTest.draft.isUnconfirmed,
  });

  /** Whether a new test would replace a recorded one that hasn't expired. An expired one needs no check before it is replaced. */
  protected readonly replacesRecent = computed(() => {
    const recorded = this.gasTest.sent();
    return !!this.gasTest.draft().isNew && !!recorded && !expiredReading(recorded);
  });

  constructor() {
    requirePreviousStep('agt-gas-record', () => !missingOfDetector(this.gasTest.draft().test));
  }

  protected readonly submit = action(async () => {
    // The tap also leaves the field that was being edited. That can clear other values of the same reading.
    if (!this.readings.complete()) return;
    const { draft } = this.gasTest;
    await this.open.submit({
      draft,
      send: async () => {
        const areOld = await this.readings.areOld();
        // Old readings may have been cleared while the permit was reloading.
        const test = this.readings.complete();
        if (areOld || !test)
          throw new UserError('Not sent: the gas readings are over an hour old. Take them again.');
        await this.permits.updateAgtWorkType(this.open.record._id, test);
      },
    });
    draft.discard();
    await this.router.navigateByUrl('/tabs/agt-landing', { replaceUrl: true });
  });
}
