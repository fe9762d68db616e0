/*
 * Shows the open permit with its role rows in review mode, so that parts not filled in yet can be
 * opened too. The Close link leads back to the list that the permit came from.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../role-rows.component';

/** An approved or finished permit, for the Permit Issuer to read. */
@Component({
  selector: 'app-pi-record',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen heading="Permit to Work">
      <app-role-rows review [of]="permit" />
      <a class="secondary" routerLink="/tabs/pi-main" [queryParams]="list()" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class PiRecordPage {
  /** The list from which the permit was opened. */
  readonly detailSegment = input<'active' | 'terminated' | 'closed'>();

  protected readonly permit = inject(OpenPermitService).permit;
  /**
   * An active permit returns without parameters, which selects the default list. One opened with
   * "closed" returns with `segment=record` and `detailSegment=closed`, which selects "Close".
   */
  protected readonly list = computed(() => {
    const detailSegment = this.detailSegment();
    return detailSegment === 'active' ? {} : { segment: 'record', detailSegment };
  });
}
