import { Component, booleanAttribute, effect, input, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * A field for something that the server has to find. The screen searches for the text that `searched` emits, lets the user
 * choose, and sets the choice's name as `chosen` until `cleared`. Content, such as a warning, is shown once the user has
 * left the field without a choice.
 */
@Component({
  selector: 'app-search-field',
  imports: [IonIcon],
  template: `
    <label>
      {{ label() }}
      <input
        #field
        autocapitalize="none"
        autocorrect="off"
        enterkeyhint="search"
        spellcheck="false"
        [placeholder]="placeholder()"
        [disabled]="disabled()"
        [readOnly]="chosen()"
        [value]="chosen() || text()"
        (input)="text.set(field.value)"
        (keydown.enter)="$event.preventDefault(); chosen() || searched.emit(text().trim())"
        (blur)="left.set(true)"
      />
    </label>
    @if (chosen()) {
      <button
        type="button"
        class="icon"
        [disabled]="disabled()"
        [attr.aria-label]="'Clear ' + label()"
        (click)="cleared.emit()"
      >
        <ion-icon name="close-outline" />
      </button>
    } @else {
      <button
        type="button"
        class="icon"
        [disabled]="disabled()"
        [attr.aria-label]="'Search ' + label()"
        (click)="searched.emit(text().trim())"
      >
        <ion-icon name="search-outline" />
      </button>
      @if (left() || told()) {
        <ng-content />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 6px;
    }
    label,
    button {
      grid-area: 1 / 1;
    }
    input {
      padding-right: 50px;
      text-overflow: ellipsis;
    }
    button {
      place-self: end;
    }
  `,
})
export class SearchFieldComponent {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly chosen = input('');
  /** The text to search for. */
  readonly text = model('');
  /** The text is there again after the choice is cleared. */
  readonly keepsText = input(false, { transform: booleanAttribute });
  readonly searched = output<string>();
  readonly cleared = output();
  /** Shows the content at once. */
  readonly told = input(false);
  protected readonly left = signal(false);

  constructor() {
    effect(() => {
      if (this.chosen() && !this.keepsText()) this.text.set('');
    });
  }
}
