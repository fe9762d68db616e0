import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { dateText } from '../../core/dates';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { OpenPermitService } from '../../permits/open-permit';
import type { RoleAssignment } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { CountdownComponent } from '../countdown.component';
import { newPermit } from '../new-permit';
import { SUPERVISORS_LANDING } from '../own-landing';
import { RoleRowsComponent } from '../role-rows.component';
import { PermitEndingComponent } from './permit-ending.component';
import { supervisorControls } from './supervisor-controls';

/** The Entry Supervisor's console for one of his permits. */
@Component({
  selector: 'app-es-main',
  imports: [CountdownComponent, PermitEndingComponent, PermitScreenComponent, RoleRowsComponent, RouterLink],
  templateUrl: './es-main.page.html',
})
export class EsMainPage {
  private readonly confinedSpace = inject(ConfinedSpacePermitsService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);

  protected readonly new = newPermit();
  protected readonly permit = inject(OpenPermitService).permit;
  protected readonly controls = computed(() => {
    const permit = this.permit.value();
    return permit && supervisorControls(permit);
  });

  /** While the permit is read again, its buttons belong to how it was before. */
  protected readonly busy = computed(() => this.submit.busy() || this.permit.loading());

  private get record() {
    return this.permit.value()!.record;
  }

  protected readonly submit = this.act(() => this.permits.reviewPermitRequest(this.record._id, true));

  protected async answerRejection(): Promise<void> {
    const message = this.record.permit_forms?.evaluate_comment?.join(', ');
    const answer = await this.questions.choose({ header: 'Rejected by PI', message }, ['Edit', 'New Permit']);
    if (answer === 'Edit') await this.edit();
    if (answer === 'New Permit') await this.giveUp();
  }
  protected readonly edit = this.act(() => this.confinedSpace.aknowledgePermitRejection(this.record._id));
  protected readonly giveUp = this.act(() => this.permits.cancelPermit(this.record._id), SUPERVISORS_LANDING);

  /** Several may be inside: whoever comes out must not be taken for another. */
  protected nameOf({ role_user_id, role_user_fullname }: RoleAssignment): string | undefined {
    const entrants = this.record.permit_forms?.permit_form_team_members?.ae_team_members ?? [];
    const entrant = entrants.find(({ ae_id }) => ae_id?._id === role_user_id);
    return entrant?.ae_id?.full_name ?? role_user_fullname;
  }

  protected async recordExit(entrant: RoleAssignment): Promise<void> {
    const header = 'Confirm Authorised Entrant (AE) has exited';
    const message = [this.nameOf(entrant), dateText(Date.now(), 'declared')].filter(Boolean).join(', ');
    if (await this.questions.choose({ header, message }, ['Submit'])) await this.declareExit(entrant);
  }
  protected readonly declareExit = this.act(({ permit_id, role_user_id }: RoleAssignment) =>
    this.confinedSpace.aeDeclareExit(permit_id, role_user_id),
  );

  /** Something that is done to the permit, which then looks different; or is over, and the list follows. */
  private act<Arguments extends unknown[]>(work: (...given: Arguments) => Promise<void>, next?: string) {
    return action(async (...given: Arguments) => {
      await work(...given);
      if (next) await this.router.navigateByUrl(next, { replaceUrl: true });
      else this.permit.reload();
      void this.toasts.success();
    });
  }
}
