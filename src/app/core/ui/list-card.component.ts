import { TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * A record in a list: its number and status, what is put inside, and `next`, what comes next, in the primary colour
 * when it is `yours` to do; after that stands the `time` at which it ended. A tap opens it. What is marked `actions` are
 * buttons.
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
        class="row next"
        [class.yours]="yours()"
        [attr.aria-label]="(name() || number()) + ': ' + next() + ' ' + time()"
        (click)="opened.emit()"
      >
        <span
          >{{ next() }} <time>{{ time() }}</time></span
        >
        <ion-icon name="chevron-forward" />
      </button>
    </article>
  `,
  styles: `
    .card {
      position: relative;
      gap: 4px;
    }
    .actions {
      z-index: 1;
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(8.5rem, 1fr));
      gap: 10px;
      margin-top: 8px;

      &:empty {
        display: none;
      }
    }
    .next {
      margin-top: 8px;
      text-transform: capitalize;

      /* All of the card opens the record, but for its buttons. */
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
  /** As it reads, where it isn't its capitals made small. */
  readonly statusText = input<string>();
  readonly next = input.required<string>();
  readonly yours = input(false, { transform: booleanAttribute });
  readonly time = input('');
  /** By what it is spoken of, if that isn't its number. */
  readonly name = input('');
  readonly opened = output();
}
