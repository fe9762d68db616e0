/*
 * Lets an inspector answer the items of an assessment and choose a verifier, with the assessor's
 * findings shown for comparison. The open record is split into the two roles' answers: the
 * assessor's are only displayed, while the inspector's fill a draft. The assessment screen edits
 * that draft and calls save or submit, both of which send what the draft's toSave builds.
 */
import { Component, computed, inject } from '@angular/core';
import { issueAt } from '../../core/ui/form-issue';
import { type Person, presentIn } from '../../people/person';
import { PersonSearchComponent } from '../../people/person-search.component';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { assessmentDraft } from '../assessment-draft';
import {
  type Assessment,
  hasAnswers,
  partOf,
  readAssessment,
  withoutAnswers,
  toSegments,
} from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { isCancelled } from '../checklist-status';
import { OpenChecklistService, isToRead } from '../open-checklist';
import { AssessmentScreenComponent } from '../assessment-screen.component';
import { findings } from '../recorded-checklist';

/**
 * The verifier is part of the draft, next to the answers, but is sent in a different place of the
 * request.
 */
interface Inspection extends Assessment {
  /** The person who checks the inspection. */
  verifier?: Person;
}

/** The inspector answers the same items again. The assessor's answers and photos are shown beside them. */
@Component({
  selector: 'app-inspection',
  imports: [AssessmentScreenComponent, PersonSearchComponent, RecordSectionsComponent],
  template: `
    <app-assessment-screen
      by="CI"
      [work]="work"
      [seen]="seen()"
      [returned]="hasOwnAnswers() ? stored().ci?.revert_remark : null"
      [unmet]="work.entries().verifier ? undefined : NO_VERIFIER"
      [save]="save"
      [submit]="submit"
    >
      @if (!hasVerifier || !hasOwnAnswers()) {
        <section class="card">
          <app-person-search
            keepsText
            label="Verifier"
            [find]="findVerifier"
            [person]="work.entries().verifier"
            (personChange)="chooseVerifier($event)"
          />
        </section>
      }
      <app-record-sections below [sections]="[summary()]" />
    </app-assessment-screen>
  `,
})
export class InspectionComponent {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  /**
   * Read once, when the component is created. hasVerifier is derived from it and stays the same
   * afterwards, so a search field that was shown at first doesn't disappear after the first save.
   */
  private readonly checklist = this.open.current.record;
  protected readonly NO_VERIFIER = issueAt('Verifier');
  /**
   * The empty object lets a record without any findings be read like the others, with qa and ci
   * undefined.
   */
  protected readonly stored = computed(() => this.open.current.record.checklist_segment ?? {});
  /** Whether the record has this inspector's answers, not those of another inspector or of a cancelled inspection. */
  protected readonly hasOwnAnswers = () => {
    const { record, isOwn } = this.open.current;
    // All three conditions are needed. With the status "CI CANCELLED", for example, stored answers
    // don't count even if they are the inspector's own.
    return !!isOwn && !isCancelled(record.checklist_status) && hasAnswers(this.stored().ci);
  };
  protected readonly summary = computed(() =>
    findings('QA Summary of Findings', this.stored().qa?.summary_finding),
  );
  protected readonly seen = computed(() =>
    presentIn(this.open.current.record.qaci_checklist_assessment).map((segment) => partOf(segment, 'qa')),
  );

  /** A saved inspection keeps its verifier, so the field is hidden. It is shown if the record has lost the verifier. */
  protected readonly hasVerifier =
    this.hasOwnAnswers() && !!this.checklist.checklist_team_members?.ci?.verifier_id;

  /**
   * The initializer reads hasOwnAnswers at once, so that field must stay declared above this one.
   */
  protected readonly work = assessmentDraft<Inspection>({
    form: 'inspection',
    recordId: this.checklist._id,
    // Stored answers that aren't the inspector's own are dropped, together with their summary and
    // verifier, and only the questions remain. In the other cases the record is read as it is: a
    // first inspection has no answers in it, so its items start open.
    fromRecord: () => {
      const { qaci_checklist_assessment, checklist_segment, checklist_team_members } =
        this.open.current.record;
      const assessment = presentIn(qaci_checklist_assessment).map((segment) => partOf(segment, 'ci'));
      if (hasAnswers(checklist_segment?.ci) && !this.hasOwnAnswers()) return withoutAnswers(assessment);
      return {
        ...readAssessment({ assessment, summary_finding: checklist_segment?.ci?.summary_finding }),
        verifier: checklist_team_members?.ci?.verifier_id ?? undefined,
      };
    },
    hasSavedAnswers: this.hasOwnAnswers,
    dependsOn: () => [this.stored().ci?.revert_remark, isToRead(this.open.current)],
    // The verifier and the summary are taken out first, which leaves the segments for toSegments.
    // A missing summary is sent as null and a missing verifier as an empty id, so the body has the
    // same shape at each save.
    toSave: ({ verifier, summary, ...assessment }) => ({
      _id: this.checklist._id,
      checklist_segment: { assessment: toSegments(assessment), summary_finding: summary ?? null },
      checklist_team_members: { ci: { verifier_id: verifier?._id ?? '', verifier_image_url: '' } },
    }),
  });
  /**
   * An arrow function keeps its this when the template hands it to the assessment screen, as do
   * submit and findVerifier. The body is built at the moment of the call, from the draft as it is
   * then.
   */
  protected readonly save = () => this.checklists.updateCiAssessment(this.work.toSave());
  protected readonly submit = () => this.checklists.submitCiAssess(this.work.toSave());

  protected readonly findVerifier = (text: string) =>
    this.checklists.searchVerifier(this.checklist._id, text);

  /**
   * Storing the person in the draft lets the unmet condition in the template and the body to send
   * read the same value.
   */
  protected chooseVerifier(verifier: Person | undefined): void {
    this.work.entries.patch({ verifier });
  }
}
