import { Component, computed, inject, input, output, signal } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { detailsOf } from '../core/ui/details-of';
import { DialogsService } from '../core/ui/dialogs.service';
import { type ListTab, ListsComponent } from '../core/ui/lists.component';
import { gasWarnings } from '../confined-work/gas';
import { ProfileComponent } from '../people/profile.component';
import { ROLE_TITLES } from '../people/role-titles';
import { PermitCardComponent } from '../permits/permit-card.component';
import type { RoleAssignment } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';
import { isUnfilled } from './duties';
import { PermitRolesComponent } from './permit-roles.component';

const ACTIVE = 'Active';

/**
 * The first screen of a role: its permits under way, terminated and closed. Give it the `duties` that its holder has,
 * in the words of `role_action`; `opened` hands over the tapped permit. What is put inside stands in the footer.
 */
@Component({
  selector: 'app-permit-lists',
  imports: [ListsComponent, PermitCardComponent, ProfileComponent],
  template: `
    <app-lists [heading]="title()" [tabs]="tabs">
      <app-profile />
      <ng-template let-permit let-list="list">
        @if (list === ACTIVE) {
          <app-permit-card
            [permit]="permit"
            [next]="permit.role_action"
            [yours]="duties().includes(permit.role_action)"
            [warnings]="warnings().get(permit.permit_id) ?? []"
            (opened)="opened.emit(permit)"
          />
        } @else {
          <app-permit-card ended [permit]="permit" (opened)="showRoles(permit.permit_id)" />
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
  private readonly permits = inject(PermitsService);
  readonly duties = input.required<string[]>();
  readonly opened = output<RoleAssignment>();

  protected readonly title = computed(() => ROLE_TITLES[this.auth.loginRole()] ?? '');
  protected readonly ACTIVE = ACTIVE;
  private readonly active = signal<RoleAssignment[]>([]);
  protected readonly tabs = [
    this.tab(ACTIVE, () => this.loadActive(), true),
    this.tab('Terminated', () => this.confinedSpace.getTerminatedPermitsList()),
    this.tab('Closed', () => this.confinedSpace.getClosedPermitsList()),
  ];
  protected readonly warnings = detailsOf(
    () =>
      this.active()
        .filter((row) => !isUnfilled(row))
        .map(({ permit_id }) => permit_id),
    async (permitId, signal) => gasWarnings(await this.permits.getPermit(permitId, { signal })),
  );

  protected showRoles(permitId: string): void {
    void this.dialogs.open(PermitRolesComponent, { permitId });
  }

  private async loadActive(): Promise<RoleAssignment[]> {
    const rows = await this.confinedSpace.getActivePermits();
    this.active.set(rows);
    return rows;
  }

  private tab(
    name: string,
    rows: () => Promise<RoleAssignment[]>,
    onlyFilled?: true,
  ): ListTab<RoleAssignment> {
    return { name, lists: [{ name, rows, onlyFilled, empty: `No ${name.toLowerCase()} permits` }] };
  }
}
