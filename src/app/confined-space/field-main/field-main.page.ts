import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ROLE_TITLES } from '../../people/role-titles';
import type { RoleAssignment } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../../permits/role-rows.component';
import type { FieldRole } from '../field-role';
import { openByNumber } from '../open-by-number';

/** A permit for a field role to read. While the issuer has nothing to decide, what was sent can be corrected. */
@Component({
  selector: 'app-field-main',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen [heading]="title()" [permit]="permit">
      @if (permit.value(); as open) {
        <app-role-rows [permit]="open" />
        @if (mayEdit(open.own!)) {
          <a
            class="secondary"
            [routerLink]="['/tabs', role().forms['to complete form']]"
            [queryParams]="{ isUpdateView: true }"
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
  /** The permit's number. */
  readonly permitId = input.required<string>();

  protected readonly title = computed(() => ROLE_TITLES[this.role().code.toUpperCase()]!);
  protected readonly permit = openByNumber(this.permitId);

  protected mayEdit({ permit_status, role_action }: RoleAssignment): boolean {
    return !['SUBMITTED', 'APPROVED'].includes(permit_status) && role_action !== 'acknowledge rejection';
  }
}
