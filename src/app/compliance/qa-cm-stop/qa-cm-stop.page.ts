import { Component, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { inTime } from '../../core/api/once';
import { action } from '../../core/ui/action';
import { addressQuery } from '../../core/ui/address';
import { DialogsService } from '../../core/ui/dialogs.service';
import { entries } from '../../core/ui/entries';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import type { Section } from '../../records/section';
import { readAssessment } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { type StopWork, isStopped } from '../checklist-status';
import { NotAskedComponent } from '../not-asked.component';
import { type OpenChecklist, OpenChecklistService } from '../open-checklist';
import { RemarkComponent } from './remark.component';

const UNKNOWN = 'It is not known whether work on site is stopped';

/**
 * The assessor stops the work on site while faults are mended, and lets it go on. Whether it stands, the server says; the
 * order to stop waits for nothing.
 */
@Component({
  selector: 'app-qa-cm-stop',
  imports: [ChecklistScreenComponent, NotAskedComponent, RecordSectionsComponent, WaitingComponent],
  template: `
    <app-checklist-screen heading="Assessment" [about]="open.name()">
      <section class="card">
        @if (stopped()) {
          <p class="warning">Work on site is stopped</p>
          <button class="secondary" (click)="ask('RESUME WORK')">Resume Work</button>
        } @else if (released() && stopped() === false) {
          <p class="good">Work on site goes on</p>
          <button class="secondary" disabled>Resume Work</button>
        } @else {
          @if (stopped() === undefined && open.loaded.value()) {
            <p class="warning">{{ UNKNOWN }}</p>
            <button class="secondary" (click)="open.loaded.reload()">Look again</button>
          } @else if (wasStopped()) {
            <p class="warning">The stop has ended: work was resumed, or stopped for good</p>
          }
          @if (!wasStopped()) {
            <button class="danger-button stops-work" (click)="ask('STOP WORK')">Stop Work</button>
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
  protected readonly UNKNOWN = UNKNOWN;
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  protected readonly open = inject(OpenChecklistService);
  private readonly id = addressQuery('id')()!;

  /** As the server said it last, or has accepted it since. Nothing while nobody knows: an order of his had no answer. */
  protected readonly stopped = linkedSignal<OpenChecklist | undefined, boolean | undefined>({
    source: this.open.loaded.value,
    computation: (now, last) =>
      now && now !== this.before ? isStopped(now.record.checklist_status, now.row?.role_action) : last?.value,
  });
  /** The reading before his last order: what of it comes late says nothing of that. */
  private before?: OpenChecklist;
  /** Nobody stops it a second time: it may have been stopped for good, which the record doesn't tell. */
  protected readonly wasStopped = entries({ form: 'was-stopped', record: this.id, begin: () => false });
  /** It was let go on during this visit. */
  protected readonly released = signal(false);
  /** Why it is to stop or to go on: each reason counts for how things stood then. */
  protected readonly remark = entries({
    form: 'stop-work',
    record: this.id,
    begin: () => '',
    state: this.stopped,
    anew: () => '',
  });
  protected readonly segments = computed((): Section[] => {
    const { asked, record } = this.open.loaded.value()!;
    const segments = asked?.segments ?? readAssessment(record.checklist_segment?.qa ?? {}).segments;
    return segments.map(({ name, info, items }) => ({
      heading: name,
      info,
      summary: `${items.length} items`,
      details: items.map((item, place) => ({ label: `${place + 1}. ${item.name}` })),
    }));
  });

  constructor() {
    effect(() => {
      if (this.stopped()) untracked(() => this.wasStopped.set(true));
    });
  }

  protected async ask(status: StopWork): Promise<void> {
    const send = () => this.order(status);
    await this.dialogs.open(
      RemarkComponent,
      { action: status, remark: this.remark, send },
      'small-dialog',
      true,
    );
  }

  protected readonly next = action(async () => {
    if (this.stopped()) await this.order('PERMANENT STOP WORK', '');
    else {
      // It may have been stopped on another phone.
      await inTime(this.open.readAgain());
      if (this.stopped()) throw new UserError('Work on site is stopped. With "Next" it stays so for good');
      if (this.stopped() === undefined) throw new UserError(UNKNOWN);
    }
    await this.open.goOn('qa-cm-assess');
  });

  private async order(status: StopWork, remark = this.remark()): Promise<void> {
    const isStop = status === 'STOP WORK';
    let isTried = this.stopped() === undefined;
    const order = {
      about: () => isTried || this.stopped(),
      // Of a stop that has ended, the record tells neither by whom nor how: before he has tried, that is news.
      isDone: () => isTried && this.stopped() === isStop,
      send: async () => {
        isTried = true;
        this.before = this.open.loaded.value();
        this.stopped.set(undefined);
        await this.checklists.updateStopWork(this.id, status, remark);
        this.stopped.set(isStop);
        this.released.set(status === 'RESUME WORK');
        // What he knows to go on can be stopped again.
        if (status === 'RESUME WORK') this.wasStopped.set(false);
      },
    };
    await (isStop ? this.open.act(order) : this.open.asSeen(order));
    void this.open.readAgain().catch(() => undefined);
  }
}
