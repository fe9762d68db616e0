import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { UserError, failureText } from '../../core/api/failure';
import { ToastsService } from '../../core/ui/toasts.service';
import { refusals } from '../../high-risk-work/rules';
import { equipmentToSave } from '../../high-risk-work/stored-work';
import type { WorkForm } from '../../high-risk-work/work-form';
import { OpenPermitService } from '../../permits/open-permit';
import { PhotosService } from '../../photos/photos.service';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { WorkStepComponent, wizard, workEntries, workToSave } from './work-step.component';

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
  private readonly draft = this.open.record;
  private readonly permits = inject(HighRiskPermitsService);
  private readonly photos = inject(PhotosService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
  private readonly toSave = workToSave(equipmentToSave);
  private readonly wizard = wizard();
  protected readonly entered = workEntries('equipment');
  private saved?: WorkForm;

  protected readonly submit = async () => {
    const { _id, permit_number } = this.draft;
    // A full phone that dropped the page has forgotten what is worn.
    const [gap] = refusals(this.entered(), 'equipment', this.wizard.host);
    if (gap) {
      void this.toasts.warning(gap.text);
      return this.open.goOn('equipment');
    }
    if (this.draft.permit_status === 'DRAFT') await this.handIn(_id);
    else await this.save();
    this.entered.sent();
    void this.toasts.success(`Permit No.${permit_number} was submitted successfully.`);
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  };

  private async handIn(permitId: string): Promise<void> {
    try {
      await this.save();
      await this.permits.updateRequestorPermitSubmission(permitId);
    } catch (thrown) {
      // An earlier try may have handed it in, and others have gone on with it since.
      await this.open.readAgain().catch(() => undefined);
      if (this.open.record.permit_status === 'DRAFT') throw thrown;
    }
  }

  /** Once: where only the submission's answer got lost, the permit is no draft any more. */
  private async save(): Promise<void> {
    const { _id, permit_number } = this.draft;
    const entered = this.entered();
    if (this.saved === entered) return;
    try {
      await this.permits.updateRequestorPermitPPEAndSafetyMeasures(_id, await this.toSave(entered));
    } catch (thrown) {
      throw new UserError(`Permit No.${permit_number} was failed to be submitted!!! ${failureText(thrown)}`);
    }
    this.saved = entered;
    this.photos.saved();
  }
}
