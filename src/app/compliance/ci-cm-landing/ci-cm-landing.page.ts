/*
 * Gives the inspector three tabs: a search for completed assessments, the resulting selection, and
 * the inspector's own checklists. Entries of the selection and rows of the lists arrive in
 * different shapes, so `chosen` and `own` turn both into `Row`, and one card template serves them
 * all. From then on the presence of `entry` tells the two kinds apart, and it decides which
 * buttons appear and which screen opens. The shown tab lives in `OpenChecklistService`, so it
 * outlasts this page.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { relatedData } from '../../core/api/related-data';
import { action } from '../../core/ui/action';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { ProfileComponent } from '../../people/profile.component';
import { ChecklistCardComponent } from '../checklist-card.component';
import type { CmCartEntry, CmChecklistListRow } from '../checklist-record';
import { ChecklistCmService } from '../checklist-cm.service';
import { isSubmitted, isOpen } from '../checklist-status';
import { OpenChecklistService } from '../open-checklist';
import { QaSelectionComponent } from './qa-selection.component';

/** An assessment in the inspector's selection, or one of the inspector's checklists. */
interface Row {
  /**
   * The checklist's id in both kinds of row, and so the one to navigate with.
   */
  id: string;
  checklist_number: string;
  created_at: number;
  /**
   * Undefined for a selected assessment that is in neither of the inspector's lists, or if those
   * lists didn't arrive in time.
   */
  checklist_status?: string;
  /** Only in the selection: the assessor, and the id of the selection's entry. */
  assessor?: string;
  /**
   * Its presence marks a row of the selection. `remove` needs this id, not the checklist's.
   */
  entry?: string;
}

const SELECTION = 'QA Selection';

