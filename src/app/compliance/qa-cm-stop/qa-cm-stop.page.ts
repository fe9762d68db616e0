import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { action } from '../../core/ui/action';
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
            <p class="warning">It is not known whether work on site is stopped</p>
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
          <p class="note centred">With "Next" the work stays stopped for good</p>
        }
        <button class="primary" [disabled]="next.busy()" (click)="next()">Next</button>
      </div>
    </app-checklist-screen>
  `,
})
export class QaCmStopPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  protected readonly open = inject(OpenChecklistService);

  /** As the server says it; what it has accepted, or said last, holds until it can be read. Nothing while nobody knows. */
  protected readonly stopped = linkedSignal<OpenChecklist | undefined, boolean | undefined>({
    source: this.open.loaded.value,
    computation: (now, last) =>
      now ? isStopped(now.record.checklist_status, now.row?.role_action) : last?.value,
  });
  protected readonly remark = entries({
    form: 'stop-work',
    record: this.open.id() ?? '',
    begin: () => '',
  });
  /** It was let go on during this visit: it isn't stopped a second time. */
  protected readonly released = signal(false);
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

  protected async ask(status: StopWork): Promise<void> {
    const send = async () => {
      await this.order(status, this.remark());
      this.remark.set('');
      this.remark.forget();
    };
    await this.dialogs.open(
      RemarkComponent,
      { action: status, remark: this.remark, send },
      'small-dialog',
      true,
    );
  }

  protected readonly next = action(async () => {
    if (this.stopped() !== false) await this.order('PERMANENT STOP WORK', '');
    await this.open.goOn('qa-cm-assess');
  });

  /** Of all orders, only a stop can be told from the record. */
  private async order(status: StopWork, remark: string): Promise<void> {
    const isStop = status === 'STOP WORK';
    const order = {
      about: this.stopped,
      isDone: () => isStop && !!this.stopped(),
      send: () =>
        this.checklists.updateStopWork(this.open.id()!, status, remark).catch((failure) => {
          this.stopped.set(undefined);
          throw failure;
        }),
    };
    await (isStop ? this.open.act(order) : this.open.asSeen(order));
    this.stopped.set(isStop);
    this.released.set(status === 'RESUME WORK');
    void this.open.readAgain().catch(() => undefined);
  }
}
