/*
 * Shows the recorded assessment of the open checklist in the shared reading component, without any
 * actions of its own.
 */
import { Component, computed, inject } from '@angular/core';
import { ChecklistReadingComponent } from '../checklist-reading.component';
import { OpenChecklistService } from '../open-checklist';
import { recordedAssessment } from '../recorded-checklist';

/** A read-only assessment, for its assessor and for inspectors. */
@Component({
  selector: 'app-qa-cm-details',
  imports: [ChecklistReadingComponent],
  template: `<app-checklist-reading [sections]="sections()" />`,
})
export class QaCmDetailsPage {
  private readonly checklist = inject(OpenChecklistService).record;
  /**
   * The record is undefined until the checklist has loaded, so this page may be shown only after
   * that.
   */
  protected readonly sections = computed(() => recordedAssessment(this.checklist()!));
}
