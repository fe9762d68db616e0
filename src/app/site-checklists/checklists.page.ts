/*
 * Lists the checklists of the signed-in role and opens the chosen one on the screen named by
 * `opens`. That input also stands for the role: it selects the statuses that wait for the user and
 * decides whether `New` is shown. Opening a row and beginning a draft both end in `goTo`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { ListCardComponent } from '../core/ui/list-card.component';
import { type ListTab, ListsComponent } from '../core/ui/lists.component';
import { ProfileComponent } from '../people/profile.component';
import { type ChecklistStatus, type SsChecklistListRow, typeName } from './checklist';
import { beginChecklist } from '../records/begin-checklist';
import { ChecklistService } from './checklist.service';

/** The screen that each role's list opens, and the statuses in which that role has to act. */
const TURNS: Record<string, ChecklistStatus[]> = {
  'requester-ss-details': ['CREATED', 'REJECTED'],
  'supervisor-ss-approved': ['PENDING', 'SUBMITTED'],
};

/** The `role_action` of a Requestor's unfinished checklist. Its status varies. */
const TO_COMPLETE = 'to complete form';

/** The first screen of both roles: their checklists. The Requestor begins new ones here. */
@Component({
  selector: 'app-checklists',
  imports: [DateTextPipe, ListCardComponent, ListsComponent, ProfileComponent],
  template: `
    <app-lists heading="SSTA/SSKA" [tabs]="tabs">
      <app-profile />
      <ng-template let-row>
        <app-list-card
          label="Id No:"
          [number]="row.checklist_number"
          [status]="row.checklist_status"
          [next]="row.role_action || 'Open'"
          [yours]="turns().includes(row.checklist_status) || row.role_action === TO_COMPLETE"
          (opened)="goTo(opens(), row.checklist_id)"
        >
          <p>
            Type: <b>{{ typeName(row.checklist_type) }}</b>
          </p>
          <p class="note">
            Created: <time>{{ row.created_at | dateText }}</time>
          </p>
        </app-list-card>
      </ng-template>
      @if (opens() === 'requester-ss-details') {
        <div class="footer" footer>
          <button class="primary" [disabled]="new.busy()" (click)="new()">New</button>
        </div>
      }
    </app-lists>
  `,
})
export class ChecklistsPage {
  private readonly checklists = inject(ChecklistService);
  private readonly router = inject(Router);
  /**
   * Has to be a key of `TURNS`: for another value `turns()` is undefined, and the first row fails
   * at `includes`.
   */
  readonly opens = input.required<string>();

  /**
   * Rows compare `role_action` with it because the status alone isn't enough: a Requestor's
   * unfinished checklist may be `PENDING`, which isn't among that role's turns.
   */
  protected readonly TO_COMPLETE = TO_COMPLETE;
  protected readonly typeName = typeName;
  protected readonly turns = computed(() => TURNS[this.opens()]);
  /**
   * `rows` is a function, so creating the page sends no request; the list is fetched when `rows`
   * is called.
   */
  protected readonly tabs: ListTab<SsChecklistListRow>[] = [
    {
      name: 'Checklist',
      lists: [{ name: 'Checklist', rows: () => this.checklists.getChecklists(), empty: 'No checklists yet' }],
    },
  ];

  /**
   * The second function lets the draft be found in the list if the response to the first is lost.
   */
  private readonly beginDraft = beginChecklist(
    () => this.checklists.createDraft(),
    () => this.checklists.getChecklists(),
  );
  /**
   * Navigates only once the id is known; if `beginDraft` rejects, the user stays on the list. The
   * button is disabled while this is busy, so a double tap doesn't begin two drafts.
   */
  protected readonly new = action(async () => this.goTo('requester-ss-info', await this.beginDraft()));

  protected async goTo(screen: string, checklistId: string): Promise<void> {
    // `replaceUrl` puts the screen in the list's place in the browser history, so going back
    // doesn't lead to this entry.
    await this.router.navigate(['/tabs-ss', screen], { queryParams: { checklistId }, replaceUrl: true });
  }
}
