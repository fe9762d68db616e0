/*
 * Lists the checklists that await rework in a single tab and opens the rework page for the one the
 * user picks. The list component gets a function that fetches the rows, and hands each row to a
 * card, whose event leads to openChecklist.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { ProfileComponent } from '../../people/profile.component';
import { ChecklistCardComponent } from '../checklist-card.component';
import type { CmChecklistListRow } from '../checklist-record';
import { ChecklistCmService } from '../checklist-cm.service';

/** The checklists with faults that the user has to correct. */
@Component({
  selector: 'app-rework-cm-landing',
  imports: [ChecklistCardComponent, ListsComponent, ProfileComponent],
  template: `
    <app-lists heading="Compliance Management" [tabs]="tabs">
      <app-profile />
      <ng-template let-row>
        <app-checklist-card [checklist]="row" next="Rework" yours (opened)="openChecklist(row)" />
      </ng-template>
    </app-lists>
  `,
})
export class ReworkCmLandingPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly router = inject(Router);

  protected readonly tabs: ListTab<CmChecklistListRow>[] = [
    {
      name: 'Checklist',
      lists: [
        {
          name: 'Checklist',
          // A function, so nothing is requested until the rows are asked for.
          rows: () => this.checklists.getChecklistRework(),
          empty: 'No checklist yet...',
        },
      ],
    },
  ];

  protected async openChecklist({ checklist_id: id }: CmChecklistListRow): Promise<void> {
    // replaceUrl puts the new page in the place of this list in the browser history, so going back
    // doesn't return here.
    await this.router.navigate(['/tabs-cm/rework-cm-assess'], { queryParams: { id }, replaceUrl: true });
  }
}
