/*
 * Turns an optional issue into one of three things: nothing if it is undefined, plain text if it
 * has neither a target nor a fix, and otherwise a button. The host has `display: contents`, so its
 * content is laid out as if it stood directly in the parent.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { issueNavigator } from './scrolling';
import type { FormIssue } from './form-issue';

/** Shows why the button below it is disabled. A tap fixes that, or leads to what is missing. */
@Component({
  selector: 'app-missing',
  imports: [IonIcon],
  template: `
    @if (issue(); as issue) {
      @if (issue.target || issue.fix) {
        <button
          type="button"
          class="row"
          [class.danger]="issue.isDanger"
          (click)="issue.fix ? issue.fix() : lead(issue)"
        >
          @if (issue.isDanger) {
            <ion-icon name="warning-outline" />
          }
          <span>{{ issue.text }}</span>
          <ion-icon name="chevron-forward" />
        </button>
      } @else {
        <p class="centred">{{ issue.text }}</p>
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

      &.danger {
        color: var(--danger-text);
      }
    }
    :is(button, p) {
      font-size: min(0.875rem, 6vw);
      font-weight: 700;
    }
  `,
})
export class MissingComponent {
  /**
   * Required, but may be undefined. If it has both `fix` and `target`, a tap only runs `fix`.
   */
  readonly issue = input.required<FormIssue | undefined>();
  /**
   * Called with the whole issue, and only if that has a `target` but no `fix`.
   */
  protected readonly lead = issueNavigator();
}
