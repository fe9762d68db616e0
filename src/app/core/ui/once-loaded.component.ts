import { Component, input } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import type { Loadable } from './loadable';
import { ScreenComponent } from './screen.component';
import { WaitingComponent } from './waiting.component';

/**
 * Around screens that need what is loaded: each opens once it is there, also where the phone had dropped the page
 * meanwhile.
 */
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
  /** What it is: "The permit". */
  readonly what = input.required<string>();
}
