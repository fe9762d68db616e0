import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { missingOfDetector } from '../../confined-work/gas-detector.component';
import { expiredReading, gasReadings } from '../../confined-work/gas-readings';
import { GasReadingsComponent } from '../../confined-work/gas-readings.component';
import { UserError } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { buildsOn } from '../builds-on';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { gasTest } from '../gas-test';
import { RecordedMeanwhileComponent } from '../recorded-meanwhile.component';
import { OpenPermitService } from '../../permits/open-permit';

/** Where the gas tester takes his readings and sends them with what he recorded of his detector. */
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
      @if (gasTest.entered.hasRemoteChanges() || replacesRecent()) {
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
  protected readonly readings = gasReadings(this.gasTest.entered, {
    sent: this.gasTest.sent,
    isUnanswered: this.gasTest.entered.isUnconfirmed,
  });

  /** A test that has expired only has to be repeated: there is nothing in it to look at. */
  protected readonly replacesRecent = computed(() => {
    const recorded = this.gasTest.sent();
    return !!this.gasTest.entered().isNew && !!recorded && !expiredReading(recorded);
  });

  constructor() {
    buildsOn('agt-gas-record', () => !missingOfDetector(this.gasTest.entered().test));
  }

  protected readonly submit = action(async () => {
    // The tap itself may have ended a change after which something is missing.
    if (!this.readings.complete()) return;
    const { entered } = this.gasTest;
    await this.open.submit({
      draft: entered,
      send: async () => {
        const areOld = await this.readings.areOld();
        // They are gone where that happened while the permit was read.
        const test = this.readings.complete();
        if (areOld || !test)
          throw new UserError('Not sent: the gas readings are over an hour old. Take them again.');
        await this.permits.updateAgtWorkType(this.open.record._id, test);
      },
    });
    entered.discard();
    await this.router.navigateByUrl('/tabs/agt-landing', { replaceUrl: true });
  });
}
