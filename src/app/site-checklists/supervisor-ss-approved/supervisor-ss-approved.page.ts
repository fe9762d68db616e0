import { Component, computed, inject } from '@angular/core';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { DecisionComponent } from '../../records/decision.component';
import type { ChecklistStatus } from '../checklist';
import { ChecklistRecordComponent } from '../checklist-record.component';
import { ChecklistService } from '../checklist.service';
import { OpenSiteChecklistService } from '../open-site-checklist';

/** Statuses that show a decision. The Supervisor can't decide again then. */
const DECISIONS: Partial<Record<ChecklistStatus, 'approved' | 'rejected'>> = {
  APPROVED: 'approved',
  REJECTED: 'rejected',
};

/** The Supervisor reads the crew's checklist, and approves it or rejects it with a reason. */
@Component({
  selector: 'app-supervisor-ss-approved',
  imports: [ChecklistRecordComponent, ChecklistScreenComponent, DecisionComponent],
  template: `
    <app-checklist-screen heading="Details Checklist" [about]="open.name()">
      <app-checklist-record />
      <app-decision
        heading="I hereby confirm the following"
        approval="Checklist Approved"
        rejection="Checklist Rejected"
        [decided]="decided() ?? ''"
        [decide]="review"
        [leave]="leave"
      />
      <button class="secondary" (click)="open.backToList()">Close</button>
    </app-checklist-screen>
  `,
})
export class SupervisorSsApprovedPage {
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenSiteChecklistService);
  protected readonly decided = computed(() => DECISIONS[this.open.current.checklist_status]);

  protected readonly review = (_id: string, approved: boolean, comment: string) =>
    this.checklists.reviewChecklist({
      _id,
      checklist_status: approved ? 'APPROVED' : 'REJECTED',
      review_comment: comment || undefined,
    });
  protected readonly leave = () => this.open.backToList();
}
