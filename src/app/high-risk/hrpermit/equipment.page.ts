import { Component, inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { WorkStepComponent } from './work-step.component';
import { workEntries } from '../wizard';

/** What the team wears. The last step sends it. */
@Component({
  selector: 'app-hrpermit-equipment',
  imports: [WorkStepComponent],
  template: `<app-work-step page="equipment" savesLater [(form)]="entered" [go]="next" />`,
})
export class EquipmentPage {
  private readonly open = inject(OpenPermitService);
  protected readonly entered = workEntries('equipment');

  protected readonly next = () => this.open.openStep('measures');
}
