import { Component, inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../role-rows.component';
import { ApprovalComponent } from './approval.component';

/** The Permit Issuer approves or rejects a submitted permit. */
@Component({
  selector: 'app-pi-approved',
  imports: [ApprovalComponent, PermitScreenComponent, RoleRowsComponent],
  template: `
    <app-permit-screen heading="Permit to Work">
      @if (permit.value(); as open) {
        <app-role-rows review [of]="permit" />
        @if (open.record.permit_status === 'SUBMITTED') {
          <app-approval />
        }
      }
    </app-permit-screen>
  `,
})
export class PiApprovedPage {
  protected readonly permit = inject(OpenPermitService).permit;
}
