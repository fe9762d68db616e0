/*
 * Shows the user's checklists in an active and a history tab, opens a tapped one on the screen
 * that fits its `role_action`, and starts new ones. Both ways end in `go`, which passes the
 * checklist's id to the target screen as a query parameter.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { ProfileComponent } from '../../people/profile.component';
import { beginChecklist } from '../../records/begin-checklist';
import { ChecklistCardComponent } from '../checklist-card.component';
import type { CmChecklistListRow } from '../checklist-record';
import { ChecklistCmService } from '../checklist-cm.service';
import { TO_RESUME, isOpen } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';

/**
 * The stop screen reads this flag and then treats work as having been stopped before.
 */
const SAVED = { isEditingSavedChecklist: true };
/** The screen on which a checklist opens, by its `role_action`. */
const SCREENS: Partial<Record<string, { screen: string; query: object }>> = {
  'pending form completion': { screen: 'qa-cm-assess', query: SAVED },
  'pending form update': { screen: 'qa-cm-assess', query: SAVED },
  [TO_RESUME]: { screen: 'qa-cm-stop', query: SAVED },
};
/**
 * The fallback for each `role_action` that has no entry in `SCREENS`.
 */
const TO_READ = { screen: 'qa-cm-details', query: { view: 'qa' } };

/** The assessor's checklists. */
@Component({
  selector: 'app-qa-cm-landing',
  imports: [ChecklistCardComponent, ListsComponent, ProfileComponent, TitleCasePipe],
  template: `
    <app-lists heading="Compliance Management" [tabs]="tabs">
      <app-profile />
      <ng-template let-row>
        <app-checklist-card
          [checklist]="row"
          [next]="(row.role_action | titlecase) || 'Open'"
          [yours]="isOpen(row.checklist_status, 'QA')"
          (opened)="openChecklist(row)"
        />
      </ng-template>
      <div class="footer" footer>
        <button class="primary" [disabled]="begin.busy()" (click)="begin()">New</button>
      </div>
    </app-lists>
  `,
})
export class QaCmLandingPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly router = inject(Router);
  private readonly open = inject(OpenChecklistService);
  protected readonly isOpen = isOpen;

  /**
   * The rows are functions, so building the tabs sends no request. Each tab gets exactly one list.
   */
  protected readonly tabs: ListTab<CmChecklistListRow>[] = [
    { name: 'Active', rows: () => this.checklists.getChecklistActive('QA') },
    { name: 'History', rows: () => this.checklists.getChecklistHistory('QA') },
  ].map((list) => ({ name: list.name, lists: [{ ...list, empty: 'No checklist yet...' }] }));

  private readonly beginDraft = beginChecklist(
    () => this.checklists.createDraft(),
    () => this.checklists.getChecklistActive('QA'),
  );
  /**
   * The "New" button is disabled while this runs, so a second tap can't begin another draft
   * meanwhile.
   */
  protected readonly begin = action(async () => this.go('qa-cm-divisions', { id: await this.beginDraft() }));

  protected async openChecklist(row: CmChecklistListRow): Promise<void> {
    const { screen, query } = SCREENS[row.role_action] ?? TO_READ;
    // Added before navigating, so that the service already has the row when the next screen
    // starts.
    this.open.listed.push(row);
    await this.go(screen, { id: row.checklist_id, ...query });
  }

  private async go(screen: string, queryParams: object): Promise<void> {
    // Replaces the current history entry, so going back from the opened screen doesn't return to
    // this one.
    await this.router.navigate(['/tabs-cm', screen], { queryParams, replaceUrl: true });
  }
}
