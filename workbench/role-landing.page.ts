/*
 * Shows the landing list of a role and leads from a tapped permit to the page with its role rows.
 * The list reports the permit through `opened`, and the router carries its number along.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { RoleAssignment } from '../src/app/permits/permit-record';
import { RoleLandingComponent } from '../src/app/permits/role-landing.component';

/** The Entry Supervisor's demo permits, in every status and with everything that can be wrong. */
@Component({
  imports: [RoleLandingComponent],
  template: `
    <app-role-landing [duties]="duties" (opened)="open($event)">
      <div class="footer" footer><button class="primary">New Permit</button></div>
    </app-role-landing>
  `,
})
export class RoleLandingWorkbenchPage {
  private readonly router = inject(Router);
  protected readonly duties = ['review and submit', 'pending ES acceptance', 'start work and close'];

  /**
   * The query parameter is called `permitId` but carries the permit number, which is what the
   * target page searches by.
   */
  protected open({ permit_number }: RoleAssignment): void {
    void this.router.navigate(['/role-rows'], { queryParams: { permitId: permit_number } });
  }
}
