/*
 * Shows the safety measures and, on submit, sends them with the equipment. submit() runs save(),
 * which hands the merged work to send(); that first looks for gaps in the earlier steps, then
 * stores the data and, for a draft, submits the permit. If the save fails, submit() compares the
 * earlier pages before and after to decide whether one must be opened again. The local drafts are
 * cleared only after success, so a failed attempt can be repeated.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Failure, UserError, failureText } from '../../core/api/failure';
import { isEquivalent } from '../../core/merging';
import { ToastsService } from '../../core/ui/toasts.service';
import { blockingIssues } from '../../high-risk-work/gaps';
import type { HighRiskWork } from '../../high-risk-work/high-risk-work';
import { nextToDo } from '../../high-risk-work/safe-distance';
import { equipmentToSave } from '../../high-risk-work/stored-work';
import { OpenPermitService } from '../../permits/open-permit';
import { isNearHighVoltage, mayBeDraft } from '../../permits/permit-record';
import { UnfinishedDraftService } from '../../permits/unfinished-draft.service';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { declarationIssue } from '../declaration.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { distanceDraft, teamDraft } from './form-drafts';
import { WorkStepComponent } from './work-step.component';
import { openIncompleteStep, partOf, saveWork, wizard, workDraft } from '../wizard';

/**
 * The last step of a new or edited permit: the safety measures. It also saves the equipment, and submits a new permit. An edited
 * one is submitted by saving it.
 */
@Component({
  selector: 'app-hrpermit-measures',
  imports: [WorkStepComponent],
  template: `<app-work-step page="measures" button="Submit Permit" [(form)]="entered" [go]="submit" />`,
})
export class MeasuresPage {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
  private readonly unfinishedDrafts = inject(UnfinishedDraftService);
  private readonly openIncompleteStep = openIncompleteStep();
  private readonly wizard = wizard();
  /**
   * Kept as it was when the page opened. The open record may be replaced later, and send() looks
   * at both.
   */
  private readonly initialRecord = this.open.record;
  private readonly distances = distanceDraft(this.open.record);
  private readonly team = teamDraft(this.open.record);
  private readonly work = workDraft('work');
  /**
   * The equipment draft holds the entries of this page too, so one call can store both pages.
   */
  protected readonly entered = workDraft('equipment');
  private readonly save = saveWork(this.entered, equipmentToSave, (id, work) => this.send(id, work), {
    submits: true,
    // This save also depends on the work page as the latest record has it. Without a latest
    // record, the result is undefined.
    dependsOn: (latest) => latest && partOf('work', latest.record),
  });

  /**
   * Every path through the catch handler ends in a throw, so the lines after it run only once the
   * save has succeeded. If both earlier pages have changed, the work page is the one that opens.
   */
  protected readonly submit = async () => {
    // Must be taken before save(), which may bring in a newer record. Taken later, both snapshots
    // would be equal and no change would be noticed.
    const [work, equipment] = this.earlierPages();
    await this.save().catch(async (thrown) => {
      // If other users have changed an earlier page, the user checks it there.
      const [workNow, equipmentNow] = this.earlierPages();
      const isForUser = thrown instanceof UserError;
      if (isForUser && !isEquivalent(workNow, work)) await this.open.openStep('work');
      else if (isForUser && !isEquivalent(equipmentNow, equipment)) await this.open.openStep('equipment');
      // Without a response, it is unknown whether the permit was submitted.
      if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
      const outcome = `Permit No.${this.initialRecord.permit_number} was failed to be submitted!!!`;
      throw new UserError(`${outcome} ${failureText(thrown)}`);
    });
    this.unfinishedDrafts.forget(this.initialRecord);
    // The work and equipment drafts are no longer needed once the server has the permit.
    for (const form of [this.work, this.entered]) form.discard();
    void this.toasts.success(`Permit No.${this.initialRecord.permit_number} was submitted successfully.`);
    // Replacing the address keeps the Back button from returning to this step of a submitted
    // permit.
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  };

  /**
   * Reads the record at each call, so that two calls can show what changed between them. The
   * order, work then equipment, must match the destructuring in submit().
   */
  private earlierPages(): unknown[] {
    return [partOf('work', this.open.record), partOf('equipment', this.open.record)];
  }

  /**
   * Counts as a draft only if the status allowed it both when the page opened and now. If the
   * permit has left that state meanwhile, the separate submission is skipped.
   */
  private async send(id: string, work: HighRiskWork): Promise<void> {
    const isDraft = [this.initialRecord, this.open.record].every(({ permit_status }) =>
      mayBeDraft(permit_status),
    );
    // Earlier steps may be incomplete: declarations expire, and a phone without free storage may have lost a draft.
    await this.openIncompleteStep({
      '/hrhvmenu': isDraft && isNearHighVoltage(this.open.record) ? nextToDo(this.distances()) : undefined,
      team: isDraft ? declarationIssue(this.team()) : undefined,
      work: blockingIssues(this.work(), 'work', this.wizard.host)[0],
      equipment: blockingIssues(this.entered(), 'equipment', this.wizard.host)[0],
    });
    // The data is stored first: if this call fails, the permit is not submitted without its
    // equipment and measures.
    await this.permits.updateRequestorPermitPPEAndSafetyMeasures(id, work);
    if (isDraft) await this.permits.updateRequestorPermitSubmission(id);
  }
}
