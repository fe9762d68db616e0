/*
 * Shows one role's permits in three segments, loading the active list separately from the
 * terminated or closed one. The user's choice and the length of the active list together decide
 * which segment is shown, and that segment decides which finished list is requested. Gas warnings
 * are derived from the active rows, so they follow that list.
 */
import { LowerCasePipe } from '@angular/common';
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { AuthService } from '../core/session/auth.service';
import { detailsOf } from '../core/ui/details-of';
import { DialogsService } from '../core/ui/dialogs.service';
import { load } from '../core/ui/load';
import { RefresherComponent } from '../core/ui/refresher.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { WaitingComponent } from '../core/ui/waiting.component';
import { ProfileComponent } from '../people/profile.component';
import { ROLE_TITLES } from '../people/role-titles';
import { DetailsRoleComponent } from './details-role.component';
import { gasWarnings } from './gas';
import { PermitCardComponent } from './permit-card.component';
import type { RoleAssignment } from './permit-record';
import { PermitsService } from './permits.service';
import { RecordComponent } from './record.component';
import { isUnfilled } from './role-action';

type Segment = 'Active' | 'Terminated' | 'Closed';

/**
 * The first screen of a role: its permits under way, terminated and closed. Give it the `duties` that its holder has,
 * in the words of `role_action`; `opened` hands over the tapped permit. What is put inside stands in the footer.
 */
@Component({
  selector: 'app-role-landing',
  imports: [
    IonSegment,
    IonSegmentButton,
    LowerCasePipe,
    PermitCardComponent,
    ProfileComponent,
    RecordComponent,
    RefresherComponent,
    ScreenComponent,
    WaitingComponent,
  ],
  templateUrl: './role-landing.component.html',
})
export class RoleLandingComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(PermitsService);
  readonly duties = input.required<string[]>();
  readonly opened = output<RoleAssignment>();

  private readonly auth = inject(AuthService);
  protected readonly title = computed(() => ROLE_TITLES[this.auth.loginRole()] ?? '');

  protected readonly active = load(
    () => true,
    () => this.permits.getActivePermits(),
    { words: 'permit', keepsOld: true },
  );
  /**
   * Rows that are still unfilled are left out. While the active list has no value, the whole chain
   * gives undefined instead of an empty list of ids. The list rows don't feed `gasWarnings`: each
   * permit is fetched by its id.
   */
  protected readonly warnings = detailsOf(
    () =>
      this.active
        .value()
        ?.filter((row) => !isUnfilled(row))
        .map(({ permit_id }) => permit_id),
    async (permitId) => gasWarnings(await this.permits.getPermit(permitId)),
  );

  /** Who has nothing under way sees what was terminated. */
  protected readonly hasActive = computed(() => this.active.value()?.length !== 0);
  protected readonly chosen = signal<Segment>('Active');
  /**
   * Derived, so `chosen` keeps the user's choice: with an empty list, 'Active' gives 'Terminated',
   * and it gives 'Active' again once a reload brings a row. Before the list has a value, its
   * length is undefined, not 0, so 'Active' stays.
   */
  protected readonly segment = computed(() =>
    this.chosen() === 'Active' && !this.hasActive() ? 'Terminated' : this.chosen(),
  );
  protected readonly finished = load(
    () => (this.segment() === 'Active' ? undefined : this.segment()),
    (segment) =>
      segment === 'Closed' ? this.permits.getClosedPermitsList() : this.permits.getTerminatedPermitsList(),
    { words: 'permit', keepsOld: true },
  );

  /**
   * Choosing 'Active' again leaves the signal unchanged, so the explicit reload is what fetches
   * the list anew, also when an empty list has led to 'Terminated'.
   */
  protected choose(segment: Segment): void {
    this.chosen.set(segment);
    if (segment === 'Active') this.active.reload();
  }

  protected showRoles(permitId: string): void {
    void this.dialogs.open(DetailsRoleComponent, { permitId });
  }
}
