/*
 * Renders a list of texts as warning lines, each beside an icon, in a host that remains when the
 * list is empty.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Shows warnings, one per line. */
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
      display: block;

      /* Takes no room, but is there: screen readers only announce what appears in a region that they know. */
      &:empty {
        position: absolute;
      }
    }
    p + p {
      margin-top: 4px;
    }
  `,
})
export class WarningsComponent {
  /**
   * Each text is its own track key, so the texts should differ from each other.
   */
  readonly of = input.required<string[]>();
}
