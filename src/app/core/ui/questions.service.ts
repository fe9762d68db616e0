import { Injectable, type WritableSignal, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { AlertOptions } from '@ionic/angular';
import { FocusService } from './focus.service';

interface Matter {
  header?: string;
  message?: string;
}

export interface Question extends Matter {
  cancel?: string;
  confirm?: string;
}

/** Questions that stand above the screen until they are answered or dismissed. */
@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly alerts = inject(AlertController);
  private readonly focus = inject(FocusService);
  private isOpening = false;

  /** Resolves to the answer that was pressed; to nothing when the question was dismissed. */
  async choose<Answer extends string>(matter: Matter, answers: Answer[]): Promise<Answer | undefined> {
    const buttons = answers.map((text) => ({ text, role: text }));
    const { role } = await this.open({ ...matter, buttons });
    return answers.find((answer) => answer === role);
  }

  /** True only when the confirming answer was pressed. */
  async ask({ cancel = 'Cancel', confirm = 'Confirm', ...matter }: Question): Promise<boolean> {
    return (await this.choose(matter, [cancel, confirm])) === confirm;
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
    send: () => Promise<boolean>,
  ): Promise<void> {
    const onInput = ({ target }: Event) => text.set((target as HTMLTextAreaElement).value);
    await this.open({
      ...matter,
      backdropDismiss: false,
      inputs: [
        { type: 'textarea', placeholder, value: text(), attributes: { ariaLabel: placeholder, onInput } },
      ],
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Confirm', handler: () => send() },
      ],
    });
  }

  /** For whoever has to leave the screen below: what is still asked goes unanswered. */
  async closeAll(): Promise<void> {
    while (await this.alerts.getTop()) await this.alerts.dismiss();
  }

  /** A second tap, before the question covers the button, asks nothing. */
  private async open(options: AlertOptions) {
    if (this.isOpening) return { role: undefined };
    this.isOpening = true;
    const giveFocusBack = this.focus.remember();
    const alert = await this.present(options).finally(() => (this.isOpening = false));
    const answer = await alert.onDidDismiss();
    giveFocusBack();
    return answer;
  }

  private async present(options: AlertOptions): Promise<HTMLIonAlertElement> {
    const alert = await this.alerts.create(options);
    await alert.present();
    return alert;
  }
}
