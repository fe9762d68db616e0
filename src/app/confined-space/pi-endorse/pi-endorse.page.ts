import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { AcknowledgementComponent } from '../../permits/acknowledgement.component';
import { OpenPermitService } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { EvidenceComponent } from '../../photos/evidence.component';
import { RoleRowsComponent } from '../role-rows.component';

/** The Permit Issuer acknowledges that the work of a permit has ended. */
@Component({
  selector: 'app-pi-endorse',
  imports: [
    AcknowledgementComponent,
    DateTextPipe,
    EvidenceComponent,
    PermitScreenComponent,
    RoleRowsComponent,
    RouterLink,
  ],
  templateUrl: './pi-endorse.page.html',
})
export class PiEndorsePage {
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly home = '/tabs/pi-main?segment=endorse';
  /** When the work ended; undefined while it is in progress. The Permit Issuer's list may contain such permits, too. */
  protected readonly closed = computed(() => {
    const record = this.permit.value()?.record;
    return record && meaningOf(record.permit_status).hasEnded ? record.updated_at : undefined;
  });
}
