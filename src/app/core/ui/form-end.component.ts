import { Component, input, output } from '@angular/core';

/**
 * The end of a step, marked `footer`: what is still missing, and the button that goes on once nothing is. Enter
 * only ends a text: nobody leaves a step by it.
 */
@Component({
  selector: 'app-form-end',
  host: { class: 'footer' },
  template: `
    @if (missing()) {
      <p class="note centred">{{ missing() }}</p>
    }
    <button class="primary" [disabled]="!!missing() || busy()" (click)="goOn.emit()">
      <ng-content />
    </button>
  `,
})
export class FormEndComponent {
  readonly missing = input.required<string | undefined>();
  readonly busy = input.required<boolean>();
  readonly goOn = output();
}
