import { Component, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { Load } from './load';
import { RetryComponent } from './retry.component';

/** Stands where a screen's content will be: while it is loaded for the first time, and when that failed. */
@Component({
  selector: 'app-waiting',
  imports: [IonSpinner, RetryComponent],
  template: `
    @if (of().loading() && of().value() === undefined) {
      <p class="note" role="status"><ion-spinner name="crescent" /> Please wait...</p>
    }
    <app-retry [of]="of()" />
  `,
  styles: `
    :host {
      display: contents;
    }
    p {
      display: flex;
      align-items: center;
      gap: 12px;
      margin: 24px auto;
    }
  `,
})
export class WaitingComponent {
  readonly of = input.required<Load<unknown>>();
}