/** The inspector chooses completed assessments, and inspects them. */
@Component({
  selector: 'app-ci-cm-landing',
  imports: [ChecklistCardComponent, ListsComponent, ProfileComponent, QaSelectionComponent, TitleCasePipe],
  template: `
    <app-lists heading="Compliance Management" [tabs]="tabs" [(shown)]="shown">
      <app-profile />
      <app-qa-selection below [hidden]="(shown() ?? SELECTION) !== SELECTION" />
      <ng-template let-row>
        @let isToInspect = mayInspect(row);
        <app-checklist-card
          [checklist]="row"
          [next]="isToInspect ? 'Inspect' : 'Open'"
          [yours]="isToInspect"
          (opened)="isToInspect ? inspect(row) : read(row)"
        >
          @if (row.entry) {
            <p class="note">
              QA Name: <b>{{ row.assessor | titlecase }}</b>
            </p>
          }
          @if (isToInspect) {
            <button actions class="secondary" (click)="read(row)">Details</button>
          }
          @if (row.entry) {
            <button actions class="secondary" [disabled]="remove.busy()" (click)="remove(row.entry)">
              Remove
            </button>
          }
        </app-checklist-card>
      </ng-template>
    </app-lists>
  `,
})
export class CiCmLandingPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly router = inject(Router);
  /**
   * Can be read only once the view exists. `remove` does so after a click, when that is certain.
   */
  private readonly lists = viewChild.required(ListsComponent);
  protected readonly SELECTION = SELECTION;
  /**
   * Undefined until a tab has been chosen. The template then counts it as the selection tab, the
   * first one.
   */
  protected readonly shown = inject(OpenChecklistService).list;

  /**
   * The first tab has no `rows`, because `app-qa-selection` provides its content. That component
   * is hidden on the other tabs, not destroyed.
   */
  protected readonly tabs: ListTab<Row>[] = [
    { name: SELECTION, lists: [{ name: SELECTION, empty: '' }] },
    {
      name: 'Filter QA',
      lists: [
        {
          name: 'Filter QA',
          rows: () => this.selection(),
          empty: 'No QAs selected...',
        },
      ],
    },
    {
      name: 'Checklist',
      keepsList: true,
      lists: [
        { name: 'Active', rows: () => this.checklists.getChecklistActive('CI') },
        { name: 'History', rows: () => this.checklists.getChecklistHistory('CI') },
      ].map(({ name, rows }) => ({
        name,
        // `own` gives the rows an `id` but no `entry`, so `mayInspect` judges them by the rule for
        // the inspector's own checklists.
        rows: async () => (await rows()).map(own),
        empty: 'No checklist yet...',
      })),
    },
  ];

  constructor() {
    // Each visit begins with the active checklists.
    if (this.shown() === 'History') this.shown.set('Active');
  }

  /** A submitted inspection stays in the selection, but can't be edited. */
  protected mayInspect({ entry, checklist_status = '' }: Row): boolean {
    // The two kinds follow different rules: a selected assessment can be inspected until its
    // inspection is submitted, even if none has begun, while an own checklist must have an open
    // inspection. A missing status is tested as empty text.
    return entry ? !isSubmitted(checklist_status, 'CI') : isOpen(checklist_status, 'CI');
  }

  protected async inspect({ id, entry }: Row): Promise<void> {
    // The router leaves out a parameter that is undefined, so a selected assessment opens without
    // the flag. For an own checklist, `OpenChecklistService` takes the flag as a sign of ownership
    // while the list is unavailable.
    await this.go('ci-cm-assess', { id, isEditingSavedChecklist: entry ? undefined : true });
  }

  /** Before its inspection is submitted, a selected checklist has only the assessment to read. */
  protected async read(row: Row): Promise<void> {
    const { id, entry } = row;
    // The parameter's name differs by screen: `id` for the assessment, `checklistId` for the
    // inspection. `OpenChecklistService` accepts either, and prefers `id`.
    if (entry && this.mayInspect(row)) await this.go('qa-cm-details', { id, view: 'ci' });
    else await this.go('ci-cm-details', { checklistId: id, view: 'ci' });
  }

  /**
   * The list reloads only after the server has deleted the entry. If the deletion fails, the
   * reload is skipped and the row stays.
   */
  protected readonly remove = action(async (entry: string) => {
    await this.checklists.deleteSelectedQas(entry);
    this.lists().reload();
  });

  /** The selection. The statuses of the inspections come from the inspector's own lists. */
  private async selection(): Promise<Row[]> {
    // Both lists are requested before the selection is awaited, so that the requests overlap.
    // Within this method, `own` hides the function of the same name.
    const own = relatedData({
      active: this.checklists.getChecklistActive('CI'),
      history: this.checklists.getChecklistHistory('CI'),
    });
    // The selection itself is essential: if this request fails, the whole method fails, whereas
    // the statuses may be absent.
    const entries = await this.checklists.getSelectedQas();
    await own.waitBriefly();
    // A list without a result counts as empty. Its checklists then have no status, but the
    // selection still appears.
    const { active = [], history = [] } = own();
    // For a checklist in both lists the later pair wins, so the status from the history replaces
    // the one from the active list.
    const statuses = new Map([...active, ...history].map((row) => [row.checklist_id, row.checklist_status]));
    return entries.map(chosen).map((row) => ({ ...row, checklist_status: statuses.get(row.id) }));
  }

  private async go(screen: string, queryParams: object): Promise<void> {
    // The landing page's entry in the browser's history is replaced, so the browser's Back button
    // doesn't return to it.
    await this.router.navigate(['/tabs-cm', screen], { queryParams, replaceUrl: true });
  }
}

function chosen({ _id, checklist_id }: CmCartEntry): Row {
  // Here `checklist_id` holds the checklist itself, not just its id. The outer `_id` belongs to
  // the entry and the inner one to the checklist, and mixing them up would remove or open the
  // wrong thing. Without a team or an assessor, the name stays undefined.
  const { _id: id, checklist_number, created_at, checklist_team_members: team } = checklist_id;
  return { id, checklist_number, created_at, assessor: team?.qa?.assessor_id?.full_name, entry: _id };
}

function own({ checklist_id: id, ...row }: CmChecklistListRow): Row {
  // In a list's row, unlike in a selection's entry, `checklist_id` is the plain id. It is only
  // renamed, and the other fields pass through unchanged.
  return { ...row, id };
}
