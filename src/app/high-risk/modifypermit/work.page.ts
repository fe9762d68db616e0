import { Component, inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { WorkStepComponent } from '../hrpermit/work-step.component';
import { workDraft } from '../wizard';

/** The work that a change request adds, if any. The last step sends it. */
@Component({
  selector: 'app-modifypermit-work',
  imports: [WorkStepComponent],
  template: `<app-work-step page="work" savesLater [(form)]="entered" [go]="next" />`,
})
export class ChangeWorkPage {
  private readonly open = inject(OpenPermitService);
  protected readonly entered = workDraft('work');

  protected readonly next = () => {
    this.entered.update((form) => ({ ...form, isBegun: true }));
    return this.open.openStep('equipment');
  };
}
