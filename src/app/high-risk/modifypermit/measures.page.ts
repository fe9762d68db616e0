/*
 * Submits a change request in a fixed order: it looks for gaps in the earlier steps, drops
 * removals that no longer apply, brings the draft on the server up to date, has it submitted, and
 * then records its id and leaves. The team's draft is shared with the sync function, which keeps
 * in it what was sent, so a repeated attempt can tell what has already arrived.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Failure, UserError, failureText } from '../../core/api/failure';
import { ToastsService } from '../../core/ui/toasts.service';
import { blockingIssues } from '../../high-risk-work/gaps';
import { OpenPermitService } from '../../permits/open-permit';
import { ChangeRequestsService } from '../change-requests.service';
import { declarationIssue } from '../declaration.component';
import { WorkStepComponent } from '../hrpermit/work-step.component';
import { openIncompleteStep, wizard, workDraft } from '../wizard';
import { syncChangeRequest, changeForms } from './sync-change-request';
import { changedTeam, changesFor } from './changed-team';

const DRAFT_LOST = { text: "This phone hasn't saved which work you added. Please check it." };

/** The last step of a change request: it sends all changes and submits the request. */
@Component({
  selector: 'app-modifypermit-measures',
  imports: [WorkStepComponent],
  template: `<app-work-step page="measures" button="Submit Permit" [(form)]="entered" [go]="submit" />`,
})
export class ChangeMeasuresPage {
  private readonly changes = inject(ChangeRequestsService);
  private readonly open = inject(OpenPermitService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly host = wizard().host;
  private readonly openIncompleteStep = openIncompleteStep();
  private readonly team = changedTeam();
  private readonly syncRequest = syncChangeRequest(this.team);
  protected readonly entered = workDraft('equipment');

  protected readonly submit = async () => {
    // Earlier steps may be incomplete: the address can open this one directly, declarations expire, and a phone without free
    // storage may have lost the draft.
    await this.openIncompleteStep({
      team: declarationIssue(this.team()),
      work: this.entered().isBegun ? blockingIssues(this.entered(), 'work', this.host)[0] : DRAFT_LOST,
      equipment: blockingIssues(this.entered(), 'equipment', this.host)[0],
    });
    // This comes before the forms are built, so that they don't ask to remove someone who has left
    // the permit's team meanwhile.
    this.team.patch(changesFor(this.open.record, this.team()));
    const { permit_number } = this.open.record;
    // The work comes after the team's forms. If two team changes arrived with the first step and
    // are still the same, just the third form, the work, is sent now.
    const { _id: handedIn, isSubmitted } = await this.syncRequest(changeForms(this.team(), this.entered()));
    // An earlier attempt without a response may have arrived after all. Then nothing is submitted
    // again, and the steps below go on as after a success.
    const submission = isSubmitted ? undefined : this.changes.createPermitModificationChangeRequest(handedIn);
    await submission?.catch((thrown) => {
      // Without a response, it is unknown whether the request was submitted.
      if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
      throw new UserError(`Permit No.${permit_number} was failed to be submitted!!! ${failureText(thrown)}`);
    });
    this.team.patch({ handedIn });
    void this.toasts.success(`Permit No.${permit_number} was submitted successfully.`);
    await this.router.navigateByUrl('/requester', { replaceUrl: true });
  };
}
