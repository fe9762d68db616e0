/*
 * Shows one decision form for four cases: a review or an evaluation, of a permit or of a change
 * request. The inputs `on` and `by` pick the request to send from a table, and the template hands
 * that function to the decision form together with `leave`. `leave` navigates home and then
 * reports the outcome.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { ToastsService } from '../../core/ui/toasts.service';
import { PermitsService } from '../../permits/permits.service';
import { DecisionComponent } from '../../records/decision.component';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { ChangeRequestsService } from '../change-requests.service';

/**
 * The order matters, because the tuple is spread into the parameters of the services' methods.
 */
type Verdict = [id: string, approved: boolean, comment: string];
/** An empty comment is sent as "-". */
const withComment = ([id, approved, comment]: Verdict): Verdict => [id, approved, comment || '-'];

/** The form in which a Supervisor reviews a permit or a change request, and a Permit Issuer evaluates it. */
@Component({
  selector: 'app-verdict',
  imports: [DecisionComponent],
  template: `
    <app-decision
      [heading]="by() === 'review' ? 'Your review' : 'Your decision'"
      [approval]="by() === 'review' ? 'Confirm' : 'Approve'"
      rejection="Reject"
      reasonNeeded="Permit Rejected, give the reason for rejection to proceed…"
      [decide]="subject()[by()]"
      [leave]="leave"
    />
  `,
  host: { style: 'display: contents' },
})
export class VerdictComponent {
  private readonly changes = inject(ChangeRequestsService);
  private readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly by = input.required<'review' | 'evaluate'>();
  readonly on = input<'permit' | 'change'>('permit');

  /**
   * The outer keys are the values of `on` and the inner ones include those of `by`, so two lookups
   * replace any branching. Arrow functions keep `this` when the template passes them on by
   * themselves.
   */
  private readonly subjects = {
    permit: {
      name: 'Permit',
      confirmed: 'Your permit successfully submitted...',
      review: (...verdict: Verdict) => this.permits.reviewPermitRequest(...withComment(verdict)),
      evaluate: (...verdict: Verdict) => this.permits.evaluatePermitRequest(...withComment(verdict)),
    },
    change: {
      name: 'Change request',
      confirmed: 'Your modify permit successfully submitted...',
      review: (...verdict: Verdict) =>
        this.changes.updateSupervisorModifyPermitSubmissionToPermitIssuer(...withComment(verdict)),
      evaluate: (...verdict: Verdict) =>
        this.changes.updatePermitIssuerModifyPermitApprovalSubmission(...withComment(verdict)),
    },
  };
  protected readonly subject = computed(() => this.subjects[this.on()]);

  protected readonly leave = async (approved: boolean) => {
    const { name, confirmed } = this.subject();
    // Replaces the form in the history, so that going back doesn't open it again. The message
    // waits for this navigation.
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    // Only an approved review has its own text. An approved evaluation of a change gives 'Change
    // request approved', and a rejected permit gives 'Permit rejected' for either role.
    const done = this.by() === 'review' ? confirmed : `${name} approved`;
    void this.toasts.success(approved ? done : `${name} rejected`);
  };
}
