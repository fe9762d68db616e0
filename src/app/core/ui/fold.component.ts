import { Component, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PressDirective } from './press.directive';

/**
 * The heading of a collapsible card, with a summary of its content and its warnings. With `info`, an icon shows more about
 * the card while it is pressed. The card itself shows its content while this is `open`.
 */
@Component({
  selector: 'app-fold',
  imports: [IonIcon, PressDirective],
  template: `
    <button type="button" class="row" [attr.aria-expanded]="open()" (click)="open.set(!open())">
      <span>
        <span class="title">{{ heading() }}</span>
        <span class="note">{{ summary() }}</span>
        @for (warning of warnings(); track $index) {
          <span class="warning">{{ warning }}</span>
        }
      </span>
      <ion-icon name="chevron-forward" />
    </button>
    @if (info()) {
      <button
        #about
        type="button"
        class="icon"
        [attr.aria-label]="'About ' + heading()"
        [attr.aria-description]="info()"
        (pressed)="showInfo(about)"
        (released)="infoSide.set(undefined)"
      >
        <ion-icon name="information-circle-outline" />
      </button>
    }
    @if (infoSide(); as side) {
      <p [class]="side">{{ info() }}</p>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      align-items: center;
    }
    .row {
      flex: 1;

      &:disabled {
        opacity: var(--locked, 0.5);
      }
    }
    .icon {
      flex: none;
      order: -1;
      margin-inline: -12px 0;
      color: var(--ion-color-primary);
    }
    p {
      position: absolute;
      inset: 100% 0 auto;
      z-index: 2;
      padding: 12px 16px;
      border-radius: 10px;
      background: #16213af0;
      color: white;
    }
    .above {
      inset: auto 0 100%;
    }
  `,
})
export class FoldComponent {
  readonly heading = input.required<string>();
  readonly summary = input('');
  readonly warnings = input<string[]>([]);
  readonly info = input<string | null>();
  readonly open = model(false);
  protected readonly infoSide = signal<'above' | 'below' | undefined>(undefined);

  /** Shows it on the side with more room: below the last card, the footer would cover it. */
  protected showInfo(icon: HTMLElement): void {
    this.infoSide.set(icon.getBoundingClientRect().top > innerHeight / 2 ? 'above' : 'below');
  }
}
