import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { relatedData } from '../../core/api/related-data';
import { Failure, UserError } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import { type FieldTeamMember, presentIn } from '../../people/person';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { type PermitRecord, type PermitStatus, stateOf } from '../../permits/permit-record';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { DivisionsService } from '../../places/divisions.service';
import { LocationService } from '../../places/location.service';
import { ChangeRequestsService, type PermitChangeRecord, changesIn } from '../change-requests.service';
import { allComments, commentsFor, latestComments } from '../../permits/comments';
import { accountsIn } from '../high-risk-member';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { identityOf } from './recorded-members';
import { type Related, recordedChange, recordedPermit } from './recorded-permit';

/** The role that decides in each status. For other roles, only the permit's summary may have the latest comment. */
const DECIDES: Partial<Record<PermitStatus, string>> = { CREATED: 'SUPERVISOR', SUBMITTED: 'PI' };

interface Shown {
  permit: PermitRecord;
  change?: PermitChangeRecord;
  /** The role whose comments are shown. It may change when the role assignments arrive. */
  reader?: string;
}

/** A whole high-risk permit, or what a change request would change in it. */
@Component({
  selector: 'app-high-risk-record',
  imports: [RecordSectionsComponent, RetryComponent],
  template: `
    <app-retry [of]="names" />
    <app-record-sections [sections]="sections()" />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RecordComponent {
  private readonly changes = inject(ChangeRequestsService);
  private readonly divisions = inject(DivisionsService);
  private readonly open = inject(OpenPermitService).permit;
  private readonly permits = inject(HighRiskPermitsService);
  private readonly places = inject(LocationService);
  private readonly role = inject(AuthService).loginRole;
  private readonly users = inject(UsersService);
  readonly permit = input.required<PermitRecord>();
  readonly change = input<PermitChangeRecord>();

  /** The role whose comments are shown. A Supervisor who has sent the permit back reads the reason, as its Requestor does. */
  private readonly reader = computed(() => {
    const supervisor = this.open.value()?.roles?.findLast(({ role }) => role === 'SUPERVISOR');
    const isSentBack = supervisor?.role_action === 'pending form completion';
    return isSentBack && this.permit().permit_status === 'CREATED' ? 'REQUESTER' : this.role();
  });

  /** The related data that has loaded so far. */
  private readonly related = signal<() => Related>(() => ({}));
  /** The members in the order in which they were first shown. The server may return them in another order each time. */
  private readonly order = linkedSignal<string[], string[]>({
    source: () => membersIn({ permit: this.permit(), change: this.change() }).map(identityOf),
    computation: (members, before) => [...new Set([...(before?.value ?? []), ...members])],
  });
  protected readonly sections = computed(() => {
    const change = this.change();
    const related = { ...this.related()(), order: this.order() };
    const comments = this.recordedComments({ permit: this.permit(), change });
    const shownComments = comments.length ? comments : (related.comments ?? []);
    return change
      ? recordedChange(change, shownComments, related)
      : recordedPermit(this.permit(), shownComments, related);
  });

  /** Stays the same after a refresh without changes, so that the names aren't loaded again. */
  private readonly shown = computed(
    (): Shown => ({ permit: this.permit(), change: this.change(), reader: this.reader() }),
    { equal: (one, other) => versionOf(one) === versionOf(other) },
  );
  /** Loads the related data. Meanwhile, and if a part of it fails, the record is shown without it. */
  protected readonly names = loadable(this.shown, async (shown) => {
    const { permit, change } = shown;
    const comments = this.commentsOn(shown);
    const requests = change
      ? { comments }
      : { comments, state: this.stateNameOf(permit), levels: this.levelsOf(permit) };
    const people = Object.fromEntries(
      accountsOf(shown).map((id) => [id, this.users.getSelectedHighRiskPermitUserById(id)]),
    );
    const [details, users] = [relatedData<Related>(requests), relatedData(people)];
    await Promise.all([details.waitBriefly(), users.waitBriefly()]);
    if (shown === this.shown()) this.related.set(() => ({ ...details(), people: users() }));
    const results = await Promise.allSettled([...Object.values(requests), ...Object.values(people)]);
    const failures = results.flatMap((result) => (result.status === 'rejected' ? [result.reason] : []));
    // A deleted account has no name. That isn't an error.
    if (failures.some((failure) => !(failure instanceof Failure && failure.isNotFound))) {
      throw new UserError('Loading Timeout. Permit data not fully loaded. Please try re-open again.');
    }
  });

  private async stateNameOf(permit: PermitRecord): Promise<Related['state']> {
    const id = stateOf(permit);
    return id && (await this.places.getSelectedHighRiskDivision(id))?.name;
  }

  private async levelsOf({ permit_forms }: PermitRecord): Promise<Related['levels']> {
    const id = permit_forms?.permit_form_permit_issuer?.division_id;
    return id
      ? (await this.divisions.getRequestorSelectedDivision(id)).division_definision_order_obj
      : undefined;
  }

  /** The comments that the record itself has. */
  private recordedComments({ permit, change }: Shown): string[] {
    if (!change) return commentsFor(this.reader(), permit);
    const { permit_change_status: status } = change;
    return status === 'SUBMITTED' ? latestComments(status, change) : [];
  }

  /** The comments in the summary, if they are needed. */
  private async commentsOn({ permit, change }: Shown): Promise<Related['comments']> {
    if (this.recordedComments({ permit, change }).length) return undefined;
    if (change) {
      const summary = await this.changes.getSelectedModifyPermitSummaryComment(change._id);
      return latestComments(change.permit_change_status, summary);
    }
    const decidingRole = DECIDES[permit.permit_status];
    if (!decidingRole || decidingRole === this.reader()) return undefined;
    return latestComments(
      permit.permit_status,
      await this.permits.getSelectedPermitSummaryComment(permit._id),
    );
  }
}

/** The members of the team, or those whom the change request adds or removes. */
function membersIn({ permit, change }: Shown): FieldTeamMember[] {
  if (!change) return presentIn(permit.permit_forms?.permit_form_team_members?.field_team_members);
  const { added, removed } = changesIn(change);
  return [...added, ...removed];
}

function accountsOf(shown: Shown): string[] {
  return accountsIn(membersIn(shown));
}

function versionOf(shown: Shown): string {
  const { _id, permit_status, updated_at } = shown.permit;
  const { permit_change_status } = shown.change ?? {};
  // A change request that the Supervisor returns may keep its status, with a new comment.
  const decision = [permit_change_status, ...allComments(shown.change ?? {})];
  return [_id, permit_status, updated_at, shown.reader, ...decision, ...accountsOf(shown).sort()].join();
}
