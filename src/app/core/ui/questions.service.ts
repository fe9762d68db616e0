import { EnvironmentInjector, Injectable, type WritableSignal, createComponent, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { AlertOptions } from '@ionic/angular';
import { FocusService } from './focus.service';
import { WarningsComponent } from './warnings.component';

interface QuestionContent {
  header?: string;
  message?: string;
  /** Warnings above the header, as on every screen. */
  dangers?: string[];
  /** False if only its buttons close it. */
  backdropDismiss?: boolean;
}

export interface Question extends QuestionContent {
  cancel?: string;
  confirm?: string;
}

/** Shows questions above the screen until the user answers or dismisses them. */
@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly alerts = inject(AlertController);
  private readonly environmentInjector = inject(EnvironmentInjector);
  private readonly focus = inject(FocusService);
  /** The headers of questions that aren't open yet. */
  private readonly unopened = new Set<string | undefined>();
  private last: Promise<unknown> = Promise.resolve();

  /** Shows information with a single button. Resolves to whether the user tapped it, and didn't just dismiss the message. */
  async tell(content: QuestionContent, read = 'OK'): Promise<boolean> {
    return !!(await this.answer(content, [read]));
  }

  /** Resolves to the tapped answer, or to undefined if the question was cancelled. An answer may be marked as `dangerous`. */
  choose<Answer extends string>(
    content: QuestionContent,
    answers: Answer[],
    dangerous?: Answer,
  ): Promise<Answer | undefined> {
    return this.answer(content, answers, 'Cancel', dangerous);
  }

  /** Asks the user to confirm something risky: the confirming button is marked as dangerous. */
  async ask({ cancel = 'Cancel', confirm = 'Confirm', ...content }: Question): Promise<boolean> {
    return !!(await this.answer(content, [confirm], cancel, confirm));
  }

  confirmationAlert(message: string): Promise<boolean> {
    return this.ask({ header: 'Confirm', message });
  }

  /**
   * Asks for a `text`, which may be empty. The question stays open until `send` has succeeded. Every keystroke is written to
   * `text`, so that nothing is lost if the question is closed, for example when the session ends.
   */
  async askForText(
    content: QuestionContent,
    placeholder: string,
    text: WritableSignal<string>,
    send: (() => Promise<boolean>) & { stopsWork?: boolean },
  ): Promise<void> {
    const onInput = ({ target }: Event) => text.set((target as HTMLTextAreaElement).value);
    await this.open({
      ...content,
      backdropDismiss: false,
      inputs: [
        { type: 'textarea', placeholder, value: text(), attributes: { ariaLabel: placeholder, onInput } },
      ],
      buttons: [
        {
          text: 'Confirm',
          handler: () => send(),
          cssClass: send.stopsWork ? 'danger-button confirms-stop' : 'primary',
        },
        { text: 'Cancel', role: 'cancel' },
      ],
    });
  }

  /** Closes all questions before the screen below them is left. They count as cancelled. */
  async closeAll(): Promise<void> {
    this.unopened.clear();
    while (await this.alerts.getTop()) await this.alerts.dismiss();
  }

  private async answer<Answer extends string>(
    content: QuestionContent,
    answers: Answer[],
    back?: string,
    dangerous?: Answer,
  ): Promise<Answer | undefined> {
    const buttons = answers.map((text: string) => ({
      text,
      role: text,
      cssClass: text === dangerous ? 'danger-button' : 'primary',
    }));
    if (back) buttons.push({ text: back, role: 'cancel', cssClass: '' });
    const { role } = await this.open({ ...content, buttons });
    return answers.find((answer) => answer === role);
  }

  /**
   * Ignores a second tap before the question covers the button. Each question waits until the one before is answered, except
   * those with a text field: they may stop work.
   */
  private async open({
    dangers = [],
    ...options
  }: AlertOptions & QuestionContent): Promise<{ role?: string }> {
    const { header, inputs } = options;
    if (this.unopened.has(header)) return {};
    this.unopened.add(header);
    const restoreFocus = this.focus.release();
    const ask = async () => {
      if (!this.unopened.has(header)) return {};
      try {
        const alert = await this.alerts.create(options);
        if (dangers.length) this.addDangers(alert, dangers);
        // The user may answer while the question still slides in, so this comes before `present()`.
        const answer = alert.onDidDismiss();
        await alert.present();
        return answer;
      } finally {
        this.unopened.delete(header);
      }
    };
    const answer = inputs ? ask() : this.last.then(ask, ask);
    if (!inputs) this.last = answer;
    return answer.finally(restoreFocus);
  }

  /** Alerts only take plain text, so the warnings are added as a component. It binds the texts, so they can't become markup. */
  private addDangers(alert: HTMLIonAlertElement, dangers: string[]): void {
    const warnings = createComponent(WarningsComponent, { environmentInjector: this.environmentInjector });
    warnings.setInput('of', dangers);
    warnings.changeDetectorRef.detectChanges();
    void alert.onDidDismiss().then(() => warnings.destroy());
    const element: HTMLElement = warnings.location.nativeElement;
    element.id = `${alert.id}-dangers`;
    const dialog = alert.querySelector('.alert-wrapper')!;
    dialog.prepend(element);
    // Screen readers read the warnings before the message.
    const described = [element.id, dialog.getAttribute('aria-describedby')];
    dialog.setAttribute('aria-describedby', described.filter(Boolean).join(' '));
  }
}
