import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { ToastsService } from '../core/ui/toasts.service';
import { PhotosService } from '../photos/photos.service';
import { ChecklistScreenComponent } from '../records/checklist-screen.component';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import type { AssessmentEntries } from './assessment-entries';
import { type Assessment, type PhotoRule, missing, openAnswers } from './assessment';
import { AssessmentComponent } from './assessment.component';
import type { CmAssessedSegment } from './checklist-record';
import { type ListedFor, isCancelled, isOpen } from './checklist-status';
import { OpenChecklistService } from './open-checklist';
import { recordedProgress } from './recorded-checklist';

/**
 * The screen on which a site is assessed, inspected or reworked: `work` is what is entered, `save` and `submit` send it.
 * What stands above the segments is put inside, `below` them what is marked so; `unmet` says what of it still lacks.
 */
@Component({
  selector: 'app-assessment-screen',
  imports: [AssessmentComponent, ChecklistScreenComponent],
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
        @if (missing() || unanswered(); as told) {
          <p class="note centred">{{ told }}</p>
        }
        <div class="pair">
          @if (save(); as save) {
            <button
              class="secondary"
              [disabled]="unmet() || !work().isChanged() || photos.busy() || send.busy()"
              (click)="send(save)"
            >
              Save
            </button>
          }
          <button
            class="primary"
            [disabled]="missing() || photos.busy() || send.busy()"
            (click)="send(submit(), true)"
          >
            Submit
          </button>
        </div>
      </div>
    </app-checklist-screen>
  `,
  styles: `
    /* Side by side in large type too: the room is for the items. */
    .pair {
      grid-auto-flow: column;
      grid-template-columns: none;
      grid-auto-columns: 1fr;
    }
  `,
})
export class AssessmentScreenComponent<T extends Assessment> {
  private readonly home = ownLanding(SIGN_IN_MODULES.compliance);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  protected readonly open = inject(OpenChecklistService);
  protected readonly photos = inject(PhotosService);

  readonly work = input.required<AssessmentEntries<T>>();
  readonly by = input.required<'QA' | 'CI' | 'Rework'>();
  readonly photoRule = input<PhotoRule>('as required');
  readonly seen = input<CmAssessedSegment[]>([]);
  readonly returned = input<string | null>();
  readonly unmet = input('');
  readonly save = input<() => Promise<void>>();
  readonly submit = input.required<() => Promise<void>>();

  protected readonly missing = computed(
    () => this.unmet() || missing(this.work().entries(), this.photoRule()),
  );
  protected readonly unanswered = computed(() => openAnswers(this.work().entries()));

  protected readonly send = action(async (call: () => Promise<void>, isLast = false) => {
    const isDone = () => this.work().isStored() && (!isLast || this.isHandedIn());
    const { entries: entered } = this.work();
    await this.open.asSeen(call, { tell: recordedProgress, isDone, entered });
    if (isLast) {
      this.work().entries.sent();
      await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    } else {
      void this.open.readAgain().catch(() => undefined);
    }
    void this.toasts.success();
  });

  /** It may have been accepted since. */
  private isHandedIn(): boolean {
    const { checklist_status: status } = this.open.present.record;
    return !isOpen(status, this.by() as ListedFor) && !isCancelled(status);
  }
}
