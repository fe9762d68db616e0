/*
 * Shows the recorded inspection of the open checklist in the shared reading component. The
 * sections are derived from the current record, and a notice joins them only when the user's list
 * is known to lack the checklist. An undefined `isOwn` shows no notice.
 */
import { Component, computed, inject } from '@angular/core';
import { ChecklistReadingComponent } from '../checklist-reading.component';
import { OpenChecklistService, isWithColleague } from '../open-checklist';
import { recordedInspection } from '../recorded-checklist';

/** A read-only inspection, beside the assessment that it checked. */
@Component({
  selector: 'app-ci-cm-details',
  imports: [ChecklistReadingComponent],
  template: `
    <app-checklist-reading [sections]="sections()">
      @if (isWithColleague(open.current)) {
        <section class="card centred">
          <p class="title">A colleague is inspecting this checklist</p>
          <p>Close it, and choose another one.</p>
        </section>
      }
    </app-checklist-reading>
  `,
})
export class CiCmDetailsPage {
  protected readonly open = inject(OpenChecklistService);
  /**
   * The template reaches only members of the class, so the imported function needs a field.
   */
  protected readonly isWithColleague = isWithColleague;
  protected readonly sections = computed(() => recordedInspection(this.open.current.record));
}
