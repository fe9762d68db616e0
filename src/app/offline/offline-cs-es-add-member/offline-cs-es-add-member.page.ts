import { Component, computed, inject } from '@angular/core';
import { issueAt } from '../../core/ui/form-issue';
import type { OfflineConfinedSpaceForms, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { ROLE_TITLES } from '../../people/role-titles';
import { stillDeclared } from '../offline-cs-ae-health/declarations';
import { type BegunPerson, OfflinePersonComponent, isReplaced, missingOf } from '../offline-person.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepEntries } from '../step-entries';

/** So many may enter: the server takes the faces of no more. */
const ENTRANTS = [1, 2, 3];

/** Who has a part in it besides the entrants, in this order, and the step on which he vouches for something. */
const ROLES = [
  { key: 'sp', title: ROLE_TITLES.SP, declaresOn: 'offline-cs-sp-capture-record' },
  { key: 'agt', title: ROLE_TITLES.AGT, declaresOn: 'offline-cs-agt-gas-intake' },
  { key: 'es', title: ROLE_TITLES.ES, declaresOn: 'offline-cs-es-add-work' },
] as const;

type Team = { [Role in (typeof ROLES)[number]['key']]?: BegunPerson } & {
  ae_team_members: BegunPerson[];
  /** Who was entered, and is too many for the number chosen since: that may have been a slip. */
  others?: BegunPerson[];
};

/** The people of an entry, each with his name, his number and his face. */
@Component({
  selector: 'app-offline-cs-es-add-member',
  imports: [OfflinePersonComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [entered]="team" [voids]="voids">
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
  protected readonly team = stepEntries<Team>(
    ({ permit_forms }) =>
      (permit_forms.permit_form_team_members as Team | undefined) ?? { ae_team_members: [] },
  );

  /** Everybody on screen, and how what is entered of him gets into the team. */
  protected readonly people = computed(() => {
    const team = this.team();
    const entrants = team.ae_team_members;
    return [
      ...entrants.map((entered, place) => ({
        title: entrants.length > 1 ? `${ROLE_TITLES.AE} ${place + 1}` : ROLE_TITLES.AE,
        entered,
        with: (person?: BegunPerson) => (team: Team) => ({
          ...team,
          ae_team_members: team.ae_team_members.with(place, person ?? {}),
        }),
      })),
      ...ROLES.map(({ key, title }) => ({
        title,
        entered: team[key],
        with: (person?: BegunPerson) => (team: Team) => ({ ...team, [key]: person }),
      })),
    ];
  });
  protected readonly missing = computed(() => {
    if (!this.team().ae_team_members.length) return issueAt('Select Number of AE', 'Select Number of AE');
    return this.people()
      .map(({ entered, title }) => missingOf(entered, title))
      .find(Boolean);
  });

  protected chooseNumber(length: number): void {
    this.team.update(({ ae_team_members, others = [], ...team }) => {
      const entered = [...ae_team_members, ...others];
      const entrants = Array.from({ length }, (_, place) => entered[place] ?? {});
      return { ...team, ae_team_members: entrants, others: entered.slice(length) };
    });
  }

  /** Who takes another one's place has confirmed and measured nothing yet. */
  protected readonly voids = () => {
    const before = this.offline.active('cs')!.permit_forms.permit_form_team_members;
    const replaced = ROLES.filter(({ key }) => before && isReplaced(before[key], this.team()[key]));
    return replaced.map(({ declaresOn }) => declaresOn);
  };
  protected readonly sections = (): OfflineSections => {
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
