import { Component, input } from '@angular/core';
import type { Load } from './load';

/** Beside what a screen shows of a load: says that it failed, and loads again. */
@Component({
  selector: 'app-retry',
  template: `
    @if (of().failed()) {
      <button type="button" class="link" (click)="of().reload()">Not loaded. Try again</button>
    }
  `,
  styles: `
    /* Takes no room among fields while there is nothing to say. */
    :host:empty {
      display: none;
    }
  `,
})
export class RetryComponent {
  readonly of = input.required<Load<unknown>>();
}
