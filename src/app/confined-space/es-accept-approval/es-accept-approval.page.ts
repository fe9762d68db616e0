import { Component, computed, inject, input, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { countdown } from '../../permits/countdown';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { RoleRowsComponent } from '../../permits/role-rows.component';
import { openByNumber } from '../open-by-number';
import { SUPERVISORS_LANDING } from '../own-landing';

/** Where the Entry Supervisor accepts an approved permit, and work starts. */
@Component({
  selector: 'app-es-accept-approval',
  imports: [PermitScreenComponent, RoleRowsComponent, RouterLink],
  templateUrl: './es-accept-approval.page.html',
})
export class EsAcceptApprovalPage {
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  /** The permit's number. */
  readonly permitId = input.required<string>();

  protected readonly permit = openByNumber(this.permitId);
  protected readonly acknowledged = signal(false);
  protected readonly status = computed(() => this.permit.value()?.own?.permit_status);
  protected readonly timeLeft = countdown(this.permit);

  protected async accept(): Promise<void> {
    if (!(await this.acceptPermit())) return;
    const message = 'Please alert Authorized Entrant(AE) to get ready for manhole entry';
    if (!(await this.questions.choose({ header: 'Permit Accepted', message }, ['OK']))) return;
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
  }

  protected readonly acceptPermit = action(
    async () => {
      await this.permits.acceptPermit(this.permit.value()!.record._id);
      void this.toasts.success();
      this.permit.reload();
    },
    { words: 'permit' },
  );
}
