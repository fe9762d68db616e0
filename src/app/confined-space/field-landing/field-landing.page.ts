import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { PermitContextService } from '../../permits/permit-context.service';
import type { Duty, RoleAssignment } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { RoleLandingComponent } from '../../permits/role-landing.component';
import type { FieldRole } from '../field-role';

/** The permits of a field role. One that waits for him opens the form; the others are there to read. */
@Component({
  selector: 'app-field-landing',
  imports: [RoleLandingComponent],
  template: `<app-role-landing [duties]="duties()" (opened)="open($event)" />`,
})
export class FieldLandingPage {
  private readonly context = inject(PermitContextService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  readonly role = input.required<FieldRole>();
  protected readonly duties = computed(() => Object.keys(this.role().forms));

  protected readonly open = action(
    async ({ permit_id, permit_number, role_action }: RoleAssignment) => {
      const { code, forms } = this.role();
      const form = forms[role_action as Duty];
      if (form) this.context.selectedActivePermit.set(await this.permits.getPermit(permit_id));
      await this.router.navigate(['/tabs', form ?? `${code}-main`], {
        queryParams: form ? {} : { permitId: permit_number },
        replaceUrl: true,
      });
    },
    { words: 'permit' },
  );
}
