import { Component, input, output } from '@angular/core';
import type { FormIssue } from './form-issue';
import { MissingComponent } from './missing.component';

/**
 * The `footer` of a step: what is still missing, and the button that continues once nothing is. It isn't in a `<form>`, so
 * that Enter in a text field doesn't leave the step.
 */
@Component({
  selector: 'app-form-end',
  imports: [MissingComponent],
  host: { class: 'footer' },
  template: `
    <app-missing [issue]="missing()" />
    @if (next() && !missing()) {
      <p>{{ next() }}</p>
    }
    <button
      [class]="dangerous() ? 'danger-button' : 'primary'"
      [disabled]="!!missing() || busy()"
      (click)="goOn.emit()"
    >
      <ng-content />
    </button>
  `,
  styles: `
    /* Three lines at most: with a large font, it would cover the form. */
    p {
      display: -webkit-box;
      overflow: hidden;
      font-size: min(0.875rem, 6vw);
      font-weight: 700;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 3;
    }
  `,
})
export class FormEndComponent {
  readonly missing = input.required<FormIssue | undefined>();
  readonly busy = input.required<boolean>();
  /** What to do after this step, shown once nothing is missing. */
  readonly next = input<string>();
  /** Whether the button lets people go into danger. */
  readonly dangerous = input(false);
  readonly goOn = output();
}
