import { NgTemplateOutlet, TitleCasePipe } from '@angular/common';
import {
  Component,
  TemplateRef,
  booleanAttribute,
  computed,
  contentChild,
  inject,
  input,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { action } from '../core/ui/action';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { DialogsService } from '../core/ui/dialogs.service';
import type { Loadable } from '../core/ui/loadable';
import { WarningsComponent } from '../core/ui/warnings.component';
import { permitWarnings } from '../confined-work/warnings';
import { nameOf } from '../people/person';
import { ROLE_TITLES } from '../people/role-titles';
import { rejectionOf } from '../permits/comments';
import type { OpenPermit } from '../permits/open-permit';
import type { RoleAssignment } from '../permits/permit-record';
import { SINGLE_ROLES, crewOf, isInside, isTeamRole, mayBeInside } from './crew';
import { isUnfilled } from './duties';
import { RecordedPartComponent } from './recorded-part.component';

/**
 * Shows why a permit was rejected, and each role holder's task with the warnings about that part. A tap opens the recorded part;
 * with `review`, also while it isn't filled in yet. A template inside is added to each row:
 * `<ng-template let-row>…</ng-template>`.
 */
@Component({
  selector: 'app-role-rows',
  imports: [DateTextPipe, IonIcon, NgTemplateOutlet, TitleCasePipe, WarningsComponent],
  templateUrl: './role-rows.component.html',
  styleUrl: './role-rows.component.css',
})
export class RoleRowsComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly now = inject(MinuteClockService).now;
  readonly of = input.required<Loadable<OpenPermit>>();
  readonly review = input(false, { transform: booleanAttribute });
  protected readonly addition = contentChild(TemplateRef);

  protected readonly permit = computed(() => this.of().value());
  /** People who are inside come first. The Permit Issuer has no row, because that role records no part. */
  protected readonly rows = computed(() => {
    const rows = this.permit() ? crewOf(this.permit()!) : [];
    return rows
      .filter(({ role }) => role !== 'PI')
      .sort((one, other) => Number(isInside(other)) - Number(isInside(one)));
  });
  /** The rows are stale, or don't show whether the signed-in user has a task. The user can reload them. */
  protected readonly lacksRows = computed(() => {
    const permit = this.permit();
    return !!permit && (permit.areRolesStale || (!permit.own && !permit.isAnothers));
  });
  protected readonly rejection = computed(() => (this.permit() ? rejectionOf(this.permit()!.record) : []));
  /** While people may be inside, the screen shows all warnings above everything else. They aren't repeated here. */
  private readonly areWarningsAbove = computed(() => !!this.permit() && mayBeInside(this.permit()!));
  /** All warnings, if the gas tester's row is missing. */
  protected readonly firstWarnings = computed(() => {
    const permit = this.permit();
    const isElsewhere = this.areWarningsAbove() || this.rows().some(({ role }) => role === 'AGT');
    return permit && !isElsewhere ? permitWarnings(permit.record, { now: this.now() }) : [];
  });
  /** Buttons that open the recorded parts if the rows didn't load: the Permit Issuer needs them for the decision. */
  protected readonly looseParts = computed(() => {
    const isLoose = !this.permit()!.roles && this.review();
    return isLoose ? SINGLE_ROLES.map((role) => ({ role, role_user_id: '' })) : [];
  });
  protected readonly ROLE_TITLES = ROLE_TITLES;
  protected readonly isUnfilled = isUnfilled;
  protected readonly nameOf = nameOf;

  protected readonly retry = action(() => this.of().refresh(), { overlay: false });

  protected opens(row: RoleAssignment): boolean {
    return isTeamRole(row.role) && (this.review() || !isUnfilled(row));
  }

  protected warnings(row: RoleAssignment): string[] {
    return this.opens(row) && !this.areWarningsAbove()
      ? permitWarnings(this.permit()!.record, { about: row, now: this.now() })
      : [];
  }

  protected open({ role, role_user_id }: Pick<RoleAssignment, 'role' | 'role_user_id'>): void {
    if (!isTeamRole(role)) return;
    const inputs = { of: this.of(), role, userId: role_user_id };
    void this.dialogs.open(RecordedPartComponent, inputs);
  }
}
