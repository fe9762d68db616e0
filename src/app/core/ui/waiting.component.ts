import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { Loadable } from './loadable';
import { RetryComponent } from './retry.component';

/**
 * A placeholder for a screen's content, while it is loaded for the first time and after that has failed. `what` is its name,
 * if it isn't a list: "The permit".
 */
@Component({
  selector: 'app-waiting',
  imports: [IonIcon, IonSpinner, RetryComponent],
  template: `
    @if (of().value() !== undefined) {
      <app-retry [of]="of()" />
    } @else if (of().isLoading()) {
      <p class="note" role="status"><ion-spinner name="crescent" /> Please wait...</p>
    } @else if (of().hasFailed()) {
      <section class="card centred">
        <ion-icon name="warning-outline" />
        <p class="title">{{ what() }} could not be loaded</p>
        <p class="note">{{ of().errorText() }}</p>
        <button type="button" class="primary" aria-label="Not loaded. Try again" (click)="of().reload()">
          Try again
        </button>
      </section>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    p[role] {
      display: flex;
      align-items: center;
      gap: 12px;
      margin: 24px auto;
    }
    ion-icon {
      margin: 8px auto 0;
      color: var(--danger-text);
      font-size: 2.5rem;
    }
    button {
      margin-top: 4px;
    }
  `,
})
export class WaitingComponent {
  readonly of = input.required<Loadable<unknown>>();
  readonly what = input('The list');
}
