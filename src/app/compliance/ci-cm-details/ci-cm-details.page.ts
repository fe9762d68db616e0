import { Component, computed, inject } from '@angular/core';
import { ChecklistReadingComponent } from '../checklist-reading.component';
import { OpenChecklistService } from '../open-checklist';
import { recordedInspection } from '../recorded-checklist';

/** A read-only inspection, beside the assessment that it checked. */
@Component({
  selector: 'app-ci-cm-details',
  imports: [ChecklistReadingComponent],
  template: `<app-checklist-reading [sections]="sections()" />`,
})
export class CiCmDetailsPage {
  private readonly checklist = inject(OpenChecklistService).record;
  protected readonly sections = computed(() => recordedInspection(this.checklist()!));
}
