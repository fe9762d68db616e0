/*
 * Collects the people of a confined-space entry in a single draft: the entrants as a list, and one
 * person for each other role. The list on screen is computed from that draft, and each item in it
 * carries its own function for writing a change back. What is missing is read from the same list.
 * The steps to be declared again and the sections to be stored come from comparing the draft with
 * the team in the active permit, so both need an active confined-space permit.
 */
import { Component, computed, inject } from '@angular/core';
import { issueAt } from '../../core/ui/form-issue';
import type { OfflineConfinedSpaceForms, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { ROLE_TITLES } from '../../people/role-titles';
import { stillDeclared } from '../offline-cs-ae-health/declarations';
import {
  type PartialPerson,
  OfflinePersonComponent,
  isReplaced,
  missingOf,
} from '../offline-person.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';

/** The possible numbers of entrants: the server accepts up to three faces. */
const ENTRANTS = [1, 2, 3];

/** The roles besides the entrants, in order, and the step with the declarations of each. */
const ROLES = [
  { key: 'sp', title: ROLE_TITLES.SP, declaresOn: 'offline-cs-sp-capture-record' },
  { key: 'agt', title: ROLE_TITLES.AGT, declaresOn: 'offline-cs-agt-gas-intake' },
  { key: 'es', title: ROLE_TITLES.ES, declaresOn: 'offline-cs-es-add-work' },
] as const;

/**
 * The role keys are taken from ROLES, so a role added there becomes a member here as well.
 */
type Team = { [Role in (typeof ROLES)[number]['key']]?: PartialPerson } & {
  ae_team_members: PartialPerson[];
  /** Entrants beyond the chosen number. They return if a higher number is chosen again. */
  others?: PartialPerson[];
};

/** The team of an entry, each with name, number and photo. */
@Component({
  selector: 'app-offline-cs-es-add-member',
  imports: [OfflinePersonComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="team" [voids]="voids">
      <section class="card">
        <label>
          Select Number of AE
          <select #entrants (change)="chooseNumber(+entrants.value)">
            <option value="" disabled [selected]="!team().ae_team_members.length">Select</option>
            @for (number of ENTRANTS; track number) {
              <option [selected]="number === team().ae_team_members.length">{{ number }}</option>
            }
          </select>
        </label>
      </section>
      @for (person of people(); track person.title) {
        <section class="card">
          <h2 class="title">{{ person.title }}</h2>
          <app-offline-person
            [who]="person.title"
            [person]="person.entered"
            (personChange)="team.update(person.with($event))"
          />
        </section>
      }
    </app-offline-step>
  `,
})
export class OfflineCsEsAddMemberPage {
  private readonly offline = inject(OfflinePermitService);
  protected readonly ENTRANTS = ENTRANTS;
  protected readonly team = stepDraft<Team>(
    ({ permit_forms }) =>
      (permit_forms.permit_form_team_members as Team | undefined) ?? { ae_team_members: [] },
  );

  /** Everyone on screen. `with` returns the team with this person changed. */
  protected readonly people = computed(() => {
    const team = this.team();
    const entrants = team.ae_team_members;
    return [
      ...entrants.map((entered, index) => ({
        title: entrants.length > 1 ? `${ROLE_TITLES.AE} ${index + 1}` : ROLE_TITLES.AE,
        entered,
        // The inner function gets the draft as it is at the time of the update, not the one this
        // list was computed from, so changes to other people in between are kept. A cleared
        // entrant becomes an empty object: dropping the item would move the later entrants up and
        // lower the chosen number.
        with: (person?: PartialPerson) => (team: Team) => ({
          ...team,
          ae_team_members: team.ae_team_members.with(index, person ?? {}),
        }),
      })),
      ...ROLES.map(({ key, title }) => ({
        title,
        entered: team[key],
        with: (person?: PartialPerson) => (team: Team) => ({ ...team, [key]: person }),
      })),
    ];
  });
  protected readonly missing = computed(() => {
    // Until a number is chosen there are no entrants in the list, so the check of the people below
    // couldn't notice that they are missing.
    if (!this.team().ae_team_members.length) return issueAt('Select Number of AE', 'Select Number of AE');
    return this.people()
      .map(({ entered, title }) => missingOf(entered, title, this.offline.faces()))
      .find(Boolean);
  });

  /**
   * With the entrants A, B and C, choosing 1 leaves A and puts B and C into the others. Choosing 2
   * then joins them to A, B, C again and splits them into A, B and C. Places for which nobody was
   * entered get an empty object, so the list has exactly the chosen length.
   */
  protected chooseNumber(length: number): void {
    this.team.update(({ ae_team_members, others = [], ...team }) => {
      const entered = [...ae_team_members, ...others];
      const entrants = Array.from({ length }, (_, index) => entered[index] ?? {});
      return { ...team, ae_team_members: entrants, others: entered.slice(length) };
    });
  }

  /** If a person was replaced, the declarations of that role have to be made again. */
  protected readonly voids = () => {
    // Without a stored team nobody can have been replaced, and nothing is voided. The entrants
    // aren't part of ROLES: their declarations are dealt with in the sections below.
    const before = this.offline.active('cs')!.permit_forms.permit_form_team_members;
    const replaced = ROLES.filter(({ key }) => before && isReplaced(before[key], this.team()[key]));
    return replaced.map(({ declaresOn }) => declaresOn);
  };
  protected readonly sections = (): OfflineSections => {
    // Entrants beyond the chosen number stay in the draft and don't reach the permit. The cast
    // below only satisfies the compiler and completes nobody's data.
    const { others: _others, ...entered } = this.team();
    const team = entered as NonNullable<OfflineConfinedSpaceForms['permit_form_team_members']>;
    const { permit_form_team_members: before, permit_form_work_type_confined_space: work } =
      this.offline.active('cs')!.permit_forms;
    return {
      permit_form_team_members: team,
      form_segment_ae: stillDeclared(
        work.form_segment_ae,
        before?.ae_team_members ?? [],
        team.ae_team_members,
      ),
    };
  };
}
