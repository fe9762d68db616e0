import { Component, input } from '@angular/core';
import type { Loadable } from './loadable';

/** For a part of a screen: shows that it couldn't be loaded, with a button that tries again. */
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
    /* Takes no space between fields unless loading has failed. */
    :host:empty {
      display: none;
    }
  `,
})
export class RetryComponent {
  readonly of = input.required<Loadable<unknown>>();
}
