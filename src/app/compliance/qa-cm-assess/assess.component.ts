/*
 * Connects the shared assessment form to the open checklist for the assessor. `work` holds the
 * answers and turns them into the server's format, and `save` and `submit` send that same content
 * through different calls.
 */
import { Component, computed, inject } from '@angular/core';
import { assessing } from '../assessing';
import { type Assessment, readAssessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';
import { SiteAssessmentComponent } from '../site-assessment.component';

/** The assessor answers item by item, saves as often as he wants, and submits. */
@Component({
  selector: 'app-assess',
  imports: [SiteAssessmentComponent],
  template: `
    <app-site-assessment by="QA" [work]="work" [returned]="returned()" [save]="save" [submit]="submit" />
  `,
})
export class AssessComponent {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  private readonly checklist = this.open.present.record;
  /**
   * Follows the open record, unlike `checklist`, which is read once when the component is created.
   */
  protected readonly returned = computed(() => this.open.record()?.checklist_segment?.qa?.revert_remark);

  protected readonly work = assessing({
    form: 'assessment',
    record: this.checklist,
    stored: ({ checklist_segment }) => checklist_segment?.qa,
    begin: () => {
      const stored = this.checklist.checklist_segment?.qa;
      // An assessment that is absent or has an empty list counts as not begun, and the form then
      // starts from `asked`.
      return stored?.assessment?.length ? readAssessment(stored) : this.open.present.asked!;
    },
    // Sends only the id and the assessor's part, with `summary` renamed to `summary_finding`.
    toSave: (assessment: Assessment) => ({
      _id: this.checklist._id,
      checklist_segment: { assessment: toSegments(assessment), summary_finding: assessment.summary },
    }),
    savesUntouched: true,
  });
  protected readonly save = () => this.checklists.updateAssessment(this.work.toSave());
  protected readonly submit = () => this.checklists.submitQaAssess(this.work.toSave());
}
