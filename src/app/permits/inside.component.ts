import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Names the people who are inside. It comes right after the warnings, but isn't red: people inside are no danger by themselves. */
@Component({
  selector: 'app-inside',
  imports: [IonIcon],
  template: `
    @if (of().length) {
      <p>
        <ion-icon name="people" /><span>Inside: {{ of().join(', ') }}</span>
      </p>
    }
  `,
  styles: `
    :host {
      display: block;

      &:empty {
        display: none;
      }
    }
    p {
      display: flex;
      gap: 8px;
      padding: 6px 10px;
      border-radius: 8px;
      background: var(--tint);
      font-weight: 700;
      overflow-wrap: anywhere;
    }
    ion-icon {
      flex: none;
      font-size: 1.5rem;
      color: var(--ion-color-primary);
    }
  `,
})
export class InsideComponent {
  readonly of = input.required<string[]>();
}
