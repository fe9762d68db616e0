import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { PermitsService } from '../../permits/permits.service';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import {
  DivisionCascadeComponent,
  type DivisionChoice,
  NOTHING_CHOSEN,
} from '../../places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../../places/divisions.service';

/** Which division the work belongs to, and who issues its permit. Near high voltage he has to be there. */
@Component({
  selector: 'app-hrpermit-issuer',
  imports: [DivisionCascadeComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="Permit Issuer (PI)" highRisk>
      <section class="card">
        <app-division-cascade
          [permitType]="permit.permitType"
          [people]="issuers"
          [(chosen)]="chosen"
          (choice)="choice.set($event)"
        />
      </section>
      <div class="footer" footer>
        @if (mustBeChecked()) {
          <p class="note centred">Near high voltage, the Permit Issuer must look into the camera</p>
          <button class="primary" [disabled]="check.busy()" (click)="check()">Open camera</button>
        } @else {
          @if (!choice()) {
            <p class="note centred">
              Permit Issuer (PI) not selected. Please select Permit Issuer to proceed ...
            </p>
          }
          <button class="primary" [disabled]="!choice() || next.busy()" (click)="next()">Next</button>
        }
      </div>
    </app-permit-form>
  `,
})
export class IssuerPage {
  private readonly divisions = inject(DivisionsService);
  private readonly draft = inject(OpenPermitService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  private readonly record = this.draft.record;

  protected readonly permit = this.permits.inState(this.record, PermitType.highRisk);
  protected readonly issuers = (place: DivisionPlace) => this.divisions.permitIssuers(this.permit, place);
  protected readonly chosen = entries({
    form: 'issuer',
    record: this.record._id,
    begin: () => NOTHING_CHOSEN,
  });
  protected readonly choice = signal<DivisionChoice | undefined>(undefined);

  /** Who has shown his face. */
  private readonly present = entries({ form: 'issuer-present', record: this.record._id, begin: () => '' });
  protected readonly mustBeChecked = computed(() => {
    const issuer = this.choice()?.person?._id;
    return !!issuer && this.record.kind === 'PermitHighRiskHighVoltage' && this.present() !== issuer;
  });

  protected readonly check = action(async () => {
    const issuer = this.choice()!.person!._id;
    await this.faces.takePhotoAndVerify({ userId: issuer });
    this.present.set(issuer);
  });

  protected readonly next = action(async () => {
    const { person, ...place } = this.choice()!;
    await this.permits.updatePermitIssuer(this.permit, person!._id, place);
    await this.draft.readAgain();
    for (const sent of [this.chosen, this.present]) sent.sent();
    await this.router.navigate(['/hrpermit/work'], { queryParamsHandling: 'preserve', replaceUrl: true });
  });
}
