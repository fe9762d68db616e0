import { Component, inject } from '@angular/core';
import { type Person, presentIn } from '../../people/person';
import { PersonSearchComponent } from '../../people/person-search.component';
import { assessmentEntries } from '../assessment-entries';
import { type Assessment, hasAnswers, partOf, readAssessment, toSegments } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';

interface Inspection extends Assessment {
  /** Who checks it. */
  verifier?: Person;
}

/** The inspector answers the assessor's items again, beside his answers and photos. */
@Component({
  selector: 'app-inspection',
  imports: [PersonSearchComponent, AssessmentScreenComponent],
  template: `
    <app-assessment-screen
      by="CI"
      [work]="work"
      [seen]="seen"
      [returned]="stored?.revert_remark"
      [unmet]="work.entries().verifier ? '' : 'The verifier is missing'"
      [save]="save"
      [submit]="submit"
    >
      @if (!hasVerifier) {
        <section class="card">
          <app-person-search
            label="Verifier"
            [find]="findVerifier"
            [person]="work.entries().verifier"
            (personChange)="chooseVerifier($event)"
          />
        </section>
      }
      <section below class="card">
        <h2 class="title">QA Summary of Findings</h2>
        <p>{{ checklist.checklist_segment?.qa?.summary_finding || '-' }}</p>
      </section>
    </app-assessment-screen>
  `,
})
export class InspectionComponent {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  protected readonly checklist = this.open.present.record;
  protected readonly stored = this.checklist.checklist_segment?.ci;
  protected readonly seen = presentIn(this.checklist.qaci_checklist_assessment).map((segment) =>
    partOf(segment, 'qa'),
  );

  /** Whoever was to check a saved inspection stays, unless he is gone. */
  protected readonly hasVerifier =
    hasAnswers(this.stored) && !!this.checklist.checklist_team_members?.ci?.verifier_id;

  protected readonly work = assessmentEntries<Inspection>({
    form: 'inspection',
    record: this.checklist._id,
    begin: () => {
      const { qaci_checklist_assessment, checklist_segment, checklist_team_members } =
        this.open.present.record;
      return {
        ...readAssessment({
          assessment: presentIn(qaci_checklist_assessment).map((segment) => partOf(segment, 'ci')),
          summary_finding: checklist_segment?.ci?.summary_finding,
        }),
        verifier: checklist_team_members?.ci?.verifier_id ?? undefined,
      };
    },
    isBegun: () => hasAnswers(this.open.present.record.checklist_segment?.ci),
    toSave: ({ verifier, summary, ...assessment }) => ({
      _id: this.checklist._id,
      checklist_segment: { assessment: toSegments(assessment), summary_finding: summary ?? null },
      checklist_team_members: { ci: { verifier_id: verifier?._id ?? '', verifier_image_url: '' } },
    }),
  });
  protected readonly save = () => this.checklists.updateCiAssessment(this.work.toSave());
  protected readonly submit = () => this.checklists.submitCiAssess(this.work.toSave());

  protected readonly findVerifier = (text: string) =>
    this.checklists.searchVerifier(this.checklist._id, text);

  protected chooseVerifier(verifier: Person | undefined): void {
    this.work.entries.update((inspection) => ({ ...inspection, verifier }));
  }
}
