/*
 * Lists the assessments it is given, collects the ticked ids, and posts them in one request when
 * the inspector presses "Done". Ticking changes only the local selection, so leaving the dialog
 * without "Done" stores nothing. The order in `choose` matters: the request settles first, then
 * the dialog closes, and the message comes last.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject, input, signal } from '@angular/core';
import { toggled } from '../../core/toggled';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { DialogsService } from '../../core/ui/dialogs.service';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ToastsService } from '../../core/ui/toasts.service';
import type { CmCompletedAssessmentRow } from '../checklist-record';
import { ChecklistCmService } from '../checklist-cm.service';

/** A dialog in which the inspector selects assessments to inspect. It closes once the server has stored the selection. */
@Component({
  selector: 'app-select-qas',
  imports: [DateTextPipe, ScreenComponent, TitleCasePipe],
  template: `
    <app-screen heading="Select QAs">
      @for (assessment of data(); track assessment._id) {
        <label class="card row">
          <span>
            <span class="title">Id No: {{ assessment.checklist_number }}</span>
            <span class="note">QA Name: {{ assessment.qa_assessor_user?.full_name | titlecase }}</span>
            <span class="note">
              Created: <time>{{ assessment.created_at | dateText }}</time>
            </span>
          </span>
          <input type="checkbox" (change)="toggle(assessment._id)" />
        </label>
      } @empty {
        <p class="card">No items found</p>
      }
      <div class="footer" footer>
        <button class="primary" [disabled]="choose.busy()" (click)="choose()">Done</button>
      </div>
    </app-screen>
  `,
})
export class SelectQasComponent {
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  private readonly toasts = inject(ToastsService);
  readonly data = input<CmCompletedAssessmentRow[]>([]);
  /**
   * The ids of the ticked assessments. It starts empty, just as the checkboxes start unticked.
   */
  private readonly chosen = signal<readonly string[]>([]);

  protected toggle(id: string): void {
    // The checkboxes aren't bound to `chosen`. The two agree because each change event toggles
    // exactly one id.
    this.chosen.update((chosen) => toggled(chosen, id));
  }

  protected readonly choose = action(async () => {
    // Read once, so that ticking during the request can't change what the later steps decide.
    const chosen = this.chosen();
    // The request is sent for an empty selection too. The copy turns the readonly array into an
    // ordinary one.
    const saved = this.checklists.postSelectedQas([...chosen]);
    // With nothing selected, the dialog closes even if the request fails.
    await (chosen.length ? saved : saved.catch(() => undefined));
    // Not reached if storing a non-empty selection fails, so the dialog stays open with its ticks
    // and "Done" can be pressed again.
    await this.dialogs.close();
    if (chosen.length) void this.toasts.success('Added to "Filter QA"');
  });
}
