import { Component, input } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import type { Loadable } from './loadable';
import { ScreenComponent } from './screen.component';
import { WaitingComponent } from './waiting.component';

/** Wraps screens that need loaded data: opens them once it is there, also after the phone has unloaded the page. */
@Component({
  selector: 'app-once-loaded',
  imports: [RouterOutlet, ScreenComponent, WaitingComponent],
  template: `
    @if (of().value() !== undefined) {
      <router-outlet />
    } @else {
      <app-screen [heading]="heading()"><app-waiting [what]="what()" [of]="of()" /></app-screen>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class OnceLoadedComponent {
  readonly heading = input.required<string>();
  readonly of = input.required<Loadable<unknown>>();
  /** The name of the data in messages: "The permit". */
  readonly what = input.required<string>();
}
