import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AuthService } from '../../core/session/auth.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { RecordComponent } from './record.component';

/** The permit that the address names, for all who have to do with it. */
@Component({
  selector: 'app-permit',
  imports: [PermitScreenComponent, RecordComponent, RouterLink, TitleCasePipe],
  template: `
    <app-permit-screen [heading]="(status() | titlecase) + ' Permit'" highRisk>
      @if (permit.value(); as open) {
        <app-high-risk-record [permit]="open.record" />
      }
      <a class="secondary" [routerLink]="home()" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class PermitPage {
  private readonly role = inject(AuthService).loginRole;
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly status = computed(() => this.permit.value()?.record.permit_status);
  protected readonly home = computed(
    () => SIGN_IN_MODULES.highRisk.roles.find(({ code }) => code === this.role())?.landing,
  );
}
