import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  viewChildren,
} from '@angular/core';
import type { PermitType } from '../core/session/sign-in-record';
import { titleCase } from '../core/title-case';
import { issueAt } from '../core/ui/form-issue';
import { loadable } from '../core/ui/loadable';
import { RetryComponent } from '../core/ui/retry.component';
import { ContactComponent } from '../people/contact.component';
import { type Person, nameOf, presentIn } from '../people/person';
import { DivisionLevelComponent } from './division-level.component';
import { type DivisionPlace, DivisionsService } from './divisions.service';

/** The ids of a place and its Permit Issuer, as far as they are chosen. Those of an earlier permit may no longer be offered. */
export interface ChosenIds {
  division_id: string;
  value_ids: string[];
  person_id?: string;
}

export interface DivisionChoice extends DivisionPlace {
  /** Only if the screen asks for a person. */
  person?: Person;
}

export const NOTHING_CHOSEN: ChosenIds = { division_id: '', value_ids: [] };
export const INCOMPLETE = issueAt('division', 'Finish choosing the division');

/**
 * Lets the user choose a division, then a value at each of its levels, then a Permit Issuer. `permitType` limits the divisions,
 * and `people` finds the Permit Issuers of the chosen place. Bind `[(chosen)]`. `choice` emits the names behind the ids once the
 * choice is complete, otherwise undefined.
 */
@Component({
  selector: 'app-division-cascade',
  imports: [ContactComponent, DivisionLevelComponent, RetryComponent],
  templateUrl: './division-cascade.component.html',
  host: { id: 'division' },
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
  `,
})
export class DivisionCascadeComponent {
  private readonly service = inject(DivisionsService);
  readonly permitType = input<PermitType>();
  readonly people = input<(place: DivisionPlace) => Promise<Person[]>>();
  readonly levelPrompt = input('Select');
  /** The choice may be complete before the last level, if the next one offers no values. */
  readonly mayEndEarly = input(false);
  /**
   * Uses the texts of high-risk forms: divisions with their short names, prompts with the level's name, and no names in
   * capitals.
   */
  readonly highRisk = input(false, { transform: booleanAttribute });
  /** The chosen ids. They count once the server offers them. */
  readonly chosen = model(NOTHING_CHOSEN);
  readonly choice = output<DivisionChoice | undefined>();

  protected readonly nameOf = nameOf;
  private readonly division = computed(() => this.chosen().division_id);
  private readonly selects = viewChildren(DivisionLevelComponent);
  private readonly place = computed<DivisionPlace | undefined>(() => {
    const selects = this.selects();
    const open = selects.findIndex((select) => !select.value());
    const isComplete = open < 0 || (this.mayEndEarly() && selects[open].isEmpty());
    const values = selects.flatMap((select) => select.value() ?? []);
    return isComplete && values.length ? { division_id: this.division(), values } : undefined;
  });

  protected readonly divisions = loadable(
    () => ({ permitType: this.permitType() }),
    ({ permitType }) => this.service.getRequestorDivisions(permitType),
  );
  protected readonly levels = loadable(
    () => this.division() || undefined,
    async (division) => {
      const { division_definision_order_obj: levels } =
        await this.service.getRequestorSelectedDivision(division);
      return presentIn(levels).map((level) => ({ ...level, name: this.written(level.name) }));
    },
  );
  protected readonly offered = loadable(this.place, async (place) => this.people()?.(place));
  protected readonly chosenPerson = computed(() =>
    this.offered.value()?.find(({ _id }) => _id === this.chosen().person_id),
  );

  constructor() {
    effect(() => {
      const place = this.place();
      const person = this.chosenPerson();
      this.choice.emit(place && (person || !this.people()) ? { ...place, person } : undefined);
    });
  }

  protected written(name = ''): string {
    return this.highRisk() ? titleCase(name) : name;
  }

  protected chooseDivision(division_id: string): void {
    this.chosen.set({ division_id, value_ids: [] });
  }

  /** Chooses a value, and clears the levels below, which depend on it. */
  protected chooseValue(level: number, id: string): void {
    this.chosen.update(({ division_id, value_ids }) => ({
      division_id,
      value_ids: [...value_ids.slice(0, level), ...(id ? [id] : [])],
    }));
  }

  protected choosePerson(person_id: string): void {
    this.chosen.update((chosen) => ({ ...chosen, person_id }));
  }
}
