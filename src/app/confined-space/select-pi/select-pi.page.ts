/*
 * Keeps a division and a person in `issuer.chosen`, which three things write to: the cascade, the
 * copy switch turned on, and the copy switch turned off. Copying replaces the whole choice instead
 * of filling gaps. "Next" runs `submit`, which saves the choice before it opens the following
 * step, so a failed save leaves the user here with the copy flag intact.
 */
import { Component, inject } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { issuerChoice } from '../../permits/issuer-choice';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { DivisionCascadeComponent, NOTHING_CHOSEN } from '../../places/division-cascade.component';
import { CopySwitchComponent } from '../copy-switch.component';

/** The Entry Supervisor chooses the division that the site belongs to, and its Permit Issuer. */
@Component({
  selector: 'app-select-pi',
  imports: [CopySwitchComponent, DivisionCascadeComponent, FormEndComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="PI Selection">
      <section class="card">
        <div class="row">
          <h2 class="title">Permit Issuer Selection</h2>
          <app-copy-switch [(on)]="isCopied" [fill]="copy" [clear]="clear" />
        </div>
        <app-division-cascade
          [permitType]="issuer.permitType"
          [people]="issuer.issuers"
          levelPrompt="Select one"
          [(chosen)]="issuer.chosen"
          (choice)="issuer.choice.set($event)"
        />
      </section>
      <app-form-end footer [missing]="issuer.missing()" [busy]="submit.busy()" (goOn)="submit()">
        Next
      </app-form-end>
    </app-permit-form>
  `,
})
export class SelectPiPage {
  private readonly open = inject(OpenPermitService);
  protected readonly issuer = issuerChoice(PermitType.confinedSpace);
  protected readonly isCopied = formDraft({
    form: 'issuer-copied',
    recordId: this.open.record._id,
    // The record isn't consulted about copying: without a draft the switch starts off, even if an
    // issuer has been recorded.
    fromRecord: () => false,
  });

  /**
   * The division comes from the form, but its levels come from `permit_division_obj`: a list with
   * the ids 'a' and 'b' gives `value_ids: ['a', 'b']`, and a missing list gives none. The person
   * may stay undefined.
   */
  protected readonly copy = ({ permit_forms, permit_division_obj }: PermitRecord) => {
    const earlier = permit_forms?.permit_form_permit_issuer;
    // Thrown before `chosen` is set, so a failed copy leaves the present choice as it was.
    if (!earlier?.division_id) throw new UserError('The earlier permit has no Permit Issuer');
    this.issuer.chosen.set({
      division_id: earlier.division_id,
      value_ids: (permit_division_obj?.division_value_list ?? []).map(({ _id }) => _id),
      person_id: earlier.permit_issuer_id?._id,
    });
  };
  protected readonly clear = () => this.issuer.chosen.set(NOTHING_CHOSEN);

  protected readonly submit = action(async () => {
    await this.issuer.save();
    this.isCopied.discard();
    await this.open.openStep('es-worktype');
  });
}
