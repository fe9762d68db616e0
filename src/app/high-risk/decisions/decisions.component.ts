/*
 * Works out which decisions the user's role has on the open permit, and carries out its
 * cancellation. `offers` is the centre: it follows the permit as it loads, fails or changes, and
 * both the acknowledgement check and the warning before cancelling depend on it. Cancelling goes
 * from the question through `open.submit` to the user's own landing page.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { loadable } from '../../core/ui/loadable';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { AcknowledgementComponent } from '../../permits/acknowledgement.component';
import { type OpenPermit, OpenPermitService, canEndUnloaded } from '../../permits/open-permit';
import { type EndingWords, PermitEndingComponent } from '../../permits/permit-ending.component';
import { PermitsService } from '../../permits/permits.service';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { AmendingComponent } from '../amending.component';
import { offersTo } from './offers';
import { VerdictComponent } from './verdict.component';

const ENDING: EndingWords = {
  photo: 'Site group photo',
  noPhoto: 'No Site Photo Taken. Please take a site photo to proceed ...',
  close: 'Close Permit',
  terminate: 'Terminate Permit',
  closed: 'Permit closed',
  terminated: 'Permit terminated',
};

/**
 * Quotes the label from `ENDING`, so the warning and that wording can't drift apart.
 */
const CANCELLED_AT_WORK = `Work may be going on, and cancelling doesn't stop it. To end it, use "${ENDING.terminate}".`;

/** The decisions that the user can take on the permit that the address names. They are shown even if it couldn't be loaded. */
@Component({
  selector: 'app-high-risk-decisions',
  imports: [
    AcknowledgementComponent,
    AmendingComponent,
    PermitEndingComponent,
    VerdictComponent,
    WaitingComponent,
  ],
  templateUrl: './decisions.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class DecisionsComponent {
  protected readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly role = inject(AuthService).loginRole;
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);

  protected readonly ending = ENDING;
  protected readonly home = ownLanding(SIGN_IN_MODULES.highRisk);

  private readonly canEndUnloaded = canEndUnloaded();
  protected readonly offers = computed(() => {
    const permit = this.open.permit.value();
    if (!permit) {
      // Without a record, the status counts as UNKNOWN. While loading, only "end" passes; after a
      // failure, everything offered for UNKNOWN does. If `canEndUnloaded` says no, there is
      // nothing in either case.
      const offers = this.canEndUnloaded() ? offersTo(this.role(), 'UNKNOWN') : [];
      // The others wait for the permit: they would move when it arrives.
      return this.open.permit.hasFailed() ? offers : offers.filter((offer) => offer === 'end');
    }
    if (permit.isAnothers) return [];
    // Without a row of the user's own, the action is undefined and only role and status decide.
    return offersTo(this.role(), permit.record.permit_status, permit.own?.role_action);
  });

  /** Whether the end still has to be acknowledged: until then, the permit stays in the Permit Issuer's active list. */
  protected readonly toAcknowledge = loadable(
    () => (this.offers().includes('acknowledge') ? this.open.id() : undefined),
    (id) => this.permits.isActive(id),
    { isLive: true },
  );

  /**
   * A failed refresh resolves to undefined, so callers needn't handle a rejection.
   */
  protected readonly refresh = () => this.open.refresh().catch(() => undefined);

  protected async askToCancel(): Promise<void> {
    const header = 'Cancel Permit';
    const message =
      'Are you sure you want to cancel this permit, you will lose your data entry if you continue!';
    // Work that can be ended may be going on, and no list shows it once it is cancelled.
    const dangers = this.offers().includes('end') ? [CANCELLED_AT_WORK] : [];
    // Taken before the question, because the permit may be refreshed while the user is still
    // thinking. What is submitted then refers to the state that the user saw when asking to
    // cancel.
    const shown = this.open.current;
    if (await this.questions.ask({ header, message, dangers })) await this.cancel(shown);
  }
  protected readonly cancel = action(async (shown: OpenPermit) => {
    const id = this.open.id()!;
    // Adds the permit as the user saw it to the cancel request. If this rejects, the steps below
    // are skipped: the user stays on the permit and no success is reported.
    await this.open.submit({ ...this.permits.cancelPermit(id), shown });
    // Replaces the history entry, so that going back doesn't lead to the cancelled permit.
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success('Permit cancelled');
  });
}
