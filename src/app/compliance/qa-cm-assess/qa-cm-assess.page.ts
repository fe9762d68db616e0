import { Component, computed, inject } from '@angular/core';
import { assessmentEntries } from '../assessment-entries';
import { type Assessment, hasAnswers, readAssessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

/** The assessor answers item by item, saves as often as he wants, and submits. */
@Component({
  selector: 'app-qa-cm-assess',
  imports: [AssessmentScreenComponent],
  template: `
    <app-assessment-screen by="QA" [work]="work" [returned]="returned()" [save]="save" [submit]="submit" />
  `,
})
export class QaCmAssessPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  private readonly id = this.open.current.record._id;
  private readonly stored = computed(() => this.open.current.record.checklist_segment?.qa);
  protected readonly returned = computed(() => this.stored()?.revert_remark);

  protected readonly work = assessmentEntries({
    form: 'assessment',
    record: this.id,
    begin: () => {
      const stored = this.stored();
      return hasAnswers(stored) ? readAssessment(stored) : this.open.current.asked!;
    },
    isBegun: () => hasAnswers(this.stored()),
    toSave: (assessment: Assessment) => ({
      _id: this.id,
      checklist_segment: { assessment: toSegments(assessment), summary_finding: assessment.summary },
    }),
    state: () => [this.returned()],
    savesUntouched: true,
  });
  protected readonly save = () => this.checklists.updateAssessment(this.work.toSave());
  protected readonly submit = () => this.checklists.submitQaAssess(this.work.toSave());
}
