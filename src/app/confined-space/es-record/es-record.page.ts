import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { RoleRowsComponent } from '../role-rows.component';

/** A read-only permit. */
@Component({
  selector: 'app-es-record',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen heading="Permit to Work">
      <app-role-rows [of]="permit" />
      <a class="secondary" [routerLink]="landing()" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class EsRecordPage {
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly landing = ownLanding(SIGN_IN_MODULES.confinedSpace);
}
