import { Component, computed, inject, input, output, signal } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { DialogsService } from '../core/ui/dialogs.service';
import { type ListTab, ListsComponent } from '../core/ui/lists.component';
import { ProfileComponent } from '../people/profile.component';
import { ROLE_TITLES } from '../people/role-titles';
import { PermitCardComponent } from '../permits/permit-card.component';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';
import { riskOf } from './crew';
import { LETTING_IN } from './duties';
import { permitDetails } from './permit-details';
import { PermitRolesComponent } from './permit-roles.component';

const ACTIVE = 'Active';

/**
 * The first screen of a role: its active, terminated and closed permits. `duties` are the tasks of this role, as in
 * `role_action`: they get the card's primary button. `opened` emits an active permit that was tapped. Projected content with
 * the attribute `footer` goes into the footer.
 */
@Component({
  selector: 'app-permit-lists',
  imports: [ListsComponent, PermitCardComponent, ProfileComponent],
  template: `
    <app-lists [heading]="title()" [tabs]="tabs" [risk]="riskOf" (inView)="inView.set($event)">
      <app-profile />
      <ng-template let-permit let-list="list">
        @if (list === ACTIVE) {
          <app-permit-card
            [class.stops-work]="meaningOf(permit.permit_status).isAtWork"
            [permit]="permit"
            [next]="permit.role_action"
            [yours]="duties().includes(permit.role_action)"
            [letsIn]="LETTING_IN.includes(permit.role_action)"
            [details]="detailsOf(permit)"
            (opened)="opened.emit(permit)"
          />
        } @else {
          <app-permit-card
            ended
            [permit]="permit"
            [details]="detailsOf(permit)"
            (opened)="showRoles(permit.permit_id)"
          />
        }
      </ng-template>
      <ng-content footer select="[footer]" />
    </app-lists>
  `,
})
export class PermitListsComponent {
  private readonly auth = inject(AuthService);
  private readonly confinedSpace = inject(ConfinedSpacePermitsService);
  private readonly dialogs = inject(DialogsService);
  readonly duties = input.required<string[]>();
  readonly opened = output<RoleAssignment>();

  protected readonly title = computed(() => ROLE_TITLES[this.auth.loginRole()] ?? '');
  protected readonly ACTIVE = ACTIVE;
  protected readonly LETTING_IN = LETTING_IN;
  protected readonly meaningOf = meaningOf;
  protected readonly riskOf = riskOf;
  protected readonly tabs = [
    this.tab(ACTIVE, () => this.confinedSpace.getActivePermits(), true),
    this.tab('Terminated', () => this.confinedSpace.getTerminatedPermitsList()),
    this.tab('Closed', () => this.confinedSpace.getClosedPermitsList()),
  ];
  protected readonly inView = signal<RoleAssignment[]>([]);
  protected readonly detailsOf = permitDetails(this.inView);

  protected showRoles(permitId: string): void {
    void this.dialogs.open(PermitRolesComponent, { permitId });
  }

  private tab(
    name: string,
    rows: () => Promise<RoleAssignment[]>,
    onlyFilled?: true,
  ): ListTab<RoleAssignment> {
    return { name, lists: [{ name, rows, onlyFilled, empty: `No ${name.toLowerCase()} permits` }] };
  }
}
