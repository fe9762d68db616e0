import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import type { RoleAssignment } from '../../permits/permit-record';
import type { Duty } from '../duties';
import type { FieldRole } from '../field-role';
import { PermitListsComponent } from '../permit-lists.component';

/** The permits of a field role. If the role has a task in a permit, a tap opens the form for it, otherwise the permit to read. */
@Component({
  selector: 'app-field-landing',
  imports: [PermitListsComponent],
  template: `<app-permit-lists [duties]="duties()" (opened)="open($event)" />`,
})
export class FieldLandingPage {
  private readonly router = inject(Router);
  readonly role = input.required<FieldRole>();
  protected readonly duties = computed(() => Object.keys(this.role().forms));

  protected async open({ permit_id: permitId, role_action }: RoleAssignment): Promise<void> {
    const { code, forms } = this.role();
    const screen = forms[role_action as Duty] ?? `${code}-main`;
    await this.router.navigate(['/tabs', screen], { queryParams: { permitId }, replaceUrl: true });
  }
}
