/*
 * Shows the details of the open checklist above a form for the rework, and sends what was entered.
 * The open checklist supplies the record and the questions, and the template and submit share the
 * answers through work.
 */
import { Component, computed, inject } from '@angular/core';
import { RecordSectionsComponent } from '../../permits/record-sections.component';
import { assessing } from '../assessing';
import { toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';
import { recordedChecklist } from '../recorded-checklist';
import { SiteAssessmentComponent } from '../site-assessment.component';

/** Whoever caused a fault shows that it is mended: every answer needs its photo. */
@Component({
  selector: 'app-rework',
  imports: [RecordSectionsComponent, SiteAssessmentComponent],
  template: `
    <app-site-assessment by="Rework" photoRule="always" [work]="work" [submit]="submit">
      <app-record-sections [sections]="about()" />
    </app-site-assessment>
  `,
})
export class ReworkComponent {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  /**
   * Read once, when the component is created: a record that replaces this one later isn't picked
   * up.
   */
  private readonly checklist = this.open.present.record;
  protected readonly about = computed(() => [recordedChecklist(this.checklist)]);

  protected readonly work = assessing({
    form: 'rework',
    record: this.checklist,
    // No stored answers are ever offered, so the questions from begin are the only content given
    // here.
    stored: () => undefined,
    begin: () => this.open.present.asked!,
    toSave: (assessment) => ({
      _id: this.checklist._id,
      checklist_segment: { assessment: toSegments(assessment) },
    }),
  });
  /**
   * An arrow function, so that this stays bound when the template passes it on.
   */
  protected readonly submit = () =>
    this.checklists.updateReworkAssessment(
      this.checklist._id,
      this.work.toSave().checklist_segment.assessment,
    );
}
