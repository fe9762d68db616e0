import { Component, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { FormDraftsService, REWORK } from '../../core/session/form-drafts.service';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { assessmentDraft } from '../assessment-draft';
import { type Assessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { isSubmitted } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';
import { recordedChecklist } from '../recorded-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

/** The contractor reports that the faults are corrected. Every segment with an answer needs a photo. */
@Component({
  selector: 'app-rework-cm-assess',
  imports: [RecordSectionsComponent, AssessmentScreenComponent],
  template: `
    <app-assessment-screen
      by="Rework"
      photoRule="always"
      [notice]="notice()"
      [work]="work"
      [submit]="submit"
      (submitted)="rememberSubmission()"
    >
      <app-record-sections [sections]="about()" />
    </app-assessment-screen>
  `,
})
export class ReworkCmAssessPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly open = inject(OpenChecklistService);
  private readonly id = this.open.current.record._id;
  private readonly status = computed(() => this.open.current.record.checklist_status);
  protected readonly about = computed(() => [recordedChecklist(this.open.current.record)]);
  private readonly isSubmitted = computed(() => isSubmitted(this.status(), 'REWORK'));
  /** The items to rework. Once the rework is submitted, the server may list none, but a stored draft still needs them. */
  private readonly questions = linkedSignal<Assessment, Assessment>({
    source: () => this.open.current.questions!,
    computation: (questions, before) => (before && this.isSubmitted() ? before.value : questions),
  });

  private readonly submissionKey = this.formDrafts.storageKey('rework-submitted', this.id);
  /**
   * The server never sends the answers of a rework, nor whether a colleague has submitted it: after it was returned, its status may
   * be the same as before. Only a phone that has submitted it, or has shown it as submitted, knows that.
   */
  private readonly wasSubmitted = computed(
    () => this.status() === 'REWORK REVERTED' || !!this.formDrafts.read(this.submissionKey),
  );
  protected readonly notice = computed(() =>
    this.wasSubmitted()
      ? 'This rework was submitted before. "Submit" replaces all of it.'
      : 'If a colleague has submitted this rework before, "Submit" replaces all of it.',
  );

  protected readonly work = assessmentDraft({
    form: REWORK,
    recordId: this.id,
    fromRecord: this.questions,
    hasSavedAnswers: () => false,
    isWriteOnly: true,
    dependsOn: this.wasSubmitted,
    toSave: (assessment) => ({
      _id: this.id,
      checklist_segment: { assessment: toSegments(assessment) },
    }),
  });
  protected readonly submit = () =>
    this.checklists.updateReworkAssessment(this.id, this.work.toSave().checklist_segment.assessment);

  constructor() {
    // Deletes a draft that was sent without a response, and has arrived: if the rework is returned, it starts without answers.
    // A draft that was never sent is kept, because a colleague has submitted the rework.
    effect(() => {
      if (this.isSubmitted() && this.work.entries.isUnconfirmed())
        untracked(() => this.work.entries.discard());
    });
    effect(() => {
      if (this.isSubmitted()) this.rememberSubmission();
    });
  }

  protected rememberSubmission(): void {
    this.formDrafts.write(this.submissionKey, { value: true });
  }
}
