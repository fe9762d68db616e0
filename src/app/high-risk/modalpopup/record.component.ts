import { Component, computed, inject, input, signal } from '@angular/core';
import { Failure, UserError } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { load } from '../../core/ui/load';
import { RetryComponent } from '../../core/ui/retry.component';
import { type FieldTeamMember, presentIn } from '../../people/person';
import { UsersService } from '../../people/users.service';
import type { PermitRecord, PermitStatus } from '../../permits/permit-record';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { DivisionsService } from '../../places/divisions.service';
import { LocationService } from '../../places/location.service';
import { ChangeRequestsService, type PermitChangeRecord, changesIn } from '../change-requests.service';
import { commentsFor, lastWords } from '../comments';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { type Known, recordedChange, recordedPermit } from './recorded-permit';

/** Whose turn it is. All others may find in the permit's summary alone what was said last. */
const DECIDES: Partial<Record<PermitStatus, string>> = { CREATED: 'SUPERVISOR', SUBMITTED: 'PI' };

/** A high-risk permit, whole, for whoever reads it or decides on it; or what a request would change in it. */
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
  private readonly permits = inject(HighRiskPermitsService);
  private readonly places = inject(LocationService);
  private readonly role = inject(AuthService).loginRole;
  private readonly users = inject(UsersService);
  readonly permit = input.required<PermitRecord>();
  readonly change = input<PermitChangeRecord>();

  private readonly known = signal<Known>({});
  protected readonly sections = computed(() => {
    const change = this.change();
    const known = this.known();
    const comments = change ? [] : commentsFor(this.role(), this.permit());
    const said = comments.length ? comments : (known.comments ?? []);
    return change ? recordedChange(change, said, known) : recordedPermit(this.permit(), said, known);
  });

  private readonly shown = computed(() => ({ permit: this.permit(), change: this.change() }));
  /** The record stands without them meanwhile, and also where one of them can't be learnt. */
  protected readonly names = load(this.shown, async (shown) => {
    const known: Known = {};
    const { permit, change } = shown;
    const answers = await Promise.allSettled(
      change ? this.namesIn(change, known) : this.namesOf(permit, known),
    );
    if (shown !== this.shown()) return;
    this.known.set(known);
    const failures = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []));
    // Whose account is gone has no name.
    if (failures.some((failure) => !(failure instanceof Failure && failure.isAboutNothing))) {
      throw new UserError('Loading Timeout. Permit data not fully loaded. Please try re-open again.');
    }
  });

  private namesOf(permit: PermitRecord, known: Known): unknown[] {
    const { permit_form_project_details, permit_form_permit_issuer, permit_form_team_members } =
      permit.permit_forms ?? {};
    const state = permit_form_project_details?.administrative_division_id?._id;
    const division = permit_form_permit_issuer?.division_id;
    const decides = DECIDES[permit.permit_status];
    const asksForComment = decides && decides !== this.role() && !commentsFor(this.role(), permit).length;
    return [
      state && this.places.getSelectedHighRiskDivision(state).then((found) => (known.state = found?.name)),
      division &&
        this.divisions
          .getRequestorSelectedDivision(division)
          .then((found) => (known.levels = found.division_definision_order_obj)),
      asksForComment &&
        this.permits
          .getSelectedPermitSummaryComment(permit._id)
          .then((summary) => (known.comments = lastWords(permit.permit_status, summary))),
      ...this.people(permit_form_team_members?.field_team_members ?? [], known),
    ];
  }

  private namesIn(change: PermitChangeRecord, known: Known): unknown[] {
    const { added, removed } = changesIn(change);
    return [
      this.changes
        .getSelectedModifyPermitSummaryComment(change._id)
        .then((summary) => (known.comments = lastWords(change.permit_change_status, summary))),
      ...this.people([...added, ...removed], known),
    ];
  }

  private people(members: FieldTeamMember[], known: Known): Promise<void>[] {
    const people: Known['people'] = (known.people = {});
    return presentIn(members)
      .filter((member) => member.team_member_type === 1)
      .map(async ({ team_member_id: id }) => {
        people[id] = await this.users.getSelectedHighRiskPermitUserById(id);
      });
  }
}
