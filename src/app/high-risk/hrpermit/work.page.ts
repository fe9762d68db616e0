/*
 * Shows the kinds of work and, unlike the equipment step, saves them at once. The entries live in
 * the 'work' draft, which MeasuresPage reads again to look for gaps before it submits.
 */
import { Component, inject } from '@angular/core';
import { HOSTS } from '../../high-risk-work/hosts';
import { categoriesToSave } from '../../high-risk-work/stored-work';
import { OpenPermitService } from '../../permits/open-permit';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { WorkStepComponent } from './work-step.component';
import { saveWork, wizard, workDraft } from '../wizard';

/** The kinds of work that the permit is for. */
@Component({
  selector: 'app-hrpermit-work',
  imports: [WorkStepComponent],
  template: `<app-work-step page="work" [(form)]="entered" [go]="next" />`,
})
export class WorkPage {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(HighRiskPermitsService);
  protected readonly entered = workDraft('work');
  private readonly save = saveWork(this.entered, categoriesToSave, (id, work) =>
    this.permits.updateRequestorHRWorkType(id, work),
  );

  /**
   * Applies only when a permit is being edited, not to a new one or to a change request.
   */
  constructor() {
    if (wizard().host === HOSTS.edit) this.entered.announceCorrection();
  }

  /**
   * The reload comes before the next step, so that the later pages start from the work as it was
   * saved.
   */
  protected readonly next = async () => {
    await this.save();
    await this.open.refresh();
    await this.open.openStep('equipment');
  };
}
