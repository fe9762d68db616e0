import { Component, inject } from '@angular/core';
import { hasAnswers } from '../assessment';
import { isOpen } from '../checklist-status';
import { CiCmDetailsPage } from '../ci-cm-details/ci-cm-details.page';
import { OpenChecklistService } from '../open-checklist';
import { InspectionComponent } from './inspection.component';

/**
 * What was handed in is only read, also where it is opened from the inspector's selection, which keeps it. An inspection
 * that was cancelled is begun anew from there.
 */
@Component({
  selector: 'app-ci-cm-assess',
  imports: [CiCmDetailsPage, InspectionComponent],
  template: `
    @if (isHandedIn) {
      <app-ci-cm-details />
    } @else {
      <app-inspection />
    }
  `,
})
export class CiCmAssessPage {
  private readonly checklist = inject(OpenChecklistService).present.record;
  protected readonly isHandedIn =
    hasAnswers(this.checklist.checklist_segment?.ci) &&
    !isOpen(this.checklist.checklist_status, 'CI') &&
    !/^QA|CANCELLED$/.test(this.checklist.checklist_status);
}
