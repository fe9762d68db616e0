import { Component, input } from '@angular/core';
import type { Load } from './load';

/** Beside what a screen shows of a load: says that it failed, and loads again. */
@Component({
  selector: 'app-retry',
  template: `
    @if (of().failed()) {
      <p class="warning">{{ of().failure() }}</p>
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
  readonly of = input.required<Load<unknown>>();
}
