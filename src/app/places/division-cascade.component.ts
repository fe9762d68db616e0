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
import { type Person, presentIn } from '../people/person';
import { DivisionLevelComponent } from './division-level.component';
import { type DivisionPlace, DivisionsService } from './divisions.service';

/**
 * The ids of a place and its person, as far as they are chosen; those of an earlier permit may not be offered any more.
 */
export interface ChosenIds {
  division_id: string;
  value_ids: string[];
  person_id?: string;
}

export interface DivisionChoice extends DivisionPlace {
  /** Only where the screen asks for one. */
  person?: Person;
}

export const NOTHING_CHOSEN: ChosenIds = { division_id: '', value_ids: [] };
export const INCOMPLETE = issueAt('division', 'Finish choosing the division');

/**
 * Narrows a division down through its levels, however many it has, and then to a person. Say whose divisions are
 * offered (`permitType`), how the Permit Issuers of the chosen place are found (`people`), and
 * `[(chosen)]`. `choice` tells what the ids stand for while it is complete, else nothing.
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
  /** A place counts, too, where nothing is offered below it. */
  readonly mayEndEarly = input(false);
  /**
   * It has more words there, the divisions' short names and what each select is for; and no name is all capitals.
   */
  readonly highRisk = input(false, { transform: booleanAttribute });
  /** What they stand for counts once the server offers it. */
  readonly chosen = model(NOTHING_CHOSEN);
  readonly choice = output<DivisionChoice | undefined>();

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

  /** What was chosen below no longer holds. */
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
