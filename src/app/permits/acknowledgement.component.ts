import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { entries } from '../core/ui/entries';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { OpenPermitService } from './open-permit';
import { PermitsService } from './permits.service';

/** Where the issuer acknowledges that the work on the permit on screen is over. */
@Component({
  selector: 'app-acknowledgement',
  template: `
    <div class="staying">
      <button class="primary" [disabled]="acknowledge.busy()" (click)="ask()">Acknowledge</button>
    </div>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class AcknowledgementComponent {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  /** The list from which the permit was opened. */
  readonly home = input.required<string>();

  private readonly message = entries({
    form: 'acknowledgement',
    record: this.open.id()!,
    begin: () => '',
  });

  protected async ask(): Promise<void> {
    const header = 'Acknowledge Completion';
    const message = 'Please acknowledge permit completion';
    const placeholder = 'Please enter message here';
    await this.questions.askForText({ header, message }, placeholder, this.message, this.acknowledge);
  }

  protected readonly acknowledge = action(async () => {
    const { _id } = this.open.record;
    await this.open.act(this.permits.aknowledgePermitCompletion(_id, this.message()));
    this.message.forget();
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success('Completion acknowledged');
  });
}
