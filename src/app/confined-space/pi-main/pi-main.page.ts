/*
 * Lets the Permit Issuer browse permits in three tabs and open one of them. Each list pairs a name
 * with a loader from the permits service, in some cases narrowed by a status test, and the rows
 * reported as in view feed the details on the cards. The list name ties the parts together: it
 * picks the screen that a tap opens, and the route inputs are turned into a name to choose the
 * list shown on return.
 */
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { ProfileComponent } from '../../people/profile.component';
import { ROLE_TITLES } from '../../people/role-titles';
import { PermitCardComponent } from '../../permits/permit-card.component';
import { type PermitStatus, type RoleAssignment, knownStatus } from '../../permits/permit-record';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { riskOf } from '../crew';
import { permitDetails } from '../permit-details';

/** The screen that a permit opens, by the name of its list. */
const SCREENS = {
  Pending: 'pi-approved',
  Approved: 'pi-record?detailSegment=active',
  'In Progress': 'pi-endorse',
  Terminate: 'pi-record?detailSegment=terminated',
  Close: 'pi-record?detailSegment=closed',
};

/**
 * Turns the `detailSegment` of the URL into a list name. The template also uses these names to
 * mark cards as ended.
 */
const HISTORY = { terminated: 'Terminate', closed: 'Close' };

const has =
  (...statuses: PermitStatus[]) =>
  (row: RoleAssignment) =>
    statuses.includes(knownStatus(row.permit_status));

/** The Permit Issuer's lists: permits to decide on, ended permits to acknowledge, and the history. */
@Component({
  selector: 'app-pi-main',
  imports: [ListsComponent, PermitCardComponent, ProfileComponent],
  template: `
    <app-lists
      [heading]="heading"
      [tabs]="tabs"
      [risk]="riskOf"
      [(shown)]="shown"
      (inView)="inView.set($event)"
    >
      <app-profile />
      <ng-template let-permit let-list="list">
        <app-permit-card
          [permit]="permit"
          [next]="permit.role_action"
          [yours]="permit.in_app_action_needed"
          [details]="detailsOf(permit)"
          [ended]="list === HISTORY.terminated || list === HISTORY.closed"
          (opened)="open(permit, list)"
        />
      </ng-template>
    </app-lists>
  `,
})
export class PiMainPage {
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly router = inject(Router);

  /** The list that the Permit Issuer returns to. By default, the permits that wait for a decision. */
  readonly segment = input<'endorse' | 'record'>();
  readonly detailSegment = input<'terminated' | 'closed'>();
  /**
   * Follows the route inputs, yet stays writable for the two-way binding. For example,
   * `segment=record` with `detailSegment=closed` gives "Close", and without a `detailSegment` it
   * gives "Terminate".
   */
  protected readonly shown = linkedSignal<string | undefined>(() => {
    if (this.segment() === 'endorse') return 'In Progress';
    return this.segment() === 'record' ? HISTORY[this.detailSegment() ?? 'terminated'] : 'Pending';
  });

  protected readonly HISTORY = HISTORY;
  protected readonly inView = signal<RoleAssignment[]>([]);
  protected readonly detailsOf = permitDetails(this.inView);
  protected readonly riskOf = riskOf;
  protected readonly heading = ROLE_TITLES.PI;
  /**
   * Must stay above `tabs`: field initialisers run in order, and `list` receives this function's
   * value at once.
   */
  private readonly active = () => this.permits.getActivePermits();
  protected readonly tabs: ListTab<RoleAssignment>[] = [
    {
      name: 'Active',
      lists: [
        // A permit with an unknown status may also wait for a decision.
        this.list('Pending', this.active, has('SUBMITTED', 'UNKNOWN')),
        this.list('Approved', this.active, has('APPROVED')),
      ],
    },
    { name: 'Endorse', lists: [this.list('In Progress', () => this.toAcknowledge())] },
    {
      name: 'History',
      keepsList: true,
      lists: [
        this.list('Terminate', () => this.permits.getTerminatedPermitsList()),
        this.list('Close', () => this.permits.getClosedPermitsList()),
      ],
    },
  ];

  protected async open({ permit_id }: RoleAssignment, list: keyof typeof SCREENS): Promise<void> {
    // Parsed as a URL because some screens carry their own query, such as
    // `pi-record?detailSegment=active`.
    const screen = this.router.parseUrl(`/tabs/${SCREENS[list]}`);
    // The spread keeps that `detailSegment`; assigning `permitId` alone would drop it.
    screen.queryParams = { ...screen.queryParams, permitId: permit_id };
    await this.router.navigateByUrl(screen, { replaceUrl: true });
  }

  /**
   * The name must be a key of `SCREENS`, so that `open` has a screen for every list.
   */
  private list(
    name: keyof typeof SCREENS,
    rows: () => Promise<RoleAssignment[]>,
    shows?: (row: RoleAssignment) => boolean,
  ) {
    return { name, rows, shows, empty: 'No permits' };
  }

  private async toAcknowledge(): Promise<RoleAssignment[]> {
    const rows = await this.permits.getActiveClosedPermitsList();
    // Compares the raw status, so a permit with an unrecognised status stays in the list.
    return rows.filter((row) => !['APPROVED', 'REJECTED'].includes(row.permit_status));
  }
}
