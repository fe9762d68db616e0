import { Component, booleanAttribute, computed, input, model } from '@angular/core';
import { type DateForm, dateText } from '../dates';

/**
 * A date, chosen with the phone's own picker, but shown in the same format in every language. `value` is the start of that
 * day. Content, such as a warning, goes below the field.
 */
@Component({
  selector: 'app-date-field',
  template: `
    <label>
      {{ label() }}
      <span class="field">
        <span [class.empty]="!value()" aria-hidden="true">{{ shown() || placeholder() }}</span>
        <input
          #day
          type="date"
          required
          [min]="min()"
          [max]="max()"
          [value]="iso()"
          (focus)="noteOpening($event)"
          (click)="noteOpening($event); day.showPicker()"
          (blur)="day.validity.valid && (day.value = iso())"
          (change)="choose(day, $event)"
        />
      </span>
    </label>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      gap: 6px;
    }
    .field {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      align-items: center;

      > * {
        grid-area: 1 / 1;
      }
      /* Above the white background of the input. */
      > span {
        z-index: 1;
        pointer-events: none;
        padding: 12px 14px;
        font-size: 1rem;
        font-weight: 400;
      }
    }
    .empty {
      color: var(--placeholder);
    }
    /* Hides the input's own text, which follows the phone's language, except while the user types. */
    input:not(:focus-visible) {
      color: transparent;
    }
    input:focus-visible {
      z-index: 2;
    }
  `,
})
export class DateFieldComponent {
  readonly label = input.required<string>();
  readonly placeholder = input('Select Date');
  readonly form = input<DateForm>('day');
  readonly min = input('2000-01-01');
  readonly max = input('2050-12-31');
  readonly value = model<number | null>();
  /** Today is what most users choose here, so it counts even if the phone has entered it. */
  readonly offersToday = input(false, { transform: booleanAttribute });
  /** When the calendar of the empty field may have opened. */
  private openedEmptyAt?: number;
  protected readonly shown = computed(() => dateText(this.value(), this.form()));
  protected readonly iso = computed(() => {
    const [day, month, year] = dateText(this.value(), 'day').split('/');
    return year ? `${year}-${month}-${day}` : '';
  });

  /** A message may have led the focus here before the user taps the field. */
  protected noteOpening({ timeStamp }: Event): void {
    this.openedEmptyAt = this.iso() ? undefined : timeStamp;
  }

  protected choose({ value, validity }: HTMLInputElement, { timeStamp }: Event): void {
    const day = value && validity.valid ? new Date(`${value}T00:00`).getTime() : undefined;
    // An iPhone enters today's date as soon as the calendar of an empty field opens. The user hasn't chosen it.
    const hasJustOpened = timeStamp - (this.openedEmptyAt ?? -Infinity) < 500;
    if (hasJustOpened && !this.offersToday() && day === new Date().setHours(0, 0, 0, 0)) return;
    this.value.set(day);
  }
}
