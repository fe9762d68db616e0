import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { dateText } from '../../core/dates';
import { action } from '../../core/ui/action';
import { FocusService } from '../../core/ui/focus.service';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { type OpenPermit, canEndUnloaded } from '../../permits/open-permit';
import { type EndingWords, PermitEndingComponent } from '../../permits/permit-ending.component';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { nameOf, textsIn } from '../../people/person';
import type { Submission } from '../../records/open-record';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { CountdownComponent } from '../countdown.component';
import type { CrewRow } from '../crew';
import { newPermit } from '../new-permit';
import { OpenConfinedSpacePermit } from '../open-confined-space-permit';
import { SUPERVISORS_LANDING } from '../supervisors-landing';
import { RoleRowsComponent } from '../role-rows.component';
import { supervisorControls } from './supervisor-controls';

const ENDING: EndingWords = {
  photo: 'Closing photo',
  declaration: 'Authorised Entrant have exited the confined space and take closing photo.',
  close: 'Closed (PTW Ditamatkan)',
  terminate: 'Terminated (PTW Dibatalkan)',
  closed: 'Success',
  terminated: 'Success',
};

/** A permit with everything that the Entry Supervisor can do about it. */
@Component({
  selector: 'app-es-main',
  imports: [
    CountdownComponent,
    PermitEndingComponent,
    PermitScreenComponent,
    RoleRowsComponent,
    RouterLink,
    WarningsComponent,
  ],
  templateUrl: './es-main.page.html',
})
export class EsMainPage {
  private readonly confinedSpace = inject(ConfinedSpacePermitsService);
  protected readonly open = inject(OpenConfinedSpacePermit);
  private readonly focus = inject(FocusService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);

  protected readonly ending = ENDING;
  protected readonly landing = SUPERVISORS_LANDING;
  protected readonly new = newPermit();
  protected readonly permit = this.open.permit;
  private readonly canEndUnloaded = canEndUnloaded();
  protected readonly controls = computed(() => {
    const permit = this.permit.value();
    return permit || this.canEndUnloaded() ? supervisorControls(permit) : undefined;
  });

  /** While the permit is reloading, its buttons still belong to the previous status. */
  protected readonly busy = computed(() => this.submit.busy() || this.permit.isLoading());

  private get record() {
    return this.open.record;
  }

  protected readonly submit = this.decide((id) => this.permits.reviewPermitRequest(id, true));

  protected async answerRejection(): Promise<void> {
    const shown = this.open.current;
    const message = textsIn(this.record.permit_forms?.evaluate_comment).join(', ');
    const answer = await this.questions.choose(
      { header: 'Rejected by PI', message },
      ['Edit', 'New Permit'],
      'New Permit', // cancels this one
    );
    if (answer === 'Edit') await this.edit(shown);
    if (answer === 'New Permit') await this.cancel(shown);
  }
  protected readonly edit = this.decide((id) => this.confinedSpace.aknowledgePermitRejection(id));
  private readonly cancel = action(async (shown: OpenPermit) => {
    await this.open.submit({ ...this.permits.cancelPermit(this.record._id), shown });
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
    void this.toasts.success();
  });

  protected async recordExit(entrant: CrewRow): Promise<void> {
    // Several entrants may be inside: the name of the one who comes out is the largest text.
    const header = nameOf(entrant.holder);
    const message = `Confirm Authorised Entrant (AE) has exited\n${dateText(Date.now(), 'declared')}`;
    const dangers = this.open.warnings();
    if (await this.questions.choose({ header, message, dangers }, ['Submit']))
      await this.declareExit(entrant);
  }
  protected readonly declareExit = action(async (entrant: CrewRow) => {
    const exit = this.confinedSpace.aeDeclareExit(this.record._id, entrant.role_user_id);
    await this.open.submitUnchecked(exit);
    this.open.addExit(entrant);
    // If this fails, the screen keeps showing who else is inside.
    const refreshed = this.open.refresh().catch((thrown) => this.toasts.failure(thrown));
    // The person's row moves then, and would lose the focus.
    void refreshed.finally(() => this.focus.remember()());
  });

  /** Returns an action that sends a decision, unless anything in the permit has changed, and then reloads the permit. */
  private decide(decision: (id: string) => Submission<OpenPermit>) {
    return action(async (shown?: OpenPermit) => {
      await this.open.submit({ ...decision(this.record._id), shown });
      this.permit.reload();
      void this.toasts.success();
    });
  }
}
