import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { leading } from './in-sight';
import type { FormIssue } from './form-issue';

/** Shows why the button below it is disabled. A tap fixes that, or leads to what is missing. */
@Component({
  selector: 'app-missing',
  imports: [IonIcon],
  template: `
    @if (lack(); as lack) {
      @if (lack.target || lack.mend) {
        <button type="button" class="row" (click)="lack.mend ? lack.mend() : lead(lack)">
          <span>{{ lack.text }}</span>
          <ion-icon name="chevron-forward" />
        </button>
      } @else {
        <p class="centred">{{ lack.text }}</p>
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    button.row {
      margin-block: -6px;
      padding-block: 6px;
      color: var(--ion-color-primary);
    }
    :is(button, p) {
      font-size: 0.875rem;
      font-weight: 700;
    }
  `,
})
export class MissingComponent {
  readonly lack = input.required<FormIssue | undefined>();
  protected readonly lead = leading();
}
