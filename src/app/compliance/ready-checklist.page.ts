import { Component, computed, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ChecklistScreenComponent } from '../checklists/checklist-screen.component';
import { AuthService } from '../core/session/auth.service';
import { hasAnswers } from './assessment';
import type { CmChecklistRecord } from './checklist-record';
import { OpenChecklistService } from './open-checklist';

/**
 * Around the screens on which items are answered: they open once it is known what is asked. A draft that isn't described
 * yet is gone on with first.
 */
@Component({
  selector: 'app-ready-checklist',
  imports: [ChecklistScreenComponent, RouterOutlet],
  template: `
    @if (isReady()) {
      <router-outlet />
    } @else {
      <app-checklist-screen heading="Assessment" [about]="open.name()">
        <section class="card centred">
          @if (step(); as step) {
            <p class="title">This checklist is not described yet</p>
            <button class="primary" (click)="open.goOn(step)">Continue</button>
          } @else {
            <p class="title">What is asked could not be loaded</p>
            <button class="primary" [disabled]="open.loaded.loading()" (click)="open.loaded.reload()">
              Try again
            </button>
          }
        </section>
      </app-checklist-screen>
    }
  `,
})
export class ReadyChecklistPage {
  private readonly role = inject(AuthService).loginRole;
  protected readonly open = inject(OpenChecklistService);
  protected readonly step = computed(() => stepMissing(this.open.record()!));
  protected readonly isReady = computed(() => {
    const { record, asked } = this.open.loaded.value()!;
    // An assessor goes on with his answers; whoever reworks never sees those.
    const isBegun = this.role() !== 'REWORK' && hasAnswers(record.checklist_segment?.qa);
    return !this.step() && (!!asked?.segments.length || isBegun);
  });
}

/** The first step before the assessment that somebody left undone; nothing once all are. */
function stepMissing(checklist: CmChecklistRecord): string | undefined {
  const { checklist_regional_info, checklist_type_id, checklist_team_members: team } = checklist;
  // Whoever is missing by now, an assessment that was begun goes on.
  if (hasAnswers(checklist.checklist_segment?.qa)) return undefined;
  if (!checklist_type_id) return checklist_regional_info ? 'qa-cm-info' : 'qa-cm-divisions';
  return team?.auditee?.team_leader_id ? undefined : 'qa-cm-members';
}
