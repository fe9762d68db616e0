/*
 * Lets the user find and choose one person, and passes the choice to the parent through the
 * two-way `person`. A search runs the parent's `find` under the overlay, then offers the result in
 * a dialog. Clearing the field sets `person` to undefined.
 */
import { Component, inject, input, model } from '@angular/core';
import { UserError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { SearchFieldComponent } from '../core/ui/search-field.component';
import { type Person, nameOf } from '../people/person';
import { PiModalComponent } from '../people/pi-modal.component';

const FEWEST_LETTERS = 3;

/** Names one person for a checklist's team: `find` asks the server for those with a text in their name or number. */
@Component({
  selector: 'app-member-search',
  imports: [SearchFieldComponent],
  template: `
    @let chosen = person();
    <app-search-field
      [label]="label()"
      placeholder="Search Name/NRIC/Passport No."
      [chosen]="chosen ? nameOf(chosen) : ''"
      (searched)="search($event)"
      (cleared)="person.set(undefined)"
    />
  `,
})
export class MemberSearchComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  readonly label = input.required<string>();
  /**
   * Supplied by the parent, so that this component doesn't depend on which people may be found.
   */
  readonly find = input.required<(text: string) => Promise<Person[]>>();
  readonly person = model<Person>();
  protected readonly nameOf = nameOf;

  protected readonly search = action(
    async (text: string) => {
      // The shortest accepted text has exactly three characters: "Li" is refused before any
      // request, and "Lim" is searched.
      if (text.length < FEWEST_LETTERS) {
        throw new UserError('Please enter at least 3 letters for name or ic/passport');
      }
      const data = await this.overlays.during(() => this.find()(text));
      const inputs = { data, heading: 'Select Member', detail: 'ic' as const };
      const chosen: Person[] | undefined = await this.dialogs.open(PiModalComponent, inputs);
      // Closing the dialog without a choice keeps the person chosen before. Only the first of the
      // returned people counts.
      if (chosen?.length) this.person.set(chosen[0]);
    },
    { overlay: false },
  );
}
