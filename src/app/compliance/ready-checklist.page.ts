import { Component, computed, inject } from '@angular/core';
import { RouterLink, RouterOutlet } from '@angular/router';
import { ChecklistScreenComponent } from '../records/checklist-screen.component';
import { hasAnswers } from './assessment';
import type { CmChecklistRecord } from './checklist-record';
import { isSubmitted } from './checklist-status';
import { QuestionsErrorComponent } from './questions-error.component';
import { OpenChecklistService } from './open-checklist';

/**
 * The frame of the screens on which items are answered. They open once the questions have loaded. If an earlier step of a new
 * checklist is incomplete, the user is led there first.
 */
@Component({
  selector: 'app-ready-checklist',
  imports: [ChecklistScreenComponent, QuestionsErrorComponent, RouterLink, RouterOutlet],
  template: `
    @if (!step() && open.hasQuestions()) {
      <router-outlet />
    } @else {
      <app-checklist-screen heading="Assessment" [about]="open.name()">
        @if (step(); as step) {
          <section class="card centred">
            <p class="title">Complete the earlier steps first</p>
            <!-- Not as a saved checklist: its stop-work step would say that work may have been stopped. -->
            <a class="primary" [routerLink]="['/tabs-cm', step]" [queryParams]="{ id: open.id() }" replaceUrl>
              Continue
            </a>
          </section>
        } @else {
          <app-questions-error />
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
  if (hasAnswers(checklist.checklist_segment?.qa) || isSubmitted(checklist.checklist_status, 'QA')) {
    return undefined;
  }
  if (!checklist_type_id) return checklist_regional_info ? 'qa-cm-info' : 'qa-cm-divisions';
  return team?.auditee?.team_leader_id ? undefined : 'qa-cm-members';
}
