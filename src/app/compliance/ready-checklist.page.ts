import { Component, computed, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ChecklistScreenComponent } from '../records/checklist-screen.component';
import { hasAnswers } from './assessment';
import type { CmChecklistRecord } from './checklist-record';
import { isHandedIn } from './checklist-status';
import { NotAskedComponent } from './not-asked.component';
import { OpenChecklistService } from './open-checklist';

/**
 * Around the screens on which items are answered: they open once it is known what is asked. A draft that isn't described
 * yet is gone on with first.
 */
@Component({
  selector: 'app-ready-checklist',
  imports: [ChecklistScreenComponent, NotAskedComponent, RouterOutlet],
  template: `
    @if (!step() && open.isAskedKnown()) {
      <router-outlet />
    } @else {
      <app-checklist-screen heading="Assessment" [about]="open.name()">
        @if (step(); as step) {
          <section class="card centred">
            <p class="title">Complete the earlier steps first</p>
            <button class="primary" (click)="open.openStep(step)">Continue</button>
          </section>
        } @else {
          <app-not-asked />
        }
      </app-checklist-screen>
    }
  `,
})
export class ReadyChecklistPage {
  protected readonly open = inject(OpenChecklistService);
  protected readonly step = computed(() => stepMissing(this.open.record()!));
}

/** The first incomplete step before the assessment, if there is one. */
function stepMissing(checklist: CmChecklistRecord): string | undefined {
  const { checklist_regional_info, checklist_type_id, checklist_team_members: team } = checklist;
  // Once the assessment has answers or is submitted, missing details no longer block it.
  if (hasAnswers(checklist.checklist_segment?.qa) || isHandedIn(checklist.checklist_status, 'QA')) {
    return undefined;
  }
  if (!checklist_type_id) return checklist_regional_info ? 'qa-cm-info' : 'qa-cm-divisions';
  return team?.auditee?.team_leader_id ? undefined : 'qa-cm-members';
}
