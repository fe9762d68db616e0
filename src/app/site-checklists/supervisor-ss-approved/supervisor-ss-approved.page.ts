import { Component, computed, inject } from '@angular/core';
import { DecisionComponent } from '../../records/decision.component';
import { isDecided } from '../checklist';
import { ChecklistRecordComponent } from '../checklist-record.component';
import { ChecklistScreenComponent } from '../../checklists/checklist-screen.component';
import { ChecklistService } from '../checklist.service';
import { OpenSiteChecklistService } from '../open-site-checklist';
import { recordedContent } from '../recorded-site-checklist';

/** Where the Supervisor reads what a crew has on site, and agrees or sends it back with a reason. */
@Component({
  selector: 'app-supervisor-ss-approved',
  imports: [ChecklistRecordComponent, ChecklistScreenComponent, DecisionComponent],
  template: `
    <app-checklist-screen heading="Details Checklist" [about]="open.name()">
      <app-checklist-record [checklist]="checklist()" />
      @if (!isDecided(checklist())) {
        <app-decision
          inSight
          heading="I hereby confirm the following"
          approval="Checklist Approved"
          rejection="Checklist Rejected"
          [tell]="recordedContent"
          [send]="review"
        />
      }
      <button class="secondary" (click)="open.backToList()">Close</button>
    </app-checklist-screen>
  `,
})
export class SupervisorSsApprovedPage {
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenSiteChecklistService);
  protected readonly checklist = computed(() => this.open.checklist.value()!);
  protected readonly isDecided = isDecided;
  protected readonly recordedContent = recordedContent;

  protected readonly review = async (_id: string, approved: boolean, comment: string) => {
    await this.checklists.reviewChecklist({
      _id,
      checklist_status: approved ? 'APPROVED' : 'REJECTED',
      review_comment: comment || undefined,
    });
    await this.open.backToList();
  };
}
