import { Injectable, inject } from '@angular/core';
import { AlertController } from '@ionic/angular';

export interface Question {
  header?: string;
  message?: string;
  cancel?: string;
  confirm?: string;
}

/** Questions with two answers. */
@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly alerts = inject(AlertController);

  /** True only when the user pressed the confirming button. */
  async ask({ header, message, cancel = 'Cancel', confirm = 'Confirm' }: Question): Promise<boolean> {
    const alert = await this.alerts.create({
      header,
      message,
      buttons: [
        { text: cancel, role: 'cancel' },
        { text: confirm, role: 'confirm' },
      ],
    });
    await alert.present();
    return (await alert.onDidDismiss()).role === 'confirm';
  }

  confirmationAlert(message: string): Promise<boolean> {
    return this.ask({ header: 'Confirm', message });
  }
}
