import { Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Told } from '../../core/api/failure';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import type { PermitRecord } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import {
  DivisionCascadeComponent,
  type DivisionChoice,
  type EarlierChoice,
} from '../../places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../../places/divisions.service';
import { LocationService } from '../../places/location.service';

/** Chooses the division in which the work lies, and there who issues the permit. */
@Component({
  selector: 'app-select-pi',
  imports: [CopySwitchComponent, DivisionCascadeComponent, ProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="PI Selection">
      <app-profile />
      <section class="card">
        <div class="row">
          <h2 class="title">Permit Issuer Selection</h2>
          <app-copy-switch [fill]="copy" [clear]="clear" />
        </div>
        <app-division-cascade
          [permitType]="permit.permitType"
          [people]="issuers"
          [earlier]="earlier()"
          (choice)="choice.set($event)"
        />
      </section>
      <div class="footer" footer>
        <button class="primary" [disabled]="!choice() || submit.busy()" (click)="submit()">Next</button>
      </div>
    </app-screen>
  `,
})
export class SelectPiPage {
  private readonly divisions = inject(DivisionsService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);

  protected readonly permit = {
    permitId: inject(PermitContextService).selectedActivePermit()!._id,
    permitType: PermitType.confinedSpace,
    stateId: inject(LocationService).listenState(),
  };
  protected readonly issuers = (place: DivisionPlace) => this.divisions.permitIssuers(this.permit, place);
  protected readonly earlier = signal<EarlierChoice | undefined>(undefined);
  protected readonly choice = signal<DivisionChoice | undefined>(undefined);

  protected readonly copy = ({ permit_forms, permit_division_obj }: PermitRecord) => {
    const issuer = permit_forms?.permit_form_permit_issuer;
    if (!issuer?.division_id) throw new Told('The earlier permit has no Permit Issuer');
    this.earlier.set({
      division_id: issuer.division_id,
      value_ids: (permit_division_obj?.division_value_list ?? []).map(({ _id }) => _id),
      person_id: issuer.permit_issuer_id?._id,
    });
  };
  protected readonly clear = () => this.earlier.set(undefined);

  protected readonly submit = action(
    async () => {
      const { person, ...place } = this.choice()!;
      await this.permits.updatePermitIssuer(this.permit.permitId, person!._id, place);
      await this.router.navigate(['/tabs/es-worktype'], { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
