import { Component, computed, inject } from '@angular/core';
import { hasAnswers } from '../assessment';
import { isCancelled, isHandedIn } from '../checklist-status';
import { CiCmDetailsPage } from '../ci-cm-details/ci-cm-details.page';
import { OpenChecklistService } from '../open-checklist';
import { InspectionComponent } from './inspection.component';

/**
 * What was handed in, or a colleague is at, is only read, also where it is opened from the inspector's selection, which
 * keeps it. An inspection that was cancelled is begun anew from there.
 */
@Component({
  selector: 'app-ci-cm-assess',
  imports: [CiCmDetailsPage, InspectionComponent],
  template: `
    @if (isOnlyRead()) {
      <app-ci-cm-details />
    } @else {
      <app-inspection />
    }
  `,
})
export class CiCmAssessPage {
  private readonly open = inject(OpenChecklistService);
  protected readonly isOnlyRead = computed(() => {
    const { record, row } = this.open.present;
    const { checklist_segment, checklist_status: status } = record;
    const isOwn = !!row && !isHandedIn(status, 'CI');
    return hasAnswers(checklist_segment?.ci) && !isOwn && !status.startsWith('QA') && !isCancelled(status);
  });
}
