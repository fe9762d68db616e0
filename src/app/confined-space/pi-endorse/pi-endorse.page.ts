import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { QuestionsService } from '../../core/ui/questions.service';
import { OpenPermitService } from '../../permits/open-permit';
import { hasEnded } from '../../permits/permit-record';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { RoleRowsComponent } from '../role-rows.component';
import { EvidenceComponent } from '../../photos/evidence.component';

/** Where the issuer acknowledges that a permit's work is over. */
@Component({
  selector: 'app-pi-endorse',
  imports: [DateTextPipe, EvidenceComponent, PermitScreenComponent, RoleRowsComponent],
  templateUrl: './pi-endorse.page.html',
})
export class PiEndorsePage {
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  protected readonly permit = inject(OpenPermitService).permit;
  /** His list may also hold permits on which somebody is at work. */
  protected readonly closed = computed(() => {
    const record = this.permit.value()?.record;
    return record && hasEnded(record.permit_status) ? record.updated_at : undefined;
  });

  protected async onAcknowledgePressed(): Promise<void> {
    const header = 'Acknowledge Completion';
    const message = 'Please acknowledge permit completion';
    await this.questions.askForText({ header, message }, 'Please enter message here', this.acknowledge);
  }

  private readonly acknowledge = action(async (message: string) => {
    await this.permits.aknowledgePermitCompletion(this.permit.value()!.record._id, message);
    await this.close();
  });

  protected async close(): Promise<void> {
    await this.router.navigateByUrl('/tabs/pi-main?segment=endorse', { replaceUrl: true });
  }
}
