import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { RoleAssignment } from '../../permits/permit-record';
import type { Duty } from '../duties';
import { newPermit } from '../new-permit';
import { PermitListsComponent } from '../permit-lists.component';

/** The Entry Supervisor's permits. */
@Component({
  selector: 'app-es-landing',
  imports: [PermitListsComponent],
  template: `
    <app-permit-lists [duties]="duties" (opened)="open($event)">
      <div class="footer" footer>
        <button class="primary" [disabled]="new.busy()" (click)="new()">New Permit</button>
      </div>
    </app-permit-lists>
  `,
})
export class EsLandingPage {
  private readonly router = inject(Router);
  protected readonly new = newPermit();
  protected readonly duties: Duty[] = [
    'review and submit',
    'review and resubmit',
    'acknowledge rejection',
    'pending ES acceptance',
    'start work and close',
  ];

  protected async open({
    permit_id: permitId,
    permit_number: permitNo,
    role_action,
  }: RoleAssignment): Promise<void> {
    const screen = role_action === 'pending ES acceptance' ? 'es-accept-approval' : 'es-main';
    await this.router.navigate(['/tabs', screen], { queryParams: { permitId, permitNo }, replaceUrl: true });
  }
}
