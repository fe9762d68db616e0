import { TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * A record in a list: its number, status and content, other `actions`, and the `next` step, as the primary button if it is
 * `yours` to do, or as a red one if it is also `dangerous`. `time` is when the record ended. A tap anywhere on the card opens
 * the record.
 */
@Component({
  selector: 'app-list-card',
  imports: [IonIcon, TitleCasePipe],
  template: `
    <article class="card">
      @if (label()) {
        <p class="note">{{ label() }}</p>
      }
      <div class="row">
        <h2 class="title">{{ number() }}</h2>
        @if (status(); as status) {
          <span class="chip {{ status }}">{{ statusText() || (status | titlecase) }}</span>
        }
      </div>
      <ng-content />
      <div class="actions"><ng-content select="[actions]" /></div>
      <button
        class="next"
        [class]="yours() ? (dangerous() ? 'danger-button yours' : 'primary yours') : 'row'"
        [attr.aria-label]="(name() || number()) + ': ' + next() + ' ' + time()"
        (click)="opened.emit()"
      >
        <span
          >{{ next() }} <time>{{ time() }}</time></span
        >
        @if (!yours()) {
          <ion-icon name="chevron-forward" />
        }
      </button>
    </article>
  `,
  styles: `
    .card {
      position: relative;
      gap: 4px;
    }
    /* Only the next step is as wide as the card. */
    .actions {
      z-index: 1;
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(6.5rem, 100%), max-content));
      gap: 10px;
      margin-top: 8px;

      &:empty {
        display: none;
      }
    }
    .next {
      margin-top: 8px;
      text-transform: capitalize;

      &.row {
        margin-bottom: calc(-1 * var(--pad));
        padding: 13px 0;
        border-top: 1px solid var(--line);
        color: var(--ink-2);
        font-weight: 700;
      }

      /* The whole card opens the record, except its other buttons. */
      &::after {
        position: absolute;
        inset: 0;
        content: '';
      }
    }
  `,
})
export class ListCardComponent {
  readonly number = input.required<string>();
  readonly label = input('');
  readonly status = input<string>();
  /** The status as shown, if it isn't `status` in title case. */
  readonly statusText = input<string>();
  readonly next = input.required<string>();
  readonly yours = input(false, { transform: booleanAttribute });
  readonly dangerous = input(false);
  readonly time = input('');
  /** The record's name for screen readers, if it isn't the number. */
  readonly name = input('');
  readonly opened = output();
}
