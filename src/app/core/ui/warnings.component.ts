import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** What is wrong with something, a line each. */
@Component({
  selector: 'app-warnings',
  imports: [IonIcon],
  template: `
    @for (warning of of(); track warning) {
      <p class="warning"><ion-icon name="warning-outline" />{{ warning }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 4px;

      &:empty {
        display: none;
      }
    }
  `,
})
export class WarningsComponent {
  readonly of = input.required<string[]>();
}
