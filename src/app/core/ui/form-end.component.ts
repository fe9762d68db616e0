import { Component, input, output } from '@angular/core';

/**
 * The end of a form, marked `footer`: what is still missing, and the button that goes on once nothing is. The button
 * submits the form that is named, or tells that it was tapped.
 */
@Component({
  selector: 'app-form-end',
  host: { class: 'footer' },
  template: `
    @if (missing()) {
      <p class="note centred">{{ missing() }}</p>
    }
    <button class="primary" [attr.form]="form()" [disabled]="!!missing() || busy()" (click)="goOn.emit()">
      <ng-content />
    </button>
  `,
})
export class FormEndComponent {
  readonly missing = input.required<string | undefined>();
  readonly busy = input.required<boolean>();
  readonly form = input<string>();
  readonly goOn = output();
}
