import { Component, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PressDirective } from './press.directive';

/**
 * The heading of a card that folds: what the card is about, what is in it, and what is wrong or missing there. With
 * `info` an icon tells more for as long as it is pressed. What folds is the card's to show while it is `open`.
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
        (pressed)="tell(about)"
        (released)="told.set(undefined)"
      >
        <ion-icon name="information-circle-outline" />
      </button>
    }
    @if (told(); as side) {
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
      white-space: pre-line;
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
  protected readonly told = signal<'above' | 'below' | undefined>(undefined);

  /** On the side with more room: what stands below a last card would lie behind the footer. */
  protected tell(icon: HTMLElement): void {
    this.told.set(icon.getBoundingClientRect().top > innerHeight / 2 ? 'above' : 'below');
  }
}
