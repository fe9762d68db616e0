/*
 * Shows a permit at once from its own data, and completes it with names and a comment that have to
 * be looked up. The lookups for a permit run side by side, and their results reach the sections
 * together through one signal. If some of them fail, the other results are still shown before the
 * error is reported.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { load } from '../../core/ui/load';
import { RetryComponent } from '../../core/ui/retry.component';
import { UsersService } from '../../people/users.service';
import type { PermitRecord } from '../../permits/permit-record';
import { RecordSectionsComponent } from '../../permits/record-sections.component';
import { DivisionsService } from '../../places/divisions.service';
import { LocationService } from '../../places/location.service';
import { commentsFor, lastWord } from '../comments';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { type Known, recordedPermit } from './recorded-permit';

/** A high-risk permit, whole, for whoever reads it or decides on it. */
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
  private readonly divisions = inject(DivisionsService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly places = inject(LocationService);
  private readonly role = inject(AuthService).loginRole;
  private readonly users = inject(UsersService);
  readonly permit = input.required<PermitRecord>();

  private readonly known = signal<Known>({ people: {} });
  /**
   * Comments in the permit itself take precedence. Otherwise the one that was looked up becomes a
   * list of one, or an empty list if there is none.
   */
  private readonly comments = computed(() => {
    const comments = commentsFor(this.role(), this.permit());
    return comments.length ? comments : [this.known().comment ?? []].flat();
  });
  protected readonly sections = computed(() => recordedPermit(this.permit(), this.comments(), this.known()));
  /** The record stands without them meanwhile, and also where one of them can't be learnt. */
  protected readonly names = load(this.permit, (permit) => this.learnNames(permit));

  private async learnNames(permit: PermitRecord): Promise<void> {
    const { permit_form_project_details, permit_form_permit_issuer, permit_form_team_members } =
      permit.permit_forms ?? {};
    const state = permit_form_project_details?.administrative_division_id?._id;
    const division = permit_form_permit_issuer?.division_id;
    const members = permit_form_team_members?.field_team_members ?? [];

    // The lookups fill this local object, and the signal is set once at the end, so the sections
    // aren't rebuilt for each answer.
    const known: Known = { people: {} };
    const mayHaveComment = ['CREATED', 'SUBMITTED'].includes(permit.permit_status);
    // The extra request is made for a Requestor whose permit has one of these two statuses and
    // brings no comment for him.
    const asksForComment =
      mayHaveComment && this.role() === 'REQUESTER' && !commentsFor(this.role(), permit).length;
    // Waits for all lookups, even if one fails. A lookup that doesn't apply leaves a plain value
    // such as undefined or false here, which counts as fulfilled.
    const answers = await Promise.allSettled([
      state && this.places.getSelectedHighRiskDivision(state).then((found) => (known.state = found?.name)),
      division &&
        this.divisions
          .getRequestorSelectedDivision(division)
          .then((found) => (known.levels = found.division_definision_order_obj)),
      asksForComment &&
        this.permits
          .getSelectedPermitSummaryComment(permit._id)
          .then((summary) => (known.comment = lastWord(permit.permit_status, summary) || undefined)),
      ...members
        .filter((member) => member.team_member_type === 1)
        .map(async ({ team_member_id: id }) => {
          known.people[id] = await this.users.getSelectedHighRiskPermitUserById(id);
        }),
    ]);
    // Another permit may have been set during the wait. Its names must not be overwritten by late
    // answers for the previous one.
    if (permit !== this.permit()) return;
    // Set before the error is thrown, so that one failed lookup doesn't hide the names that were
    // found.
    this.known.set(known);
    if (answers.some(({ status }) => status === 'rejected')) {
      throw new UserError('Loading Timeout. Permit data not fully loaded. Please try re-open again.');
    }
  }
}
