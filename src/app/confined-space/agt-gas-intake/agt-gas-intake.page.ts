import { Component, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { GasReadingsComponent } from '../../permits/gas-readings.component';
import { PermitContextService } from '../../permits/permit-context.service';
import { type AgtSegment, partsOf } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { keepUnsent } from '../../permits/unsent-work';
import type { UploadResult } from '../../photos/photo';
import { PhotosService } from '../../photos/photos.service';

/** Where the gas tester takes his readings and sends them with what he recorded of his detector. */
@Component({
  selector: 'app-agt-gas-intake',
  imports: [GasReadingsComponent, ProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Gas Reading">
      <app-profile />
      <section class="card">
        <h2 class="title">Gas Reading Before Entrance</h2>
        <p>Arahan:</p>
        <p>1. Setiap dokumen PTW adalah untuk SATU (1) LURANG sahaja.</p>
        <p>
          2. 'Pengujian Gas Sebelum Masuk' hendaklah dijalankan DUA (2) KALI dalam sela masa minimum 5 minit.
        </p>
      </section>
      <app-gas-readings [test]="detector" [correction]="wasSent" (dropped)="replaced.push($event)" />
      <div class="footer" footer>
        <button
          class="primary"
          [disabled]="!readings().complete() || submit.busy()"
          (click)="submit(readings().complete())"
        >
          Submit
        </button>
      </div>
    </app-screen>
  `,
})
export class AgtGasIntakePage {
  private readonly context = inject(PermitContextService);
  private readonly permits = inject(PermitsService);
  private readonly photos = inject(PhotosService);
  private readonly router = inject(Router);
  private readonly permit = this.context.selectedActivePermit()!;
  protected readonly detector = this.context.agtPermit();
  protected readonly wasSent = !!partsOf(this.permit).form_segment_agt;
  /** They are deleted once no record can name them. */
  protected readonly replaced: UploadResult[] = [];
  protected readonly readings = viewChild.required(GasReadingsComponent);

  constructor() {
    keepUnsent(this.permit._id, () => ({ form_segment_agt: this.readings().filledIn() }));
  }

  protected readonly submit = action(
    async (test?: AgtSegment) => {
      // The tap itself may have ended a change after which something is missing.
      if (!test) return;
      await this.permits.updateAgtWorkType(this.permit._id, test);
      this.replaced.forEach((photo) => this.photos.drop(photo));
      await this.router.navigateByUrl('/tabs/agt-landing', { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
