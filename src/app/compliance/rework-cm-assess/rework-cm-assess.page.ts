import { Component, computed, effect, inject, untracked } from '@angular/core';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { assessmentEntries } from '../assessment-entries';
import { toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { isHandedIn } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';
import { recordedChecklist } from '../recorded-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

/** Whoever caused a fault shows that it is mended: every answer needs its photo. */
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
  private readonly id = this.open.present.record._id;
  protected readonly about = computed(() => [recordedChecklist(this.open.present.record)]);

  protected readonly work = assessmentEntries({
    form: 'rework',
    record: this.id,
    begin: () => this.open.present.asked!,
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
    // When the checklist comes back, all is answered anew, also where nobody has heard that it was handed in.
    effect(() => {
      if (isHandedIn(this.open.present.record.checklist_status, 'REWORK')) {
        untracked(() => this.work.entries.forget());
      }
    });
  }
}
