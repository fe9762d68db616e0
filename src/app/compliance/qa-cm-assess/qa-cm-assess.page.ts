/*
 * Feeds the assessor's answers from the open checklist into the shared assessment screen and sends
 * them back. The draft begins with the stored answers, or with the bare questions if there are
 * none, and both buttons send its current content.
 */
import { Component, computed, inject } from '@angular/core';
import { assessmentDraft } from '../assessment-draft';
import { type Assessment, hasAnswers, readAssessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

/** The assessor answers the items, and can save the answers several times before submitting them. */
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
  /**
   * Computed, so that the draft's functions below read the current record and not the one from the
   * page's creation.
   */
  private readonly stored = computed(() => this.open.current.record.checklist_segment?.qa);
  protected readonly returned = computed(() => this.stored()?.revert_remark);

  protected readonly work = assessmentDraft({
    form: 'assessment',
    recordId: this.id,
    // The two sources complement each other: `OpenChecklistService` doesn't fetch the questions
    // for a record that already has the assessor's answers.
    fromRecord: () => {
      const stored = this.stored();
      return hasAnswers(stored) ? readAssessment(stored) : this.open.current.questions!;
    },
    hasSavedAnswers: () => hasAnswers(this.stored()),
    toSave: (assessment: Assessment) => ({
      _id: this.id,
      checklist_segment: { assessment: toSegments(assessment), summary_finding: assessment.summary },
    }),
    // Names the remark with which the assessment was returned as something that the draft depends
    // on.
    dependsOn: () => [this.returned()],
    canSaveUnchanged: true,
  });
  protected readonly save = () => this.checklists.updateAssessment(this.work.toSave());
  /**
   * Submitting sends the complete answers itself, so it doesn't need a save beforehand.
   */
  protected readonly submit = () => this.checklists.submitQaAssess(this.work.toSave());
}
