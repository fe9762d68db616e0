/*
 * Asks the Permit Issuer for a message and sends it as the acknowledgement of the open permit. The
 * button only opens the question; `acknowledge` is handed to it and does the sending. The message
 * is a draft shared by both, and a permit has to be open before this component is created.
 */
import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { formDraft } from '../core/ui/form-draft';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { OpenPermitService } from './open-permit';
import { PermitsService } from './permits.service';

/** The button with which the Permit Issuer acknowledges that the work has ended. */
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

  /**
   * The draft belongs to this form and this permit, so a message isn't offered for another permit.
   * The record supplies no text to start from.
   */
  private readonly message = formDraft({
    form: 'acknowledgement',
    recordId: this.open.id()!,
    fromRecord: () => '',
  });

  protected async ask(): Promise<void> {
    const header = 'Acknowledge Completion';
    const message = 'Please acknowledge permit completion';
    const placeholder = 'Please enter message here';
    const dangers = this.open.dangers();
    await this.questions.askForText(
      { header, message, dangers },
      placeholder,
      this.message,
      this.acknowledge,
    );
  }

  protected readonly acknowledge = action(async () => {
    const { _id } = this.open.record;
    // Has to succeed first: if it throws, the lines below don't run, and the message is still
    // there for another try.
    await this.open.submitUnchecked(this.permits.aknowledgePermitCompletion(_id, this.message()));
    this.message.discard();
    // Replaces the history entry, so that going back doesn't lead to the permit just acknowledged.
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success('Completion acknowledged');
  });
}
