import { Component, inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../role-rows.component';
import { DecisionComponent } from './decision.component';

/** Where the issuer approves a submitted permit or rejects it. */
@Component({
  selector: 'app-pi-approved',
  imports: [DecisionComponent, PermitScreenComponent, RoleRowsComponent],
  template: `
    <app-permit-screen heading="Permit to Work">
      @if (permit.value(); as open) {
        <app-role-rows review [permit]="open" />
        @if (open.record.permit_status === 'SUBMITTED') {
          <!-- What he has ticked holds for the permit as he saw it. -->
          @for (state of [open.record.updated_at]; track state) {
            <app-decision />
          }
        }
      }
    </app-permit-screen>
  `,
})
export class PiApprovedPage {
  protected readonly permit = inject(OpenPermitService).permit;
}
