/*
 * Shows one change request next to the permit it belongs to, and offers the user the decisions
 * open to their role. The request comes from OpenChangeService, which a parent must provide. That
 * same instance also stands in for OpenRecord here, so child components that inject OpenRecord get
 * the change request and not the permit. The offers depend on the request, the user's own
 * assignment and the state of the permit.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { companyOf } from '../../permits/open-permit';
import { type PermitRecord, meaningOf } from '../../permits/permit-record';
import { OpenRecord } from '../../records/open-record';
import { changeOffersTo } from '../decisions/offers';
import { VerdictComponent } from '../decisions/verdict.component';
import { OpenChangeService } from './open-change';
import { RecordComponent } from './record.component';

/** A request to change the permit on screen, and the user's decision on it. */
@Component({
  selector: 'app-change-request',
  imports: [RecordComponent, TitleCasePipe, VerdictComponent, WaitingComponent],
  providers: [{ provide: OpenRecord, useExisting: OpenChangeService }],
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
        <p class="note">
          Company: <b>{{ companyOf(open.record.created_by_id ?? {}) }}</b>
        </p>
      </section>
      <app-high-risk-record [permit]="permit()" [change]="open.record" />
      @for (offer of offers(); track offer) {
        <app-verdict on="change" [by]="offer" />
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .card {
      gap: 4px;
    }
  `,
})
export class ChangeRequestComponent {
  private readonly role = inject(AuthService).loginRole;
  protected readonly change = inject(OpenChangeService).loaded;
  protected readonly companyOf = companyOf;
  /**
   * The permit is used for more than display: its status decides whether a verdict can still be
   * offered.
   */
  readonly permit = input.required<PermitRecord>();

  protected readonly offers = computed(() => {
    // A request that belongs to someone else is shown without any decision.
    const { record, own, isAnothers } = this.change.value()!;
    // A permit that has ended can't be changed any more.
    if (isAnothers || meaningOf(this.permit().permit_status).isOver) return [];
    // The user's own role action may be undefined if they have no assignment. Of the resulting
    // offers, only 'review' and 'evaluate' are kept, since those are the verdicts shown here.
    const offers = changeOffersTo(this.role(), record.permit_change_status, own?.role_action);
    // Requests are cancelled in the list.
    return offers.filter((offer) => offer === 'review' || offer === 'evaluate');
  });
}
