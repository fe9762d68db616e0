/*
 * Builds a role's tabs from `CONSOLES` and gives each list a loader: one shared by the lists of
 * active permits, or one for the ended statuses that a list names. The newest response with active
 * permits is kept in `active`, from which `hasNoOpenPermit` is derived. Rows reported as in view
 * get their comments through `detailsOf`, and each card offers what the role may do with its row.
 * Cancelling fetches the active permits again and compares them with the row before it sends
 * anything, then reloads the lists.
 */
import { Component, DestroyRef, computed, inject, input, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { sendIdempotent } from '../core/api/timeouts';
import { action } from '../core/ui/action';
import { ListsComponent } from '../core/ui/lists.component';
import { QuestionsService } from '../core/ui/questions.service';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { ToastsService } from '../core/ui/toasts.service';
import { ProfileComponent } from '../people/profile.component';
import { cardDetails } from '../permits/card-details';
import { PermitCardComponent } from '../permits/permit-card.component';
import type { RoleAssignment } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { AmendingComponent } from './amending.component';
import { ChangeRequestsService } from './change-requests.service';
import { latestComments } from '../permits/comments';
import { CONSOLES, type HighRiskRole, isAboutTheEnd } from './consoles';
import { changeOffersTo, offersTo } from './decisions/offers';
import { type EndedStatus, HighRiskPermitsService } from './high-risk-permits.service';

type Rows = RoleAssignment[];

/** Rows without a time come last. */
const latestFirst = (one: Partial<RoleAssignment>, other: Partial<RoleAssignment>) =>
  (other.updated_at ?? 0) - (one.updated_at ?? 0);
/**
 * A row with a change request is known by that request, so it and a row for the permit itself
 * don't count as the same.
 */
const idOf = (row: RoleAssignment) => row.permit_change_id || row.permit_id;
/**
 * Two rows match only if the id and both statuses agree. A missing change status becomes an empty
 * string: permit 7 that is submitted gives "7 SUBMITTED ", and no longer matches once it is
 * approved.
 */
const statusOf = (row: RoleAssignment) => [idOf(row), row.permit_status, row.permit_change_status].join(' ');

/** The first screen of a role: its permits and change requests. Content that is marked `footer` stands below the lists. */
@Component({
  selector: 'app-console',
  imports: [AmendingComponent, ListsComponent, PermitCardComponent, ProfileComponent],
  template: `
    <app-lists heading="High Risk" [tabs]="tabs()" [(shown)]="shown" (inView)="inView.set($event)">
      <app-profile highRisk />
      <ng-template let-row let-list="list">
        <app-permit-card
          [class.stops-work]="offersOn(row).includes('end')"
          [permit]="row"
          [next]="row.role_action"
          [yours]="row.in_app_action_needed"
          [ended]="isHistory(list)"
          [details]="detailsOf(row)"
          (opened)="openPermit(row, list)"
        >
          @for (offer of offeredHere(row); track offer) {
            @if (offer !== 'cancel') {
              <app-amending
                [offer]="offer"
                [permitId]="row.permit_id"
                [permitNumber]="row.permit_number"
                (failed)="lists().reload()"
              />
            } @else {
              <button class="danger-button" [disabled]="cancel.busy()" (click)="askToCancel(row)">
                {{ row.permit_change_id ? 'Cancel Permit Change' : 'Cancel Permit' }}
              </button>
            }
          }
        </app-permit-card>
      </ng-template>
      <ng-content footer select="[footer]" />
    </app-lists>
  `,
})
export class ConsoleComponent {
  private readonly changes = inject(ChangeRequestsService);
  private readonly highRisk = inject(HighRiskPermitsService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly role = input.required<HighRiskRole>();

  /** The list on screen. After reading a permit from the history, the user comes back to the same list. */
  protected readonly shown = signal<string | undefined>(
    (this.router.currentNavigation() ?? this.router.lastSuccessfulNavigation())?.previousNavigation?.extras
      .state?.['list'],
  );
  /**
   * Can be read only once the view exists, so it is used in handlers and callbacks, not directly
   * in the constructor or a field initialiser.
   */
  protected readonly lists = viewChild.required(ListsComponent);
  /** The active permits. The response to an earlier request never replaces that to a later one. */
  private readonly active = signal<{ request: number; rows?: Rows }>({ request: 0 });
  /**
   * Number of the newest request that was started, while `active` has the number of the one whose
   * rows were kept.
   */
  private latestRequest = 0;

  /**
   * Takes `ended` out of each list and turns it into a loader. `loadActive` is handed over as it
   * is, not wrapped, so that all active lists hold the very same function.
   */
  protected readonly tabs = computed(() =>
    CONSOLES[this.role()].map(({ name, lists }) => ({
      name,
      lists: lists.map(({ ended, ...list }) => ({
        ...list,
        // All lists of active permits share one request.
        rows: ended ? () => this.loadEnded(ended) : this.loadActive,
        empty: 'Permit Not Available',
        onlyFilled: true as const,
      })),
    })),
  );

  /** Whether the first tab lists it. */
  private readonly isOpen = (row: RoleAssignment) => {
    // Every list in the first tab needs a `shows`: one with `ended` instead would make the call
    // below throw. For a PI, the tab has two lists, and a match in either is enough.
    const [{ lists }] = this.tabs();
    return lists.some(({ shows }) => shows!(row));
  };
  /** No permit is active. False while that is unknown. */
  readonly hasNoOpenPermit = computed(() => this.active().rows?.some(this.isOpen) === false);

  protected readonly inView = signal<Rows>([]);
  protected readonly detailsOf = cardDetails(
    this.inView,
    this.isOpen,
    async (row, signal) => {
      const { permit_id, permit_change_id: changeId, permit_status, permit_change_status } = row;
      const comments = changeId
        ? this.changes.getSelectedModifyPermitSummaryComment(changeId, { signal })
        : this.highRisk.getSelectedPermitSummaryComment(permit_id, { signal });
      // The comments belong to the change request if there is one, so its status has to select
      // among them. An approved permit with a submitted change is read as SUBMITTED, not APPROVED.
      const status = (changeId && permit_change_status) || permit_status;
      return { comments: latestComments(status, await comments) };
    },
    () => 'The comments could not be loaded',
  );

  constructor() {
    const again = inject(TabShellComponent).homeAgain.subscribe(() => this.lists().startAgain());
    // Without this, a later `homeAgain` would still call into this component after its view is
    // gone.
    inject(DestroyRef).onDestroy(() => again.unsubscribe());
  }

  protected isHistory(list: string): boolean {
    // These names have to equal those of the ended lists in `CONSOLES`. The PI's "In Progress" has
    // ended permits too, but doesn't count as history.
    return list === 'Terminated' || list === 'Closed';
  }

  protected async openPermit(row: RoleAssignment, list: string): Promise<void> {
    const { permit_id: permitId, permit_number: permitNo, permit_change_id } = row;
    // Without a change id, the address names the permit alone; the router leaves out parameters
    // that are undefined.
    const changeId = isAboutTheEnd(row) ? undefined : permit_change_id;
    // Travels with the navigation, and `shown` picks it up when the user returns and the console
    // is created anew. From other lists nothing is passed, so `shown` starts undefined.
    const state = this.isHistory(list) ? { list } : {};
    await this.router.navigate(['/modalpopup'], {
      queryParams: { permitId, changeId, permitNo },
      replaceUrl: true,
      state,
    });
  }

  protected offersOn({ permit_change_id, permit_change_status, permit_status, role_action }: RoleAssignment) {
    // For a change request, its own status decides, not that of the permit. A row with a change id
    // is therefore expected to have a change status.
    return permit_change_id
      ? changeOffersTo(this.role(), permit_change_status!, role_action)
      : offersTo(this.role(), permit_status, role_action);
  }

  /** What the card itself offers. Work that may be in progress is only ended on the permit's own screen. */
  protected offeredHere(row: RoleAssignment) {
    const offers = this.offersOn(row);
    // One "end" among the offers withdraws the others as well: "edit", "cancel" and "end" leave
    // the card with no button.
    if (offers.includes('end')) return [];
    return offers.filter((offer) => offer === 'edit' || offer === 'modify' || offer === 'cancel');
  }

  protected async askToCancel(row: RoleAssignment): Promise<void> {
    const question = row.permit_change_id
      ? {
          header: 'Confirm',
          message: `Are you sure to cancel current permit change no: ${row.permit_change_number} ?`,
          confirm: 'Ok',
        }
      : {
          header: 'Confirm Cancellation',
          message: `Are you sure to cancel current permit no: ${row.permit_number} ?`,
          cancel: 'No',
        };
    // The row is the one that the question was about. It may be outdated by the time of the
    // answer, which `cancel` checks.
    if (await this.questions.ask(question)) await this.cancel(row);
  }
  protected readonly cancel = action(
    async (row: RoleAssignment) => {
      const { permit_change_id, permit_id } = row;
      const number = row.permit_change_number ?? row.permit_number;
      // The list may be outdated, and people may be at work by now.
      if (!(await this.fetchActive()).some((latest) => statusOf(latest) === statusOf(row))) {
        // Thrown before the request goes out. This also happens when the row has left the active
        // list altogether.
        throw new UserError(`${number} has changed, and nothing was sent. Check it, then try again.`);
      }
      // The second function reads the record itself, so it can tell whether the cancellation took
      // effect even if no response came back.
      await sendIdempotent(
        () =>
          permit_change_id
            ? this.changes.updateHighRiskCancelCurrentModifyPermit(permit_change_id)
            : this.permits.cancelPermit(permit_id).send(),
        () => this.isCancelled(row),
      );
      // The message has the number, because the user may have opened another permit meanwhile.
      void this.toasts.success(`${permit_change_id ? 'Change request' : 'Permit'} cancelled: ${number}`);
      // A cancelled permit fits none of the lists, so its row has to go.
      this.lists().reload();
    },
    // Another user may have decided on it meanwhile.
    { failed: () => this.lists().reload() },
  );

  private async isCancelled({ permit_id, permit_change_id }: RoleAssignment): Promise<boolean> {
    // A cancelled change request leaves a permit that isn't cancelled itself, so each is checked
    // by its own status.
    if (!permit_change_id) return (await this.permits.getPermit(permit_id)).permit_status === 'CANCELLED';
    const change = await this.changes.getSelectedHighRiskChangePermit(permit_change_id);
    return change.permit_change_status === 'CANCELLED';
  }

  private async fetchActive(): Promise<Rows> {
    // The sort is stable, so rows with equal times keep the reversed order of the response. Times
    // 5, 5 and 9 for a, b and c give c, b, a.
    return (await this.highRisk.getRequestorActivePermit()).reverse().sort(latestFirst);
  }

  private readonly loadActive = async (): Promise<Rows> => {
    // The number is taken before waiting, so it follows the order of the requests and not that of
    // the responses.
    const request = ++this.latestRequest;
    const rows = await this.fetchActive();
    // If request 2 is answered before request 1, its rows are stored first, and 1 > 2 then fails
    // for the older ones. The caller of request 1 still gets its own rows.
    if (request > this.active().request) this.active.set({ request, rows });
    return rows;
  };

  /** The latest permits with each of these statuses, without requests to change them. */
  private async loadEnded(statuses: EndedStatus[]): Promise<Rows> {
    // One request for each status. If one of them fails, the whole list fails, rather than showing
    // only part of the history.
    const lists = await Promise.all(
      statuses.map((status) => this.highRisk.getRequestorInActivePermit(status)),
    );
    // Sorting after joining mixes the statuses by time: closed at 9 and 3 and autoclosed at 5 come
    // out as 9, 5, 3.
    return lists
      .flat()
      .filter(({ permit_change_id }) => !permit_change_id)
      .sort(latestFirst);
  }
}
