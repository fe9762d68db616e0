import { Component, computed, forwardRef, inject } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { DECIDED, type Decided, DecisionComponent } from '../../permits/decision.component';
import { type SsChecklistRecord, isDecided } from '../checklist';
import { ChecklistRecordComponent } from '../checklist-record.component';
import { ChecklistScreenComponent } from '../../checklists/checklist-screen.component';
import { ChecklistService } from '../checklist.service';
import { OpenChecklistService } from '../open-checklist';
import { recordedContent } from '../recorded-checklist';

const contentOf = (checklist: SsChecklistRecord) => JSON.stringify(recordedContent(checklist));

/** Where the Supervisor reads what a crew has on site, and agrees or sends it back with a reason. */
@Component({
  selector: 'app-supervisor-ss-approved',
  imports: [ChecklistRecordComponent, ChecklistScreenComponent, DecisionComponent],
  providers: [{ provide: DECIDED, useExisting: forwardRef(() => SupervisorSsApprovedPage) }],
  template: `
    <app-checklist-screen heading="Details Checklist" [about]="open.name()">
      <app-checklist-record [checklist]="checklist()" />
      @if (!isDecided(checklist())) {
        @for (seen of [state]; track seen) {
          <app-decision
            inSight
            heading="I hereby confirm the following"
            approval="Checklist Approved"
            rejection="Checklist Rejected"
            [send]="review"
          />
        }
      }
      <button class="secondary" (click)="open.backToList()">Close</button>
    </app-checklist-screen>
  `,
})
export class SupervisorSsApprovedPage implements Decided {
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenChecklistService);
  protected readonly checklist = computed(() => this.open.checklist.value()!);
  private readonly content = computed(() => contentOf(this.checklist()));
  protected readonly isDecided = isDecided;

  get id(): string {
    return this.checklist()._id;
  }
  /** He decides on what he has read: the Requestor may correct it meanwhile. */
  get state(): string {
    return this.content();
  }
  reload(): void {
    this.open.checklist.reload();
  }

  protected readonly review = async (_id: string, approved: boolean, comment: string) => {
    const now = await this.checklists.getChecklistById(_id);
    if (contentOf(now) !== this.state) {
      this.open.checklist.set(now);
      throw new UserError('The Requestor has changed this checklist. Please read it again');
    }
    await this.checklists.reviewChecklist({
      _id,
      checklist_status: approved ? 'APPROVED' : 'REJECTED',
      review_comment: comment || undefined,
    });
    await this.open.backToList();
  };
}
