/*
 * Shows the Requestor's console and starts new permits, after a question that decides both how the
 * permit is created and which page comes first.
 */
import { Component, inject } from '@angular/core';
import { QuestionsService } from '../../core/ui/questions.service';
import { chooseNearHighVoltage } from '../../high-risk-work/choose-type';
import { beginPermit } from '../../permits/begin-permit';
import { ConsoleComponent } from '../console.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';

/** The Requestor's permits. A new one can be started only while no other is active. */
@Component({
  selector: 'app-requester',
  imports: [ConsoleComponent],
  template: `
    <app-console role="REQUESTER" #console>
      @if (console.hasNoOpenPermit()) {
        <div class="footer" footer>
          <button class="primary" [disabled]="new.busy()" (click)="new()">New Permit</button>
        </div>
      }
    </app-console>
  `,
})
export class RequesterPage {
  private readonly permits = inject(HighRiskPermitsService);
  private readonly questions = inject(QuestionsService);

  /**
   * Undefined means that the question was left without an answer, and no permit is begun. False is
   * a real answer, so the check can't be for a falsy value.
   */
  protected readonly new = beginPermit(async () => {
    const nearHighVoltage = await chooseNearHighVoltage(this.questions);
    if (nearHighVoltage === undefined) return undefined;
    return {
      // Handed over as a function: nothing is created at this point.
      create: () => this.permits.createHRPermit({ nearHighVoltage }),
      firstStep: nearHighVoltage ? '/hrhvmenu' : '/hrpermit',
    };
  });
}
