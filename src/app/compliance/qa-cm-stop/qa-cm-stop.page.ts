import { Component, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { Failure, Aborted, UserError } from '../../core/api/failure';
import { START_STOP_TIMEOUT, bestEffort } from '../../core/api/timeouts';
import { NetworkService } from '../../core/device/network.service';
import { action } from '../../core/ui/action';
import { addressQuery } from '../../core/ui/address';
import { DialogsService } from '../../core/ui/dialogs.service';
import { formDraft } from '../../core/ui/form-draft';
import { DOUBLE_TAP_TIME } from '../../core/ui/hold-taps';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { whenChanged } from '../../core/ui/when-changed';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { readAssessment } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { type StopWork, isStopped } from '../checklist-status';
import { QuestionsErrorComponent } from '../questions-error.component';
import { type OpenChecklist, OpenChecklistService } from '../open-checklist';
import { questionSections } from '../recorded-checklist';
import { RemarkComponent } from './remark.component';

/*
 * The user orders to stop the work on site, to resume it, or with "Next" to stop it permanently. Only the server knows whether
 * work is stopped, and its response may be late or lost. So from the moment an order is sent, the status is unknown. It is
 * known again once the server has accepted the order, or once the checklist has been reloaded after the order's outcome.
 *
 * Example: the Quality Assessor stops the work while the checklist is being reloaded. The response to the reload may still say
 * that work goes on: it was requested before the order, so it is ignored. The server accepts the order, and the screen shows
 * "Work on site is stopped".
 *
 * - An order's response is lost: the checklist is reloaded. If it shows what was ordered, the order counts as done. Otherwise
 *   the user sees the error, and can send the order again. After a timeout, the status stays unknown until the request has
 *   ended, because the server may still receive it.
 * - Two orders overlap, for example a slow "Resume Work" and then "Stop Work": only the response to the latest one sets the
 *   status. The checklist is reloaded after each of them, and shows which one the server applied last.
 * - The status can't be checked, because the checklist doesn't load: "Stop Work" is sent all the same. "Resume Work" and the
 *   permanent stop aren't sent. Unless work is shown as stopped, the first tap on "Next" shows the error, and the second one
 *   opens the assessment without sending anything.
 * - The app is killed: the reloaded checklist shows the status. The remarks are still there.
 */

/** What the phone knows about the work on site. */
interface WorkStatus {
  /** Undefined while it is unknown. */
  isStopped?: boolean;
  /** Checklists that were requested before this time are ignored. It is Infinity while an order is in flight. */
  since: number;
  /** The user has been told that the status can't be checked now. */
  isUncheckable?: boolean;
}

/** The Quality Assessor stops the work on site while faults are corrected, and resumes it. */
@Component({
  selector: 'app-qa-cm-stop',
  imports: [
    ChecklistScreenComponent,
    QuestionsErrorComponent,
    RecordSectionsComponent,
    WaitingComponent,
    WarningsComponent,
  ],
  template: `
    @let isStopped = workStatus().isStopped;
    <app-checklist-screen
      heading="Assessment"
      [about]="open.name()"
      [risk]="isStopped ? 'Work may have been resumed' : ''"
    >
      <section class="card stops-work">
        <div role="status">
          @if (isStopped === false || (!isStopped && open.loaded.isLoading())) {
            <p>{{ statusText() }}</p>
          } @else {
            <app-warnings [of]="[statusText()]" />
          }
        </div>
        @if (isStopped) {
          <button class="secondary" (click)="openRemark('RESUME WORK')">Resume Work</button>
        } @else {
          <button class="danger-button" (click)="openRemark('STOP WORK')">Stop Work</button>
          @if (isStopped === undefined && open.loaded.value()) {
            <button class="secondary" (click)="open.loaded.reload()">Check again</button>
          }
        }
        <p class="note">Pending Rectification for NC at site</p>
      </section>
      <app-waiting what="The checklist" [of]="open.loaded" />
      @if (open.loaded.value()) {
        <app-record-sections [sections]="segments()" />
        @if (!open.hasQuestions()) {
          <app-questions-error />
        }
      }
      <div class="footer" footer>
        @if (isStopped) {
          <p class="warning centred">"Next" stops the work permanently</p>
        } @else if (workStatus().isUncheckable) {
          <p class="note centred">"Next" opens the assessment. Nothing is sent.</p>
        }
        <button
          [class]="isStopped ? 'danger-button' : 'primary'"
          [disabled]="next.busy() || hasJustChanged()"
          (click)="next()"
        >
          Next
        </button>
      </div>
    </app-checklist-screen>
  `,
})
export class QaCmStopPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  protected readonly open = inject(OpenChecklistService);
  private readonly id = addressQuery('id')()!;
  private readonly isSaved = !!addressQuery('isEditingSavedChecklist')();

  protected readonly workStatus = linkedSignal<OpenChecklist | undefined, WorkStatus>({
    source: this.open.loaded.value,
    computation: (checklist, previous) => {
      const before = previous?.value ?? { since: 0 };
      if (!checklist || checklist.requestedAt < before.since) return before;
      const { record, row, requestedAt } = checklist;
      // If the server doesn't tell, stopped work still counts as stopped, but running work doesn't count as running.
      const isStoppedNow =
        isStopped(record.checklist_status, row?.role_action) ?? (before.isStopped || undefined);
      return {
        isStopped: isStoppedNow,
        since: requestedAt,
        isUncheckable: before.isUncheckable && isStoppedNow === undefined,
      };
    },
  });
  /**
   * Work was stopped before, or an order had no response. Then it may be stopped permanently, which the record doesn't show.
   * `isSaved` counts as well: the list opens this screen only if work is stopped.
   */
  private readonly wasStopped = formDraft({
    form: 'was-stopped',
    recordId: this.id,
    fromRecord: () => this.isSaved,
  });
  /** The user has resumed work, and has looked at the screen ever since. */
  private readonly hasJustResumed = signal(false);
  protected readonly statusText = computed(() => {
    const { isStopped } = this.workStatus();
    if (isStopped) return 'Work on site is stopped';
    if (isStopped === undefined) {
      if (this.open.loaded.isLoading()) return 'Checking whether work on site is stopped ...';
      return "Can't tell whether work on site is stopped. Check again, or stop it now.";
    }
    return this.wasStopped() && !this.hasJustResumed()
      ? "Work is going on, or was stopped permanently. This phone can't tell which."
      : 'Work on site goes on';
  });
  /**
   * The status has just changed, and "Next" is disabled: the second half of a double tap would have another effect than the first.
   * `holdTaps` can't prevent that, because the button stays the same.
   */
  protected readonly hasJustChanged = signal(true);

  protected readonly remarks = {
    'STOP WORK': formDraft({ form: 'why-to-stop', recordId: this.id, fromRecord: () => '' }),
    'RESUME WORK': formDraft({ form: 'why-to-resume', recordId: this.id, fromRecord: () => '' }),
  };
  protected readonly segments = computed(() => {
    const { questions, record } = this.open.loaded.value()!;
    return questionSections(questions ?? readAssessment(record.checklist_segment?.qa ?? {}));
  });

  /** Counts the orders that the user begins or cancels. Each one aborts a check that is still running for an earlier one. */
  private latestAttempt = 0;

  constructor() {
    effect(() => {
      if (this.workStatus().isStopped && !this.wasStopped()) this.wasStopped.set(true);
    });
    whenChanged(inject(NetworkService).refreshDue, () => this.hasJustResumed.set(false));
    const shown = computed(() => `${this.statusText()} ${this.workStatus().isUncheckable}`);
    effect((onCleanup) => {
      shown();
      this.hasJustChanged.set(true);
      const timer = setTimeout(() => this.hasJustChanged.set(false), DOUBLE_TAP_TIME);
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected async openRemark(status: keyof typeof this.remarks): Promise<void> {
    const attempt = ++this.latestAttempt;
    const remark = this.remarks[status];
    const send = async () => {
      await this.sendStatus(status, remark());
      if (attempt === this.latestAttempt) await this.dialogs.close();
    };
    const cancel = () => {
      this.latestAttempt++;
      remark.set('');
      return this.dialogs.close();
    };
    await this.dialogs.open(RemarkComponent, { action: status, remark, send, cancel }, 'small-dialog', true);
  }

  /** Opens the assessment. If the screen shows that work is stopped, this first stops it permanently. */
  protected readonly next = action(async () => {
    const attempt = this.latestAttempt;
    const { isStopped, isUncheckable } = this.workStatus();
    if (isStopped) await this.sendStatus('PERMANENT STOP WORK');
    else if (!isUncheckable) await this.requireStatus(isStopped);
    if (attempt === this.latestAttempt) await this.open.openStep('qa-cm-assess');
  });

  private async sendStatus(status: StopWork, remark = ''): Promise<void> {
    const isStop = status !== 'RESUME WORK';
    const attempt = this.latestAttempt;
    // Work is resumed only if the server confirms now that it is stopped.
    if (!isStop) this.workStatus.update((work) => ({ ...work, isStopped: undefined }));
    if (status !== 'STOP WORK') await this.requireStatus(true);
    await this.open.submitUnchecked({
      send: async () => {
        this.workStatus.set({ since: Infinity });
        const sentAt = performance.now();
        const response = this.checklists.updateStopWork(this.id, status, remark);
        const failure = await response.catch((thrown: unknown) => thrown);
        const isLate = performance.now() - sentAt > START_STOP_TIMEOUT;
        // After a 401, the server hasn't applied the order either.
        const isRefused = failure instanceof Failure && (failure.isRefusal || failure.httpStatus === 401);
        if (!isRefused) this.wasStopped.set(true);
        this.workStatus.set({ since: performance.now() });
        // After a failure, `submitUnchecked` reloads the record itself, unless it has stopped waiting for the response.
        if (!failure || isLate) void this.open.refresh().catch(() => undefined);
        return response;
      },
      isDone: () => status !== 'PERMANENT STOP WORK' && this.workStatus().isStopped === isStop,
    });
    // A later order may be in flight: the reloaded record shows the status.
    if (attempt !== this.latestAttempt) return;
    this.workStatus.update((work) => ({ ...work, isStopped: isStop }));
    this.hasJustResumed.set(!isStop);
    for (const remark of Object.values(this.remarks)) remark.set('');
  }

  /** Reloads the checklist. Throws an error for the user unless the status is known, and the same as the screen has `shown`. */
  private async requireStatus(shown?: boolean): Promise<void> {
    const attempt = this.latestAttempt;
    const isLoaded = await bestEffort(this.open.refresh().then(() => true));
    if (attempt !== this.latestAttempt) throw new Aborted();
    const { isStopped } = this.workStatus();
    if (!isLoaded || isStopped === undefined)
      this.workStatus.update((work) => ({ ...work, isUncheckable: true }));
    if (!isLoaded) throw new Failure(0, '');
    if (isStopped === undefined || isStopped !== shown) throw new UserError(this.statusText());
  }
}
