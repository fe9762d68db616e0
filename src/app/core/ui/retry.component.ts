import { Component, input } from '@angular/core';
import type { Loadable } from './loadable';

/** Beside what a screen shows of a load: says that it failed, and loads again. */
@Component({
  selector: 'app-retry',
  template: `
    @if (of().hasFailed()) {
      <p class="warning">{{ of().errorText() }}</p>
      <button type="button" class="secondary" (click)="of().reload()">Not loaded. Try again</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 6px;
    }
    /* Takes no room among fields while there is nothing to say. */
    :host:empty {
      display: none;
    }
  `,
})
export class RetryComponent {
  readonly of = input.required<Loadable<unknown>>();
}
