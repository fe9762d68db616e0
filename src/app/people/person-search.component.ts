import { Component, booleanAttribute, inject, input, model } from '@angular/core';
import { UserError } from '../core/api/failure';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { SearchFieldComponent } from '../core/ui/search-field.component';
import { type Account, type Person, nameOf } from './person';
import { PiModalComponent } from './pi-modal.component';

/** Lets the user search for a person and choose one of the results. `find` asks the server for people by name or number. */
@Component({
  selector: 'app-person-search',
  imports: [SearchFieldComponent],
  template: `
    @let chosen = person();
    <app-search-field
      [label]="label()"
      [placeholder]="placeholder()"
      [disabled]="disabled()"
      [keepsText]="keepsText()"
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
  /** What is shown below each name. */
  readonly detail = input<'username' | 'ic'>('ic');
  readonly disabled = input(false);
  /** The search text is there again after the person is removed. */
  readonly keepsText = input(false, { transform: booleanAttribute });
  /** People who can't be chosen. They are left out of the results. */
  readonly exemptUsers = input<Account[]>([]);
  /** A shorter text would match too many people. */
  readonly minLetters = input(3);
  readonly find = input.required<(text: string) => Promise<Person[]>>();
  readonly person = model<Person>();
  protected readonly nameOf = nameOf;

  protected readonly search = action(
    async (text: string) => {
      const fewest = this.minLetters();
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
