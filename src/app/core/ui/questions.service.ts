import { EnvironmentInjector, Injectable, type WritableSignal, createComponent, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { AlertOptions } from '@ionic/angular';
import { FocusService } from './focus.service';
import { WarningsComponent } from './warnings.component';

interface Matter {
  header?: string;
  message?: string;
  /** Shown above the header, as on every screen. */
  dangers?: string[];
}

export interface Question extends Matter {
  cancel?: string;
  confirm?: string;
}

/** Questions that stand above the screen until they are answered or dismissed. */
@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly alerts = inject(AlertController);
  private readonly environmentInjector = inject(EnvironmentInjector);
  private readonly focus = inject(FocusService);
  /** By their headers, those that aren't open yet. */
  private readonly coming = new Set<string | undefined>();
  private last: Promise<unknown> = Promise.resolve();

  /** What there is to know, with nothing to decide. Resolves to whether it was read, not merely dismissed. */
  async tell(matter: Matter, read = 'OK'): Promise<boolean> {
    return !!(await this.answer(matter, [read]));
  }

  /** Resolves to the tapped answer, or to undefined if the question was cancelled. An answer may be marked as `dangerous`. */
  choose<Answer extends string>(
    matter: Matter,
    answers: Answer[],
    dangerous?: Answer,
  ): Promise<Answer | undefined> {
    return this.answer(matter, answers, 'Cancel', dangerous);
  }

  /** Whether he is sure of what he may regret: nothing about it invites him. */
  async ask({ cancel = 'Cancel', confirm = 'Confirm', ...matter }: Question): Promise<boolean> {
    return !!(await this.answer(matter, [confirm], cancel, confirm));
  }

  confirmationAlert(message: string): Promise<boolean> {
    return this.ask({ header: 'Confirm', message });
  }

  /**
   * Asks for a `text`, which may stay empty, and stays until `send` has done its work. Each letter is in it at once: what
   * takes the question along, such as a session that ends, takes nothing that was written.
   */
  async askForText(
    matter: Matter,
    placeholder: string,
    text: WritableSignal<string>,
    send: (() => Promise<boolean>) & { stopsWork?: boolean },
  ): Promise<void> {
    const onInput = ({ target }: Event) => text.set((target as HTMLTextAreaElement).value);
    await this.open({
      ...matter,
      backdropDismiss: false,
      inputs: [
        { type: 'textarea', placeholder, value: text(), attributes: { ariaLabel: placeholder, onInput } },
      ],
      buttons: [
        { text: 'Confirm', handler: () => send(), cssClass: send.stopsWork ? 'danger-button' : 'primary' },
        { text: 'Cancel', role: 'cancel' },
      ],
    });
  }

  /** For whoever has to leave the screen below: what is still asked goes unanswered. */
  async closeAll(): Promise<void> {
    this.coming.clear();
    while (await this.alerts.getTop()) await this.alerts.dismiss();
  }

  private async answer<Answer extends string>(
    matter: Matter,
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
    const { role } = await this.open({ ...matter, buttons });
    return answers.find((answer) => answer === role);
  }

  /**
   * A second tap, before the question covers the button, asks nothing. Any other question waits until the one before it is
   * answered, but for what needs a text: that may stop work.
   */
  private async open({ dangers = [], ...options }: AlertOptions & Matter): Promise<{ role?: string }> {
    const { header, inputs } = options;
    if (this.coming.has(header)) return {};
    this.coming.add(header);
    const giveFocusBack = this.focus.remember();
    const ask = async () => {
      if (!this.coming.has(header)) return {};
      try {
        const alert = await this.alerts.create(options);
        if (dangers.length) this.addDangers(alert, dangers);
        // The user may answer while it still slides in.
        const answer = alert.onDidDismiss();
        await alert.present();
        return answer;
      } finally {
        this.coming.delete(header);
      }
    };
    const answer = inputs ? ask() : this.last.then(ask, ask);
    if (!inputs) this.last = answer;
    return answer.finally(giveFocusBack);
  }

  /** Alerts only take plain text. The component that all screens use binds the texts, so they can't become markup. */
  private addDangers(alert: HTMLIonAlertElement, dangers: string[]): void {
    const warnings = createComponent(WarningsComponent, { environmentInjector: this.environmentInjector });
    warnings.setInput('of', dangers);
    warnings.changeDetectorRef.detectChanges();
    void alert.onDidDismiss().then(() => warnings.destroy());
    const element: HTMLElement = warnings.location.nativeElement;
    element.id = `${alert.id}-dangers`;
    const dialog = alert.querySelector('.alert-wrapper')!;
    dialog.prepend(element);
    // Screen readers read them before the message.
    const described = [element.id, dialog.getAttribute('aria-describedby')];
    dialog.setAttribute('aria-describedby', described.filter(Boolean).join(' '));
  }
}
