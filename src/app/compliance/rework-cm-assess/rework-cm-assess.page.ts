import { Component, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { assessmentEntries } from '../assessment-entries';
import { type Assessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { isHandedIn } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';
import { recordedChecklist } from '../recorded-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

/** The contractor shows that each fault is fixed: every answer needs its photo. */
@Component({
  selector: 'app-rework-cm-assess',
  imports: [RecordSectionsComponent, AssessmentScreenComponent],
  template: `
    <app-assessment-screen by="Rework" photoRule="always" [work]="work" [submit]="submit">
      <app-record-sections [sections]="about()" />
    </app-assessment-screen>
  `,
})
export class ReworkCmAssessPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  private readonly id = this.open.current.record._id;
  protected readonly about = computed(() => [recordedChecklist(this.open.current.record)]);
  private readonly isSubmitted = computed(() =>
    isHandedIn(this.open.current.record.checklist_status, 'REWORK'),
  );
  /** The items to rework. After they were submitted the server may list none, but a kept draft still needs its own. */
  private readonly asked = linkedSignal<Assessment, Assessment>({
    source: () => this.open.current.asked!,
    computation: (asked, before) => (before && this.isSubmitted() ? before.value : asked),
  });

  protected readonly work = assessmentEntries({
    form: 'rework',
    record: this.id,
    begin: this.asked,
    isBegun: () => false,
    isNeverShown: true,
    toSave: (assessment) => ({
      _id: this.id,
      checklist_segment: { assessment: toSegments(assessment) },
    }),
  });
  protected readonly submit = () =>
    this.checklists.updateReworkAssessment(this.id, this.work.toSave().checklist_segment.assessment);

  constructor() {
    // If the rework is returned, its sender answers it again. A draft that was never sent is kept for that: a colleague has
    // submitted the rework.
    effect(() => {
      if (this.isSubmitted() && this.work.entries.isUnconfirmed())
        untracked(() => this.work.entries.discard());
    });
  }
}
