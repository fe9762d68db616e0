import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { loadPermit } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../../permits/role-rows.component';
import { ownLanding } from '../own-landing';

/** A permit to read, and nothing to do about it. */
@Component({
  selector: 'app-es-record',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen heading="Permit to Work" [permit]="permit">
      @if (permit.value(); as open) {
        <app-role-rows [permit]="open" />
      }
      <a class="secondary" [routerLink]="landing()" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class EsRecordPage {
  /** The permit's id. */
  readonly permitId = input.required<string>();
  protected readonly permit = loadPermit(() => ({ id: this.permitId() }));
  protected readonly landing = ownLanding();
}
