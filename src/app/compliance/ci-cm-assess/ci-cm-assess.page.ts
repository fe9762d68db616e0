import { Component, computed, inject } from '@angular/core';
import { CiCmDetailsPage } from '../ci-cm-details/ci-cm-details.page';
import { OpenChecklistService, isToRead } from '../open-checklist';
import { InspectionComponent } from './inspection.component';

/** The form of an inspection. If it can't be edited any more, it is read-only: the inspector's selection still lists it. */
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
