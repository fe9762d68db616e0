import { Component, computed, inject, input, output } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { action } from '../core/ui/action';
import { addressQuery } from '../core/ui/address';
import type { FormIssue } from '../core/ui/form-issue';
import { MissingComponent } from '../core/ui/missing.component';
import { ToastsService } from '../core/ui/toasts.service';
import { PhotosService } from '../photos/photos.service';
import { ChecklistScreenComponent } from '../records/checklist-screen.component';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import type { AssessmentDraft } from './assessment-draft';
import { type Assessment, type PhotoRule, missing, openAnswers } from './assessment';
import { AssessmentComponent } from './assessment.component';
import type { CmAssessedSegment } from './checklist-record';
import { type Part, isCancelled, isSubmitted } from './checklist-status';
import { OpenChecklistService } from './open-checklist';

/**
 * The screen for an assessment, an inspection or a rework. `work` is its draft, and `save` and `submit` send it. Its content
 * stands above the segments, or below them if it is marked `below`. `unmet` says what is missing in the content, and `notice`
 * what the user has to know before submitting.
 */
@Component({
  selector: 'app-assessment-screen',
  imports: [AssessmentComponent, ChecklistScreenComponent, MissingComponent, RouterLink],
  template: `
    <app-checklist-screen heading="Assessment" [about]="open.name()">
      <ng-content />
      <app-assessment
        [by]="by()"
        [photoRule]="photoRule()"
        [seen]="seen()"
        [returned]="returned()"
        [(assessment)]="work().entries"
      >
        <ng-content select="[below]" />
      </app-assessment>
      <div class="footer" footer>
        @if (isOver()) {
          <a class="secondary" [routerLink]="home()" replaceUrl>Close</a>
        } @else {
          @if (notice()) {
            <p class="note centred">
              <b>{{ notice() }}</b>
            </p>
          }
          <app-missing [issue]="missing() ?? unanswered()" />
          <div class="pair">
            @if (save(); as save) {
              <button
                class="secondary"
                [disabled]="!!unmet() || !work().canSave() || !!photos.missing() || send.busy()"
                (click)="send(save)"
              >
                Save
              </button>
            }
            <button class="primary" [disabled]="!!missing() || send.busy()" (click)="send(submit(), true)">
              Submit
            </button>
          </div>
        }
      </div>
    </app-checklist-screen>
  `,
  styles: `
    /* Side by side even in large type, to leave room for the items. */
    .pair {
      grid-auto-flow: column;
      grid-template-columns: none;
      grid-auto-columns: 1fr;

      > button {
        padding-inline: 4px;
      }
    }
  `,
})
export class AssessmentScreenComponent<T extends Assessment> {
  protected readonly home = ownLanding(SIGN_IN_MODULES.compliance);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  protected readonly open = inject(OpenChecklistService);
  protected readonly photos = inject(PhotosService);

  readonly work = input.required<AssessmentDraft<T>>();
  readonly by = input.required<'QA' | 'CI' | 'Rework'>();
  readonly photoRule = input<PhotoRule>('as required');
  readonly seen = input<CmAssessedSegment[]>([]);
  readonly returned = input<string | null>();
  readonly unmet = input<FormIssue>();
  readonly notice = input('');
  readonly save = input<() => Promise<void>>();
  readonly submit = input.required<() => Promise<void>>();
  readonly submitted = output();

  private readonly part = computed(() => this.by().toUpperCase() as Part);
  private readonly isSaved = addressQuery('isEditingSavedChecklist');
  /** It is submitted or cancelled, for example on another phone, or by a request whose response was lost. */
  protected readonly isOver = computed(() => {
    const { checklist_status: status } = this.open.current.record;
    // An inspector can start a cancelled inspection again from the selection.
    const isRestart = this.by() === 'CI' && !this.isSaved();
    return isSubmitted(status, this.part()) || (isCancelled(status) && !isRestart);
  });
  protected readonly missing = computed(
    () => this.unmet() ?? missing(this.work().entries(), this.photoRule()) ?? this.photos.missing(),
  );
  protected readonly unanswered = computed(() => openAnswers(this.work().entries()));

  protected readonly send = action(async (call: () => Promise<void>, isLast = false) => {
    await this.open.submit({
      draft: this.work().entries,
      dependsOn: this.isOver,
      send: call,
      isDone: ({ record }) =>
        isLast ? isSubmitted(record.checklist_status, this.part()) : this.work().hasSavedAnswers(),
    });
    if (isLast) {
      this.work().entries.discard();
      this.submitted.emit();
      await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    } else {
      void this.open.refresh().catch(() => undefined);
    }
    void this.toasts.success();
  });
}
