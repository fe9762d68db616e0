import { Component, input, output } from '@angular/core';
import type { Lack } from './lack';
import { MissingComponent } from './missing.component';

/**
 * The end of a step, marked `footer`: what is still missing, and the button that goes on once nothing is. Enter
 * only ends a text: nobody leaves a step by it.
 */
@Component({
  selector: 'app-form-end',
  imports: [MissingComponent],
  host: { class: 'footer' },
  template: `
    <app-missing [lack]="missing()" />
    <button class="primary" [disabled]="!!missing() || busy()" (click)="goOn.emit()">
      <ng-content />
    </button>
  `,
})
export class FormEndComponent {
  readonly missing = input.required<Lack | undefined>();
  readonly busy = input.required<boolean>();
  readonly goOn = output();
}
