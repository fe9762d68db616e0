import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { titleCase } from '../../core/title-case';
import { addressQuery } from '../../core/ui/address';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { DecisionsComponent } from '../decisions/decisions.component';
import { ChangeRequestComponent } from './change-request.component';
import { OpenChangeService } from './open-change';
import { RecordComponent } from './record.component';

/** The permit that the address names, with the decisions that the user can take. */
@Component({
  selector: 'app-permit',
  imports: [ChangeRequestComponent, DecisionsComponent, PermitScreenComponent, RecordComponent, RouterLink],
  providers: [OpenChangeService],
  template: `
    <app-permit-screen [heading]="heading()" [also]="[change]" highRisk>
      @if (changeId()) {
        @if (permit.value(); as open) {
          <app-change-request [permit]="open.record" />
        }
      } @else {
        @if (permit.value(); as open) {
          <app-high-risk-record [permit]="open.record" />
        }
        @for (id of [id()]; track id) {
          <app-high-risk-decisions />
        }
      }
      <a class="secondary" [routerLink]="home()" replaceUrl>Back</a>
    </app-permit-screen>
  `,
})
export class PermitPage {
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly change = inject(OpenChangeService).loaded;
  /** For another permit, the decisions are rendered again, so that no entry is carried over. */
  protected readonly id = inject(OpenPermitService).id;
  /** If the address has one, the change request is shown instead of the permit. */
  protected readonly changeId = addressQuery('changeId');
  protected readonly heading = computed(() => {
    const status = this.permit.value()?.record.permit_status;
    if (this.changeId()) return 'Change Request';
    return status ? `${titleCase(status)} Permit` : 'Permit';
  });
  protected readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
}
