import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ToastsService } from '../../core/ui/toasts.service';
import type { PageId } from '../../high-risk-work/items';
import { refusals } from '../../high-risk-work/rules';
import { additionsToSend } from '../../high-risk-work/stored-work';
import { OpenPermitService } from '../../permits/open-permit';
import { ChangeRequestsService } from '../change-requests.service';
import { WorkStepComponent, wizard, workEntries } from '../hrpermit/work-step.component';

/** The last step of a change request: it sends all the work that is added, and hands the request in. */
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
  private readonly wizard = wizard();
  protected readonly entered = workEntries('equipment');

  protected readonly submit = async () => {
    const { host, record } = this.wizard;
    // Whoever comes here by the address may have left out a page.
    for (const page of ['work', 'equipment'] satisfies PageId[]) {
      const [gap] = refusals(this.entered(), page, host);
      if (!gap) continue;
      void this.toasts.warning(gap.text);
      return this.open.goOn(page);
    }
    const work = additionsToSend(this.entered());
    await this.changes.updateDraftRequestorPermitModification(record, [
      { permit_change_form_type: 4, permit_form_work_type_high_risk: work },
    ]);
    await this.changes.createPermitModificationChangeRequest(record);
    this.entered.sent();
    void this.toasts.success(`Permit No.${this.open.record.permit_number} was submitted successfully.`);
    await this.router.navigateByUrl('/requester', { replaceUrl: true });
  };
}
