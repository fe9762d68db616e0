/*
 * Shows the equipment page of the work form and opens the measures step without sending anything.
 * The entries stay in the 'equipment' draft, which MeasuresPage reads and saves together with its
 * own page.
 */
import { Component, inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { WorkStepComponent } from './work-step.component';
import { workDraft } from '../wizard';

/** The team's protective equipment. The last step sends it. */
@Component({
  selector: 'app-hrpermit-equipment',
  imports: [WorkStepComponent],
  template: `<app-work-step page="equipment" savesLater [(form)]="entered" [go]="next" />`,
})
export class EquipmentPage {
  private readonly open = inject(OpenPermitService);
  protected readonly entered = workDraft('equipment');

  protected readonly next = () => this.open.openStep('measures');
}
