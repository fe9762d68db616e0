/*
 * Records whether the signed-in entrant declares to be healthy or unhealthy for work in the
 * confined space. Either button leads to a question that repeats the declaration with the current
 * time, and only a confirmed answer goes on to the submission. The permit itself then serves to
 * tell whether the declaration arrived, by looking for the entrant's row with the same answer.
 * After success the entrant returns to the landing screen.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { partsOf } from '../../confined-work/confined-space-work';
import { dateText } from '../../core/dates';
import { AuthService } from '../../core/session/auth.service';
import { MinuteClockService } from '../../core/device/minute-clock.service';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { QuestionsService } from '../../core/ui/questions.service';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { EntrantDeclarationComponent } from '../entrant-declaration.component';

/** An entrant declares to be healthy or unhealthy. */
@Component({
  selector: 'app-ae-health',
  imports: [DateTextPipe, EntrantDeclarationComponent],
  template: `
    <app-entrant-declaration title="Declaration of Health Status">
      <p>
        I hereby declare today <time>{{ now() | dateText: 'second' }}</time>
      </p>
      <div class="choice">
        <button class="secondary" [disabled]="submit.busy()" (click)="declare(true)">Healthy</button>
        <button class="secondary" [disabled]="submit.busy()" (click)="declare(false)">Unhealthy</button>
      </div>
      <p>to enter and work in the confined space</p>
    </app-entrant-declaration>
  `,
  styles: `
    /* In very large type, each answer has a line. */
    .choice {
      display: flex;
      flex-wrap: wrap;
      gap: 12px;
    }
    button {
      flex: 1 1 0;
      min-width: min-content;
      padding-inline: 4px;
    }
  `,
})
export class AeHealthPage {
  private readonly auth = inject(AuthService);
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  protected readonly now = inject(MinuteClockService).now;

  protected async declare(isHealthy: boolean): Promise<void> {
    const health = isHealthy ? 'healthy' : 'unhealthy';
    const header = `I hereby declare today, I'm ${health} to enter and work in the confined space`;
    // The time is read anew for the question, so it can be later than the one on the page. It is
    // only shown: the request carries the entrant's id and the answer.
    const message = dateText(Date.now(), 'second');
    if (await this.questions.choose({ header, message }, ['Submit'])) {
      await this.submit(isHealthy);
    }
  }

  protected readonly submit = action(async (is_healthy: boolean) => {
    // Needs a signed-in user. Without one, this throws before anything is sent.
    const ae_id = this.auth.currentUserHR()!.user._id;
    // Both the person and the answer must match. A recorded "unhealthy" doesn't count as the
    // result of declaring "healthy".
    const isDeclared = ({ record }: OpenPermit) =>
      partsOf(record).form_segment_ae.some((one) => one.ae_id === ae_id && one.is_healthy === is_healthy);
    // An earlier declaration with the same answer isn't the result of this request.
    const wasDeclared = isDeclared(this.open.current);
    // If the same answer was already in the permit, `isDone` is false whatever the latest permit
    // shows, because the old row can't be told from a new one. `wasDeclared` therefore has to be
    // computed before sending.
    await this.open.submitUnchecked({
      send: () => this.permits.updateAetWorkType(this.open.record._id, { ae_id, is_healthy }),
      isDone: (latest) => !wasDeclared && isDeclared(latest),
    });
    await this.router.navigateByUrl('/tabs/ae-landing', { replaceUrl: true });
  });
}
