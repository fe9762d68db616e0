import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Failure, GivenUp, UserError } from '../../core/api/failure';
import { inTime } from '../../core/api/once';
import { action } from '../../core/ui/action';
import { addressQuery } from '../../core/ui/address';
import { DialogsService } from '../../core/ui/dialogs.service';
import { entries } from '../../core/ui/entries';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { readAssessment } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { type StopWork, isStopped } from '../checklist-status';
import { NotAskedComponent } from '../not-asked.component';
import { type OpenChecklist, OpenChecklistService } from '../open-checklist';
import { askedIn } from '../recorded-checklist';
import { RemarkComponent } from './remark.component';

/** What he is told of whether it is stopped. That it was stopped for good, no record shows. */
const SAID = new Map([
  [true, 'Work on site is stopped'],
  [false, 'Work on site goes on, unless it was stopped for good'],
  [undefined, 'It is not known whether work on site is stopped'],
]);

/**
 * The assessor stops the work on site while faults are mended, and lets it go on. Whether it stands, the server says; the
 * order to stop waits for nothing.
 */
@Component({
  selector: 'app-qa-cm-stop',
  imports: [ChecklistScreenComponent, NotAskedComponent, RecordSectionsComponent, WaitingComponent],
  template: `
    <app-checklist-screen heading="Assessment" [about]="open.name()">
      <section class="card stops-work">
        <p [class.warning]="stopped() !== false">{{ SAID.get(stopped()) }}</p>
        @if (stopped()) {
          <button class="secondary" (click)="ask('RESUME WORK')">Resume Work</button>
        } @else {
          @if (stopped() === undefined && open.loaded.value()) {
            <button class="secondary" (click)="open.loaded.reload()">Look again</button>
          }
          <button class="danger-button" (click)="ask('STOP WORK')">Stop Work</button>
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
        @if (stopped()) {
          <p class="warning centred">With "Next" the work stays stopped for good</p>
        }
        <button [class]="stopped() ? 'danger-button' : 'primary'" [disabled]="next.busy()" (click)="next()">
          Next
        </button>
      </div>
    </app-checklist-screen>
  `,
})
export class QaCmStopPage {
  protected readonly SAID = SAID;
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  protected readonly open = inject(OpenChecklistService);
  private readonly id = addressQuery('id')()!;

  /** As the server said it last, or has accepted it since; nothing while nobody knows. */
  protected readonly stopped = linkedSignal<OpenChecklist | undefined, boolean | undefined>({
    source: this.open.loaded.value,
    computation: (now, last) => {
      if (!now || now.askedAt < this.answeredAt) return last?.value;
      // Where nobody says anything, it is as stopped as before; that it goes on has to be said each time.
      return isStopped(now.record.checklist_status, now.row?.role_action) ?? (last?.value || undefined);
    },
  });
  /** What was asked before his last order was answered says nothing of that, however late it comes. */
  private answeredAt = 0;
  protected readonly reasons = {
    'STOP WORK': entries({ form: 'why-to-stop', record: this.id, begin: () => '' }),
    'RESUME WORK': entries({ form: 'why-to-resume', record: this.id, begin: () => '' }),
  };
  protected readonly segments = computed(() => {
    const { asked, record } = this.open.loaded.value()!;
    return askedIn(asked ?? readAssessment(record.checklist_segment?.qa ?? {}));
  });

  /** Whoever asks for something else meanwhile, or thinks better of it, has given up what he was about to do. */
  private taps = 0;

  protected async ask(status: keyof typeof this.reasons): Promise<void> {
    const tap = ++this.taps;
    const remark = this.reasons[status];
    const send = async () => {
      await this.order(status, remark());
      if (tap === this.taps) await this.dialogs.close();
    };
    const cancel = () => {
      this.taps++;
      return this.dialogs.close();
    };
    await this.dialogs.open(RemarkComponent, { action: status, remark, send, cancel }, 'small-dialog', true);
  }

  protected readonly next = action(async () => {
    const { taps } = this;
    if (this.stopped()) await this.order('PERMANENT STOP WORK');
    else await this.look(this.stopped());
    if (taps === this.taps) await this.open.goOn('qa-cm-assess');
  });

  private async order(status: StopWork, remark = ''): Promise<void> {
    const isStop = status !== 'RESUME WORK';
    const written = Object.values(this.reasons).map((reason) => ({ reason, text: reason() }));
    // To let work go on, it isn't enough that it was stopped before.
    if (!isStop) this.stopped.set(undefined);
    if (status !== 'STOP WORK') await this.look(true);
    await this.open.act({
      send: () => {
        this.answeredAt = Infinity;
        this.stopped.set(undefined);
        return this.checklists.updateStopWork(this.id, status, remark).finally(() => {
          this.answeredAt = performance.now();
          // It may have been done long after nobody waits for its answer, and after what he has ordered since.
          this.stopped.set(undefined);
          void this.open.refresh().catch(() => undefined);
        });
      },
      isDone: () => status !== 'PERMANENT STOP WORK' && this.stopped() === isStop,
    });
    this.stopped.set(isStop);
    for (const { reason, text } of written) if (reason() === text) reason.set('');
  }

  /** Whoever lets work go on, or leaves it so, knows how it stands: where it isn't as he was shown, he is told first. */
  private async look(shown?: boolean): Promise<void> {
    const { taps } = this;
    const isRead = await inTime(this.open.refresh().then(() => true));
    if (taps !== this.taps) throw new GivenUp();
    if (!isRead) throw new Failure(0, '');
    if (shown === undefined || this.stopped() !== shown) throw new UserError(SAID.get(this.stopped()));
  }
}
