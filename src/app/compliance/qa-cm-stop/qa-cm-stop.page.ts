import { Component, computed, inject, signal } from '@angular/core';
import { ChecklistScreenComponent } from '../../checklists/checklist-screen.component';
import { UserError } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import type { Section } from '../../records/section';
import { readAssessment } from '../assessment';
import { ChecklistCmService } from '../checklist-cm.service';
import { type StopWork, isStopped, statusAfter } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';
import { RemarkComponent } from './remark.component';

/** The assessor stops the work on site while faults are mended, and lets it go on. Whether it stands, the server says. */
@Component({
  selector: 'app-qa-cm-stop',
  imports: [RecordSectionsComponent, ChecklistScreenComponent],
  template: `
    <app-checklist-screen heading="Assessment" [about]="open.name()">
      <section class="card">
        @if (stopped()) {
          <p class="warning">Work on site is stopped</p>
          <button class="secondary" (click)="ask('RESUME WORK')">Resume Work</button>
        } @else if (released()) {
          <p class="good">Work on site goes on</p>
          <button class="secondary" disabled>Resume Work</button>
        } @else {
          <button class="danger-button" (click)="ask('STOP WORK')">Stop Work</button>
        }
        <p class="note">Pending Rectification for NC at site</p>
      </section>
      <app-record-sections [sections]="segments()" />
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

  protected readonly stopped = computed(() => isStopped(this.open.record()!));
  /** It was let go on during this visit: it isn't stopped a second time. */
  protected readonly released = signal(false);
  /** The server was told so during this visit: its record doesn't tell that from work that goes on. */
  private isStoppedForGood = false;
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
    const send = async (remark: string) => {
      await this.order(status, remark);
      this.released.set(status === 'RESUME WORK');
    };
    await this.dialogs.open(RemarkComponent, { action: status, send }, 'small-dialog', true);
  }

  protected readonly next = action(async () => {
    if (this.stopped()) await this.stopForGood();
    await this.open.goOn('qa-cm-assess');
  });

  /** Work may go on by now: the answer to "Resume Work" got lost, or somebody ordered it on another phone. */
  private async stopForGood(): Promise<void> {
    await this.open.readAgain();
    if (this.stopped()) {
      this.isStoppedForGood = true;
      await this.order('PERMANENT STOP WORK', '');
    } else if (!this.isStoppedForGood) {
      this.released.set(true);
      throw new UserError('Work on site was resumed meanwhile');
    }
  }

  /** What the server has accepted holds, also where nothing more can be read. */
  private async order(status: StopWork, remark: string): Promise<void> {
    await this.checklists.updateStopWork(this.open.id()!, status, remark);
    const { present, loaded } = this.open;
    loaded.set({ ...present, record: { ...present.record, checklist_status: statusAfter(status) } });
  }
}
