/*
 * Lets the signed-in supervisor fill the chosen roles of a permit, with all choices held in one
 * team draft. The number of entrants and the draft's lists determine the fields, and `missing`
 * walks those fields to name the next one to fill. Picking someone searches the eligible users,
 * has a face photo verified and appends the person to the role's list. Copying an earlier permit's
 * team writes the same lists without that check.
 */
import { Component, computed, inject } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { SearchFieldComponent } from '../../core/ui/search-field.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { type Person, nameOf, presentIn } from '../../people/person';
import { choosePresent } from '../../people/choose-present';
import { ROLE_TITLES } from '../../people/role-titles';
import { RoleService } from '../../people/role.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { type PermitRecord, stateOf } from '../../permits/permit-record';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { CopySwitchComponent } from '../copy-switch.component';
import {
  CHOSEN_ROLES,
  type ChosenRole,
  EMPTY_TEAM,
  areEntrantsComplete,
  chosenHolders,
  chosenTeam,
  isRoleTeamComplete,
} from './role-team';

/** A field for one person of a role. */
interface Place {
  role: ChosenRole;
  /**
   * Counts from 0 and matches the position in the team's list for that role, so lists must stay
   * without gaps.
   */
  index: number;
}

/** The Entry Supervisor chooses the people for the roles of a new permit. A face check confirms that each of them is present. */
@Component({
  selector: 'app-team-member',
  imports: [CopySwitchComponent, FormEndComponent, PermitFormComponent, SearchFieldComponent],
  templateUrl: './team-member.page.html',
})
export class TeamMemberPage {
  private readonly open = inject(OpenPermitService);
  private readonly auth = inject(AuthService);
  private readonly choosePresent = choosePresent();
  private readonly faces = inject(FaceRecognitionService);
  private readonly roles = inject(RoleService);
  private readonly toasts = inject(ToastsService);
  private readonly permit = this.open.record;

  /**
   * `chosenTeam()` calls `inject()`, so it has to run while the page is being constructed.
   */
  protected readonly team = chosenTeam();
  protected readonly entrantsComplete = computed(() => areEntrantsComplete(this.team()));
  protected readonly missing = computed(() => {
    if (isRoleTeamComplete(this.team())) return undefined;
    // An empty entrant field may be left over after a removal and then isn't due. With 3 fields, 2
    // entrants and 2 required, the third is skipped. At least one entrant stays due, even when the
    // required number has dropped to 0.
    const isDue = ({ role }: Place) => role !== 'AE' || !this.team().AE.length || !this.entrantsComplete();
    const empty = this.places().find((place) => !place.chosen && isDue(place));
    // Without a number there are no entrant fields to point at, so this comes before the other
    // empty roles.
    if (!this.team().entrants || !empty) return issueAt('Select Number of AE', 'Select Number of AE');
    return issueAt(empty.label);
  });
  protected readonly places = computed(() =>
    CHOSEN_ROLES.flatMap((role) => {
      const length = role === 'AE' ? this.team().entrants : 1;
      return Array.from({ length }, (_, index) => this.place(role, index));
    }),
  );

  protected onSelectAeNumberChange(entrants: number): void {
    // Starts the entrants over, so that the required number and the fields agree again.
    this.team.patch({ entrants, fewestEntrants: entrants, AE: [] });
  }

  protected readonly pick = action(
    async ({ role, index }: Place, search: string) => {
      // The person is appended, so only the first free field may be filled. With one entrant
      // chosen, index 1 is accepted and index 2 is refused.
      if (index > this.team()[role].length) {
        const message = 'Please fill the AE fields in the right order';
        // This toast is small, so the field that has to be filled first stays visible.
        return void this.toasts.show({ message, color: 'warning', duration: 2000 });
      }
      const supervisor = this.auth.currentUserHR()!.user;
      const person = await this.choosePresent({
        find: () => this.roles.getEligibleUsers(role, stateOf(this.permit), this.permit._id, search),
        // The Entry Supervisor may also be the gas tester, but take no other role.
        exemptUsers: [...chosenHolders(this.team()), role === 'AGT' ? undefined : supervisor],
        isKnown: ({ _id }) => _id === supervisor._id,
        verify: ({ _id }) => this.faces.takePhotoAndVerify({ userId: _id }),
      });
      if (!person) return;
      // Builds on the team as it is now, since it may have changed during the search and the
      // photo.
      this.team.update((team) => ({ ...team, [role]: [...team[role], person] }));
    },
    { overlay: false },
  );

  /** Later entrants move up. */
  protected takeBack({ role, index }: Place): void {
    this.team.update((team) => {
      const people = team[role].toSpliced(index, 1);
      // With 4 fields and 4 entrants, taking one back leaves 4 fields, 3 entrants and 3 required.
      return { ...team, [role]: people, ...(role === 'AE' && { fewestEntrants: people.length }) };
    });
  }

  protected readonly copy = ({ permit_forms }: PermitRecord) => {
    const earlier = permit_forms?.permit_form_team_members;
    if (!earlier) throw new UserError('The earlier permit has no team');
    const holders: Record<ChosenRole, Person[]> = {
      // An entrant whose account was deleted can't be chosen again.
      AE: presentIn(earlier.ae_team_members).flatMap(({ ae_id }) => ae_id ?? []),
      SP: [earlier.sp_id ?? []].flat(),
      AGT: [earlier.agt_id ?? []].flat(),
    };
    // Counted after the dropped accounts: 5 earlier entrants with one deleted give 4 fields, 4
    // required.
    const entrants = holders.AE.length;
    this.team.patch({ ...holders, entrants, fewestEntrants: entrants });
  };

  /**
   * `EMPTY_TEAM` has an empty field team, so the current one is put back over it.
   */
  protected readonly clear = () => this.team.patch({ ...EMPTY_TEAM, field: this.team().field });

  protected async onFormSubmit(): Promise<void> {
    await this.open.openStep('es-worktype-add-member');
  }

  private place(role: ChosenRole, index: number) {
    const label = role === 'AE' ? `${ROLE_TITLES[role]} ${index + 1}` : ROLE_TITLES[role]!;
    // Undefined past the end of the list, which leaves the field empty.
    const person = this.team()[role].at(index);
    return { role, index, label, chosen: person && nameOf(person) };
  }
}
