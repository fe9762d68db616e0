import { Component, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { Failure, Aborted, UserError } from '../../core/api/failure';
import { START_STOP_TIMEOUT, bestEffort } from '../../core/api/timeouts';
import { action } from '../../core/ui/action';
import { addressQuery } from '../../core/ui/address';
import { DialogsService } from '../../core/ui/dialogs.service';
import { formDraft } from '../../core/ui/form-draft';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { readAssessment } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { type StopWork, isStopped } from '../checklist-status';
import { NotAskedComponent } from '../not-asked.component';
import { type OpenChecklist, OpenChecklistService } from '../open-checklist';
import { askedIn } from '../recorded-checklist';
import { RemarkComponent } from './remark.component';

/** What the phone knows about the work on site. */
interface WorkStatus {
  /** Undefined while it is unknown. */
  isStopped?: boolean;
  /** When the server told it; Infinity while an order is in flight. Responses to earlier requests are ignored. */
  since: number;
  /** The user has read that the status can't be checked now. */
  isUncheckable?: boolean;
}

/**
 * For this time after the status has changed, in milliseconds, "Next" is disabled: the second half of a double tap would have
 * another effect than the first. `holdTaps` can't tell, because the button stays the same.
 */
const DOUBLE_TAP_TIME = 1200;

/**
 * The Quality Assessor stops the work on site while faults are mended, and resumes it. Only the server knows whether work is
 * stopped. An order to stop it is sent without checking that first.
 */
@Component({
  selector: 'app-qa-cm-stop',
  imports: [
    ChecklistScreenComponent,
    NotAskedComponent,
    RecordSectionsComponent,
    WaitingComponent,
    WarningsComponent,
  ],
  template: `
    @let isStopped = workStatus().isStopped;
    <app-checklist-screen heading="Assessment" [about]="open.name()">
      <section class="card stops-work">
        @if (isStopped === false || (!isStopped && open.loaded.isLoading())) {
          <p>{{ statusText() }}</p>
        } @else {
          <app-warnings [of]="[statusText()]" />
        }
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
        @if (!open.isAskedKnown()) {
          <app-not-asked />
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
      if (!checklist || checklist.askedAt < before.since) return before;
      const { record, row, askedAt } = checklist;
      // If the server doesn't tell, stopped work still counts as stopped, but running work doesn't count as running.
      const now = isStopped(record.checklist_status, row?.role_action) ?? (before.isStopped || undefined);
      return {
        isStopped: now,
        since: askedAt,
        isUncheckable: before.isUncheckable && now === undefined,
      };
    },
  });
  /**
   * Work may have been stopped for good, which no record shows: it was stopped before, or an order had no response. The list
   * opens a saved checklist here because its work is stopped.
   */
  private readonly wasStopped = formDraft({
    form: 'was-stopped',
    recordId: this.id,
    fromRecord: () => this.isSaved,
  });
  protected readonly statusText = computed(() => {
    const { isStopped } = this.workStatus();
    if (isStopped) return 'Work on site is stopped';
    if (isStopped === undefined) {
      if (this.open.loaded.isLoading()) return 'Checking whether work on site is stopped ...';
      return "Can't tell whether work on site is stopped. Check again, or stop it now.";
    }
    return this.wasStopped()
      ? 'Work on site goes on, unless it was stopped permanently'
      : 'Work on site goes on';
  });
  protected readonly hasJustChanged = signal(true);

  protected readonly remarks = {
    'STOP WORK': formDraft({ form: 'why-to-stop', recordId: this.id, fromRecord: () => '' }),
    'RESUME WORK': formDraft({ form: 'why-to-resume', recordId: this.id, fromRecord: () => '' }),
  };
  protected readonly segments = computed(() => {
    const { asked, record } = this.open.loaded.value()!;
    return askedIn(asked ?? readAssessment(record.checklist_segment?.qa ?? {}));
  });

  /** Counts what the user starts or cancels: that aborts what is still being checked. */
  private latestAttempt = 0;

  constructor() {
    effect(() => {
      if (this.workStatus().isStopped && !this.wasStopped()) this.wasStopped.set(true);
    });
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
      return this.dialogs.close();
    };
    await this.dialogs.open(RemarkComponent, { action: status, remark, send, cancel }, 'small-dialog', true);
  }

  /** Stops the work permanently only if the screen shows that it is stopped. */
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
    // Work is resumed only if the server tells now that it is stopped.
    if (!isStop) this.workStatus.update((work) => ({ ...work, isStopped: undefined }));
    if (status !== 'STOP WORK') await this.requireStatus(true);
    await this.open.submitUnchecked({
      send: async () => {
        this.workStatus.set({ since: Infinity });
        const sentAt = performance.now();
        const response = this.checklists.updateStopWork(this.id, status, remark);
        const failure = await response.catch((thrown: unknown) => thrown);
        const isLate = performance.now() - sentAt > START_STOP_TIMEOUT;
        if (!(failure instanceof Failure && failure.isRefusal)) this.wasStopped.set(true);
        this.workStatus.set({ since: performance.now() });
        // After a failure, `act` reloads the record itself, unless it no longer waits for the response.
        if (!failure || isLate) void this.open.refresh().catch(() => undefined);
        return response;
      },
      isDone: () => status !== 'PERMANENT STOP WORK' && this.workStatus().isStopped === isStop,
    });
    // Otherwise a later order may be in flight: the reloaded record tells.
    if (attempt !== this.latestAttempt) return;
    this.workStatus.update((work) => ({ ...work, isStopped: isStop }));
    for (const remark of Object.values(this.remarks)) remark.set('');
  }

  /** Reloads the checklist. Throws what the user has to read first, unless work is known to be as the screen shows it. */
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
