/*
 * Filters the people it is given against the exempt ones and offers the rest as buttons. Taps
 * collect the chosen people in a signal, and closing the dialog hands that list to whoever opened
 * it. With a limit of one, the first tap closes the dialog; with a higher limit, the user confirms
 * with the button in the footer.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DialogsService } from '../core/ui/dialogs.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { type Account, type Person, isSamePerson, nameOf } from './person';

/**
 * Lets the user choose among people whom the screen has already found. Open it as a dialog with `data`, the `exemptUsers` to
 * leave out and, for more than one, `numberOfSelections`. Returns the chosen people.
 */
@Component({
  selector: 'app-pi-modal',
  imports: [IonIcon, ScreenComponent],
  template: `
    <app-screen [heading]="title()">
      @for (person of offered(); track person) {
        @let chosen = selectedItems().includes(person);
        <button
          class="card row"
          [attr.aria-pressed]="several() ? chosen : undefined"
          (click)="onItemClicked(person)"
        >
          <span>
            <span class="title">{{ nameOf(person) }}</span>
            <span class="note">{{ person[detail()] }}</span>
          </span>
          <ion-icon
            [class.chosen]="chosen"
            [name]="chosen ? 'checkmark-circle' : several() ? 'ellipse-outline' : 'chevron-forward'"
          />
        </button>
      } @empty {
        <p class="card">
          {{ data().length ? 'Everyone found already has a role in this work' : 'No items found' }}
        </p>
      }
      <div class="footer" footer>
        <button [class]="several() ? 'primary' : 'secondary'" (click)="dialogs.close(selectedItems())">
          Done
        </button>
      </div>
    </app-screen>
  `,
  styles: `
    [aria-pressed] ion-icon {
      color: var(--hint);
      font-size: 1.75rem;

      &.chosen {
        color: var(--good-text);
      }
    }
  `,
})
export class PiModalComponent {
  readonly data = input<Person[]>([]);
  readonly exemptUsers = input<(Account | undefined)[]>([]);
  /**
   * Counts as 1 when it isn't set.
   */
  readonly numberOfSelections = input<number>();
  readonly heading = input<string>();
  /** What is shown below the name. */
  readonly detail = input<'username' | 'ic'>('username');

  protected readonly dialogs = inject(DialogsService);
  /**
   * Exempt people are matched by `isSamePerson`, so a record with another `_id` but the same
   * identity number is left out too. Gaps in the exempt list are dropped first, since the
   * comparison reads their fields.
   */
  protected readonly offered = computed(() => {
    const exempt = this.exemptUsers().filter((person) => !!person);
    return this.data().filter((person) => !exempt.some((other) => isSamePerson(person, other)));
  });
  protected readonly several = computed(() => (this.numberOfSelections() ?? 1) > 1);
  protected readonly nameOf = nameOf;
  /**
   * Holds the same objects as `data`, as the taps and the template compare by identity. It is
   * empty if the user presses Done without a choice.
   */
  protected readonly selectedItems = signal<Person[]>([]);
  /**
   * Without a heading, a limit of 3 gives "Select 3 Team Member", and no limit gives "Select Team
   * Member".
   */
  protected readonly title = computed(
    () => this.heading() ?? ['Select', this.numberOfSelections(), 'Team Member'].filter(Boolean).join(' '),
  );

  protected onItemClicked(person: Person): void {
    const limit = this.numberOfSelections() ?? 1;
    this.selectedItems.update((chosen) => afterTap(chosen, person, limit));
    if (!this.several()) void this.dialogs.close(this.selectedItems());
  }
}

/** A second tap deselects an entry. Once the limit is reached, a new entry replaces the first one. */
function afterTap<T>(chosen: T[], tapped: T, limit: number): T[] {
  if (chosen.includes(tapped)) return chosen.filter((entry) => entry !== tapped);
  // The new entry takes the first place, so further taps keep replacing the latest one: with a
  // limit of 2, tapping C on [A, B] gives [C, B], and then D gives [D, B].
  return chosen.length < limit ? [...chosen, tapped] : [tapped, ...chosen.slice(1)];
}
