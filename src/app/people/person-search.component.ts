import { Component, inject, input, model } from '@angular/core';
import { UserError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { SearchFieldComponent } from '../core/ui/search-field.component';
import { type Person, nameOf } from './person';
import { PiModalComponent } from './pi-modal.component';

/** Names one person: `find` asks the server for those with a text in their name or number, and one of them is chosen. */
@Component({
  selector: 'app-person-search',
  imports: [SearchFieldComponent],
  template: `
    @let chosen = person();
    <app-search-field
      [label]="label()"
      [placeholder]="placeholder()"
      [disabled]="disabled()"
      [chosen]="chosen ? nameOf(chosen) : ''"
      (searched)="search($event)"
      (cleared)="person.set(undefined)"
    />
  `,
})
export class PersonSearchComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  readonly label = input.required<string>();
  readonly placeholder = input('Search Name/NRIC/Passport No.');
  readonly heading = input('Select Member');
  /** What stands below each name that was found. */
  readonly detail = input<'username' | 'ic'>('ic');
  readonly disabled = input(false);
  /** Who can't be chosen, though he may be found. */
  readonly exemptUsers = input<Pick<Person, '_id'>[]>([]);
  /** A search with less would find everybody. */
  readonly fewestLetters = input(3);
  readonly find = input.required<(text: string) => Promise<Person[]>>();
  readonly person = model<Person>();
  protected readonly nameOf = nameOf;

  protected readonly search = action(
    async (text: string) => {
      const fewest = this.fewestLetters();
      if (text.length < fewest) {
        throw new UserError(`Please enter at least ${fewest} letters for name or ic/passport`);
      }
      const data = await this.overlays.during(() => this.find()(text));
      const inputs = {
        data,
        exemptUsers: this.exemptUsers(),
        heading: this.heading(),
        detail: this.detail(),
      };
      const chosen: Person[] | undefined = await this.dialogs.open(PiModalComponent, inputs);
      if (chosen?.length) this.person.set(chosen[0]);
    },
    { overlay: false },
  );
}
