import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { QuestionsService } from '../../core/ui/questions.service';
import { ProfileComponent } from '../../people/profile.component';
import { beginPermit } from '../../permits/begin-permit';
import { PermitCardComponent } from '../../permits/permit-card.component';
import type { RoleAssignment } from '../../permits/permit-record';
import { type EndedStatus, HighRiskPermitsService } from '../high-risk-permits.service';

const ACTIVE = 'Active';
const KINDS = ['PTW High Risk', 'PTW High Risk Near High Voltage'];

/** The Requestor's permits. He works on one at a time: while it is under way he can't begin another. */
@Component({
  selector: 'app-requester',
  imports: [ListsComponent, PermitCardComponent, ProfileComponent],
  template: `
    <app-lists heading="Requestor" [tabs]="tabs">
      <app-profile highRisk />
      <ng-template let-permit let-list="list">
        <app-permit-card
          [permit]="permit"
          [next]="permit.role_action"
          [ended]="list !== ACTIVE"
          (opened)="router.navigateByUrl('/modalpopup')"
        />
      </ng-template>
      @if (mayBegin()) {
        <div class="footer" footer>
          <button class="primary" [disabled]="new.busy()" (click)="new()">New Permit</button>
        </div>
      }
    </app-lists>
  `,
})
export class RequesterPage {
  private readonly permits = inject(HighRiskPermitsService);
  private readonly questions = inject(QuestionsService);
  protected readonly router = inject(Router);
  protected readonly ACTIVE = ACTIVE;
  private readonly active = signal<RoleAssignment[] | undefined>(undefined);
  protected readonly mayBegin = computed(() => this.active()?.length === 0);

  protected readonly tabs: ListTab<RoleAssignment>[] = [
    { name: ACTIVE, lists: [{ name: ACTIVE, rows: () => this.loadActive(), onlyFilled: true, empty: '' }] },
    this.ended('Terminated', ['TERMINATED']),
    this.ended('Closed', ['CLOSED', 'AUTOCLOSED']),
  ];

  protected readonly new = beginPermit(async () => {
    const kind = await this.questions.choose({ header: 'Choose Type of PTW' }, KINDS);
    if (!kind) return undefined;
    const nearHighVoltage = kind === KINDS[1];
    return {
      create: () => this.permits.createHRPermit({ nearHighVoltage }),
      firstStep: nearHighVoltage ? '/hrhvmenu' : '/hrpermit',
    };
  });

  /** Latest first. Nobody else knows of a draft. */
  private async loadActive(): Promise<RoleAssignment[]> {
    const rows = await this.permits.getRequestorActivePermit();
    const shown = rows.filter(({ permit_status }) => permit_status !== 'DRAFT').reverse();
    this.active.set(shown);
    return shown;
  }

  private ended(name: string, statuses: EndedStatus[]): ListTab<RoleAssignment> {
    const rows = async () => {
      const lists = await Promise.all(
        statuses.map((status) => this.permits.getRequestorInActivePermit(status)),
      );
      return lists.flat().sort((a, b) => b.updated_at - a.updated_at);
    };
    return { name, lists: [{ name, rows, empty: 'Permit Not Available' }] };
  }
}
