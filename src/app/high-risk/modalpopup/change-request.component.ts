import { TitleCasePipe } from '@angular/common';
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { AuthService } from '../../core/session/auth.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { type PermitRecord, meaningOf } from '../../permits/permit-record';
import { DecisionComponent } from '../../records/decision.component';
import { OpenRecord } from '../../records/open-record';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { ChangeRequestsService, type PermitChangeRecord } from '../change-requests.service';
import { QUESTIONS, changeOffersTo } from '../decisions/offers';
import { OpenChangeService } from './open-change';
import { RecordComponent } from './record.component';
import { contentOfChange } from './recorded-permit';

/** A request to change the permit on screen: what it asks for, and the decision of whoever has to take it. */
@Component({
  selector: 'app-change-request',
  imports: [DecisionComponent, RecordComponent, TitleCasePipe, WaitingComponent],
  providers: [OpenChangeService, { provide: OpenRecord, useExisting: OpenChangeService }],
  template: `
    <app-waiting what="The change request" [of]="change" />
    @if (change.value(); as open) {
      <section class="card">
        <div class="row">
          <h2 class="title">{{ open.own?.permit_change_number ?? 'Change request' }}</h2>
          <span class="chip {{ open.record.permit_change_status }}">
            {{ open.record.permit_change_status | titlecase }}
          </span>
        </div>
      </section>
      <app-high-risk-record [permit]="permit()" [change]="open.record" />
      @for (offer of offers(); track offer) {
        <app-decision
          inSight
          [heading]="questions[offer].heading"
          [approval]="questions[offer].approval"
          rejection="Reject"
          [tell]="tell"
          [send]="send[offer]"
        />
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ChangeRequestComponent {
  private readonly changes = inject(ChangeRequestsService);
  private readonly role = inject(AuthService).loginRole;
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
  protected readonly change = inject(OpenChangeService).loaded;
  readonly permit = input.required<PermitRecord>();

  constructor() {
    // Whoever loads the permit again wants to know how both stand now.
    let isFirst = true;
    effect(() => {
      this.permit();
      if (!isFirst) untracked(() => this.change.reload());
      isFirst = false;
    });
  }

  protected readonly offers = computed(() => {
    const { record, roles, own } = this.change.value()!;
    // Only who is named on it decides; his row may be missing because none could be loaded. A permit that has ended is
    // changed no more.
    if ((roles && !own) || meaningOf(this.permit().permit_status).isOver) return [];
    const offers = changeOffersTo(this.role(), record.permit_change_status, own?.role_action);
    // It is given up in the list.
    return offers.filter((offer) => offer === 'review' || offer === 'evaluate');
  });
  protected readonly questions = QUESTIONS;
  protected readonly tell = ({ record }: { record: PermitChangeRecord }) => contentOfChange(record);
  protected readonly send = {
    review: async (id: string, confirmed: boolean, comment: string) => {
      await this.changes.updateSupervisorModifyPermitSubmissionToPermitIssuer(id, confirmed, comment || '-');
      await this.leave(
        confirmed ? 'Your modify permit successfully submitted...' : 'Change request rejected',
      );
    },
    evaluate: async (id: string, approved: boolean, comment: string) => {
      await this.changes.updatePermitIssuerModifyPermitApprovalSubmission(id, approved, comment || '-');
      await this.leave(approved ? 'Change request approved' : 'Change request rejected');
    },
  };

  private async leave(done: string): Promise<void> {
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success(done);
  }
}
