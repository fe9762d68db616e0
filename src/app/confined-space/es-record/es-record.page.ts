import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AuthService } from '../../core/session/auth.service';
import { loadPermit } from '../../permits/open-permit';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { RoleRowsComponent } from '../../permits/role-rows.component';

/** A permit to read, and nothing to do about it. */
@Component({
  selector: 'app-es-record',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  template: `
    <app-permit-screen heading="Permit to Work" [permit]="permit">
      @if (permit.value(); as open) {
        <app-role-rows [permit]="open" />
      }
      <a class="secondary" [routerLink]="landing" replaceUrl>Close</a>
    </app-permit-screen>
  `,
})
export class EsRecordPage {
  /** The permit's id. */
  readonly permitId = input.required<string>();
  protected readonly permit = loadPermit(() => ({ id: this.permitId() }));
  private readonly role = inject(AuthService).loginRole().toLowerCase() || 'es';
  protected readonly landing = this.role === 'pi' ? '/tabs/pi-main' : `/tabs/${this.role}-landing`;
}
