import { Component, computed, inject } from '@angular/core';
import { CiCmDetailsPage } from '../ci-cm-details/ci-cm-details.page';
import { OpenChecklistService, isToRead } from '../open-checklist';
import { InspectionComponent } from './inspection.component';

/** What can't be inspected any more is read, also where it is opened from the inspector's selection, which keeps it. */
@Component({
  selector: 'app-ci-cm-assess',
  imports: [CiCmDetailsPage, InspectionComponent],
  template: `
    @if (isToRead()) {
      <app-ci-cm-details />
    } @else {
      <app-inspection />
    }
  `,
})
export class CiCmAssessPage {
  private readonly open = inject(OpenChecklistService);
  protected readonly isToRead = computed(() => isToRead(this.open.current));
}
