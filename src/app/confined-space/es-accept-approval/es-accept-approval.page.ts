/*
 * Lets the Entry Supervisor accept the open permit, and leads back to the landing screen
 * afterwards. The computed values follow the loaded permit and tell the template which state it is
 * in. `accept()` runs the whole sequence: `acceptPermit` sends the acceptance and starts a reload,
 * then a message with the current warnings has to be confirmed before the screen changes.
 */
import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { action } from '../../core/ui/action';
import { freshTick } from '../../core/ui/fresh-tick';
import { issueAt } from '../../core/ui/form-issue';
import { MissingComponent } from '../../core/ui/missing.component';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { OpenPermitService, canEndUnloaded } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { CountdownComponent } from '../countdown.component';
import { mayBeEdited } from '../duties';
import { SUPERVISORS_LANDING } from '../supervisors-landing';
import { RoleRowsComponent } from '../role-rows.component';

/** The Entry Supervisor accepts an approved permit. Then work can start. */
@Component({
  selector: 'app-es-accept-approval',
  imports: [
    CountdownComponent,
    MissingComponent,
    PermitScreenComponent,
    RoleRowsComponent,
    RouterLink,
    WarningsComponent,
  ],
  templateUrl: './es-accept-approval.page.html',
})
export class EsAcceptApprovalPage {
  protected readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);

  protected readonly ACCEPTANCE = issueAt('acceptance', 'To start work, tick the box above');
  protected readonly permit = this.open.permit;
  protected readonly acknowledged = freshTick(() => this.open.content());
  protected readonly isApproved = computed(() => this.permit.value()?.record.permit_status === 'APPROVED');
  private readonly canEndUnloaded = canEndUnloaded();
  /** The permit is accepted, or it can't be loaded and may have been accepted on another phone: people may be inside. */
  protected readonly isAtWork = computed(() => {
    const permit = this.permit.value();
    return permit ? meaningOf(permit.record.permit_status).isAtWork : this.canEndUnloaded();
  });
  protected readonly mayEdit = computed(() => {
    // Nothing can be edited until the permit is loaded.
    const permit = this.permit.value();
    return !!permit && mayBeEdited(permit);
  });

  protected async accept(): Promise<void> {
    // Without a truthy result the user stays here, and nobody is told to alert the entrants.
    if (!(await this.acceptPermit())) return;
    const message = 'Please alert Authorized Entrant(AE) to get ready for manhole entry';
    // Read after the acceptance, so that the message has the latest known warnings. The reload has
    // been started by then, but isn't awaited.
    const dangers = this.open.warnings();
    if (!(await this.questions.tell({ header: 'Permit Accepted', message, dangers }))) return;
    // Replaces this screen in the history, so that going back doesn't return to a permit that was
    // already accepted.
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
  }

  protected readonly acceptPermit = action(async () => {
    // Has to finish first: if it throws, neither the success message nor the reload follows. The
    // function returns no value itself, so the result that `accept()` tests comes from `action`.
    await this.open.submit(this.permits.acceptPermit(this.open.record._id));
    void this.toasts.success();
    this.permit.reload();
  });
}
