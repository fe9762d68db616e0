import { Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../../core/api/failure';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import {
  DivisionCascadeComponent,
  type DivisionChoice,
  NOTHING_CHOSEN,
} from '../../places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../../places/divisions.service';
import { CopySwitchComponent } from '../copy-switch.component';

/** Chooses the division in which the work lies, and there who issues the permit. */
@Component({
  selector: 'app-select-pi',
  imports: [CopySwitchComponent, DivisionCascadeComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="PI Selection">
      <section class="card">
        <div class="row">
          <h2 class="title">Permit Issuer Selection</h2>
          <app-copy-switch [fill]="copy" [clear]="clear" />
        </div>
        <app-division-cascade
          [permitType]="permit.permitType"
          [people]="issuers"
          [(chosen)]="chosen"
          (choice)="choice.set($event)"
        />
      </section>
      <div class="footer" footer>
        <button class="primary" [disabled]="!choice() || submit.busy()" (click)="submit()">Next</button>
      </div>
    </app-permit-form>
  `,
})
export class SelectPiPage {
  private readonly divisions = inject(DivisionsService);
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);

  protected readonly permit = this.permits.inState(this.open.record, PermitType.confinedSpace);
  protected readonly issuers = (place: DivisionPlace) => this.divisions.permitIssuers(this.permit, place);
  protected readonly chosen = entries({
    form: 'issuer',
    record: this.permit.permitId,
    begin: () => NOTHING_CHOSEN,
  });
  protected readonly choice = signal<DivisionChoice | undefined>(undefined);

  protected readonly copy = ({ permit_forms, permit_division_obj }: PermitRecord) => {
    const issuer = permit_forms?.permit_form_permit_issuer;
    if (!issuer?.division_id) throw new UserError('The earlier permit has no Permit Issuer');
    this.chosen.set({
      division_id: issuer.division_id,
      value_ids: (permit_division_obj?.division_value_list ?? []).map(({ _id }) => _id),
      person_id: issuer.permit_issuer_id?._id,
    });
  };
  protected readonly clear = () => this.chosen.set(NOTHING_CHOSEN);

  protected readonly submit = action(async () => {
    const { person, ...place } = this.choice()!;
    await this.permits.updatePermitIssuer(this.permit, person!._id, place);
    await this.open.readAgain();
    this.chosen.sent();
    await this.router.navigate(['/tabs/es-worktype'], { queryParamsHandling: 'preserve', replaceUrl: true });
  });
}
