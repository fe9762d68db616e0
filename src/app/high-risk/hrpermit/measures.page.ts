import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Failure, UserError, failureText } from '../../core/api/failure';
import { isEquivalent } from '../../core/merging';
import { ToastsService } from '../../core/ui/toasts.service';
import { refusals } from '../../high-risk-work/gaps';
import type { HighRiskWork } from '../../high-risk-work/high-risk-work';
import { nextToDo } from '../../high-risk-work/safe-distance';
import { equipmentToSave } from '../../high-risk-work/stored-work';
import { OpenPermitService } from '../../permits/open-permit';
import { isNearHighVoltage, mayBeDraft } from '../../permits/permit-record';
import { UnfinishedDraftService } from '../../permits/unfinished-draft.service';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { undeclared } from '../declaration.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { distanceEntries, teamEntries } from './draft-entries';
import { WorkStepComponent } from './work-step.component';
import { leadBack, partOf, saveWork, wizard, workEntries } from '../wizard';

/**
 * The last step of a new permit and of a correction: how the site is made safe. It saves what is worn, too, and hands a
 * new permit in; a corrected one is handed in again by being saved.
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
  private readonly drafts = inject(UnfinishedDraftService);
  private readonly leadBack = leadBack();
  private readonly wizard = wizard();
  private readonly begun = this.open.record;
  private readonly distances = distanceEntries(this.open.record);
  private readonly team = teamEntries(this.open.record);
  private readonly work = workEntries('work');
  protected readonly entered = workEntries('equipment');
  private readonly save = saveWork(this.entered, equipmentToSave, (id, work) => this.handIn(id, work), {
    handsIn: true,
    about: (now) => now && partOf('work', now.record),
  });

  protected readonly submit = async () => {
    const [work, equipment] = this.earlierPages();
    await this.save().catch(async (thrown) => {
      // What others have changed on an earlier page is looked through there.
      const [workNow, equipmentNow] = this.earlierPages();
      const isNews = thrown instanceof UserError;
      if (isNews && !isEquivalent(workNow, work)) await this.open.openStep('work');
      else if (isNews && !isEquivalent(equipmentNow, equipment)) await this.open.openStep('equipment');
      // Without an answer nobody knows.
      if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
      const outcome = `Permit No.${this.begun.permit_number} was failed to be submitted!!!`;
      throw new UserError(`${outcome} ${failureText(thrown)}`);
    });
    this.drafts.forget(this.begun);
    for (const form of [this.work, this.entered]) form.discard();
    void this.toasts.success(`Permit No.${this.begun.permit_number} was submitted successfully.`);
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  };

  private earlierPages(): unknown[] {
    return [partOf('work', this.open.record), partOf('equipment', this.open.record)];
  }

  private async handIn(id: string, work: HighRiskWork): Promise<void> {
    const isDraft = [this.begun, this.open.record].every(({ permit_status }) => mayBeDraft(permit_status));
    // What was declared yesterday is declared anew; a full phone that dropped the page has forgotten what is worn.
    await this.leadBack({
      '/hrhvmenu': isDraft && isNearHighVoltage(this.open.record) ? nextToDo(this.distances()) : undefined,
      team: isDraft ? undeclared(this.team()) : undefined,
      work: refusals(this.work(), 'work', this.wizard.host)[0],
      equipment: refusals(this.entered(), 'equipment', this.wizard.host)[0],
    });
    await this.permits.updateRequestorPermitPPEAndSafetyMeasures(id, work);
    if (isDraft) await this.permits.updateRequestorPermitSubmission(id);
  }
}
