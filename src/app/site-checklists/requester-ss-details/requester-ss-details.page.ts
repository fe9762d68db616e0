/*
 * Shows a checklist and offers what its status allows: nothing but closing once approved, the
 * reason after a rejection, and editing otherwise. Editing from the reason dialog goes through the
 * same `edit` as the button, so both ways choose the step and check eligibility alike.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { textsIn } from '../../people/person';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { ChecklistRecordComponent } from '../checklist-record.component';
import { STEPS, stepToEdit } from '../description';
import { OpenSiteChecklistService } from '../open-site-checklist';

/** A checklist for its Requestor, who can correct it until it is approved. */
@Component({
  selector: 'app-requester-ss-details',
  imports: [ChecklistRecordComponent, ChecklistScreenComponent],
  template: `
    <app-checklist-screen heading="Details Checklist" [about]="open.name()">
      <app-checklist-record />
      <div class="footer" footer>
        @switch (open.current.checklist_status) {
          @case ('APPROVED') {}
          @case ('REJECTED') {
            <button class="primary" [disabled]="edit.busy()" (click)="showReason()">Reason Rejected</button>
          }
          @default {
            <button class="primary" [disabled]="edit.busy()" (click)="edit()">Edit</button>
          }
        }
        <button class="secondary" (click)="open.backToList()">Close</button>
      </div>
    </app-checklist-screen>
  `,
})
export class RequesterSsDetailsPage {
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  protected readonly open = inject(OpenSiteChecklistService);

  /**
   * Going straight to the equipment passes over the team step, so eligibility is checked here. A
   * refusal opens the team step and throws, which keeps the last line from opening the equipment
   * after all. Other steps open without this check.
   */
  protected readonly edit = action(async () => {
    const step = stepToEdit(this.open.current);
    if (step === STEPS.equipment) await this.open.requireEligible(STEPS.team);
    await this.open.openStep(step);
  });

  protected async showReason(): Promise<void> {
    const message = textsIn(this.open.current.review_comment).join('\n');
    // The answer is compared with these button texts below, so they must change together. Any
    // other result leaves the user on this screen.
    const answer = await this.questions.choose({ header: 'Rejected by Supervisor', message }, [
      'Edit',
      'New',
    ]);
    if (answer === 'Edit') await this.edit();
    // New checklists are started from the list.
    if (answer === 'New') await this.router.navigate(['/tabs-ss/requester-ss-landing'], { replaceUrl: true });
  }
}
