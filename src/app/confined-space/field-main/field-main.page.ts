import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { mayBeEdited } from '../duties';
import type { FieldRole } from '../field-role';
import { RoleRowsComponent } from '../role-rows.component';

/** A permit for a field role to read. The role's own part can be corrected while the Permit Issuer has nothing to decide. */
@Component({
  selector: 'app-field-main',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen>
      @if (permit.value(); as open) {
        <app-role-rows [of]="permit" />
        @if (mayBeEdited(open)) {
          <a
            class="secondary"
            [routerLink]="['/tabs', role().forms['to complete form']]"
            [queryParams]="{ isUpdateView: true }"
            queryParamsHandling="merge"
            replaceUrl
          >
            Edit Permit
          </a>
        }
      }
      <a class="secondary" [routerLink]="['/tabs', role().code + '-landing']" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class FieldMainPage {
  readonly role = input.required<FieldRole>();
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly mayBeEdited = mayBeEdited;
}
