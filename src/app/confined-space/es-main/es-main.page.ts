import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { countdown } from '../../permits/countdown';
import type { RoleAssignment } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { RoleRowsComponent } from '../../permits/role-rows.component';
import type { UploadResult } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { newPermit } from '../new-permit';
import { openByNumber } from '../open-by-number';
import { SUPERVISORS_LANDING } from '../own-landing';
import { supervisorControls } from './supervisor-controls';

/** The Entry Supervisor's console for one of his permits. */
@Component({
  selector: 'app-es-main',
  imports: [PermitScreenComponent, PhotoSlotComponent, RoleRowsComponent, RouterLink],
  templateUrl: './es-main.page.html',
})
export class EsMainPage {
  private readonly permits = inject(PermitsService);
  private readonly photos = inject(PhotosService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  /** The permit's number. */
  readonly permitId = input.required<string>();

  protected readonly new = newPermit();
  protected readonly permit = openByNumber(this.permitId);
  protected readonly controls = computed(() => {
    const permit = this.permit.value();
    return permit && supervisorControls(permit);
  });
  protected readonly timeLeft = countdown(this.permit);
  /** Shows the site as it was left, without anybody inside. */
  protected readonly closingPhoto = signal<UploadResult | undefined>(undefined);

  /** A photo is on its way, or the permit is read again: until then its buttons belong to how it was before. */
  protected readonly busy = computed(() => this.submit.busy() || this.photos.busy() || this.permit.loading());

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
  protected readonly edit = this.act(() => this.permits.aknowledgePermitRejection(this.record._id));
  protected readonly giveUp = this.act(() => this.permits.cancelPermit(this.record._id), SUPERVISORS_LANDING);

  /** Several may be inside: whoever comes out must not be taken for another. */
  protected nameOf({ role_user_id }: RoleAssignment): string | undefined {
    const entrants = this.record.permit_forms?.permit_form_team_members?.ae_team_members;
    return entrants?.find(({ ae_id }) => ae_id._id === role_user_id)?.ae_id.full_name;
  }

  protected async recordExit(entrant: RoleAssignment): Promise<void> {
    const header = 'Confirm Authorised Entrant (AE) has exited';
    const now = new DatePipe('en').transform(Date.now(), 'HH:mm:ss dd-MM-yyyy');
    const message = [this.nameOf(entrant), now].filter(Boolean).join(', ');
    if (await this.questions.choose({ header, message }, ['Submit'])) await this.declareExit(entrant);
  }
  protected readonly declareExit = this.act(({ permit_id, role_user_id }: RoleAssignment) =>
    this.permits.aeDeclareExit(permit_id, role_user_id),
  );

  protected readonly close = this.act(
    () => this.permits.closePermit(this.record._id, this.closingPhoto()!.url),
    SUPERVISORS_LANDING,
  );

  protected async askToTerminate(): Promise<void> {
    const header = 'Are you sure to terminate permit?';
    const message = 'Please enter your reason to terminate.';
    await this.questions.askForText({ header, message }, 'Please enter text', this.terminate);
  }
  protected readonly terminate = this.act(
    (reason: string) => this.permits.terminatePermit(this.record._id, reason, this.closingPhoto()!.url),
    SUPERVISORS_LANDING,
  );

  /** Something that is done to the permit, which then looks different; or is over, and the list follows. */
  private act<Arguments extends unknown[]>(work: (...given: Arguments) => Promise<void>, next?: string) {
    return action(
      async (...given: Arguments) => {
        await work(...given);
        if (next) await this.router.navigateByUrl(next, { replaceUrl: true });
        else this.permit.reload();
        void this.toasts.success();
      },
      { words: 'permit' },
    );
  }
}
