/*
 * Holds the state of a feedback dialog in signals and passes it to `VocService`. Sending and
 * closing are separate steps: `submit` leaves the dialog open, and `close` doesn't check whether
 * anything was sent.
 */
import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { action } from '../ui/action';
import { DialogsService } from '../ui/dialogs.service';
import { ScreenComponent } from '../ui/screen.component';
import { VocService } from './voc.service';

/** Asks the user for a rating and a comment, and says thanks once they are sent. */
@Component({
  selector: 'app-voc',
  imports: [IonIcon, ScreenComponent],
  templateUrl: './voc.component.html',
  styles: `
    .stars {
      display: flex;
      justify-content: center;
    }
    .stars ion-icon {
      font-size: 2rem;
      color: #b97d00;
    }
    .card {
      text-align: center;
    }
    img {
      height: 56px;
      margin: auto;
    }
    .count {
      text-align: end;
    }
  `,
})
export class VocComponent {
  private readonly voc = inject(VocService);
  private readonly dialogs = inject(DialogsService);
  protected readonly commentLimit = 200;
  protected readonly stars = [1, 2, 3, 4, 5];
  /**
   * A user who doesn't change the rating sends 5.
   */
  protected readonly rating = signal(5);
  protected readonly comment = signal('');
  protected readonly submitted = signal(false);

  protected readonly submit = action(async () => {
    await this.voc.submitRating(this.rating(), this.comment());
    // Reached only if the request succeeded: after a failure, `action` shows a message, and the
    // rating and comment stay for another try.
    this.submitted.set(true);
  });

  protected async close(): Promise<void> {
    // Remembers this sign-in before the dialog goes, so `isDue` no longer asks during it.
    await this.voc.close();
    await this.dialogs.close();
  }
}
