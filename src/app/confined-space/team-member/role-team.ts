import { inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { type FormDraft, formDraft } from '../../core/ui/form-draft';
import type { BegunMembers } from '../../people/field-team';
import type { FieldTeamMember, Person } from '../../people/person';
import type { TeamRole } from '../crew';

/** The roles whose holders are chosen: all but the Entry Supervisor, who is the signed-in user. */
export type ChosenRole = Exclude<TeamRole, 'ES'>;

/** The form of two steps: the people who take the roles of a new permit, in the order of their fields, then the field team. */
export interface Team extends Record<ChosenRole, Person[]> {
  /** The number of fields for entrants. */
  entrants: number;
  /** How many entrants are required. Removing one lowers this number, but leaves the field. */
  fewestEntrants: number;
  field: FieldTeamMember[];
  /** The role holders were copied from an earlier permit. */
  areRolesCopied?: boolean;
  /** The field team was copied from an earlier permit. */
  isFieldCopied?: boolean;
  /** Members of the field team whose entry isn't finished. */
  begun?: BegunMembers;
}

/** The team as it is sent. Each role with a single holder has a member like `es_id`. */
interface ConfinedSpaceTeam extends Record<`${Lowercase<Exclude<TeamRole, 'AE'>>}_id`, string> {
  ae_team_members: { ae_id: string }[];
  /** The Permit Issuer is chosen in a later step. */
  pi_id: '';
  field_team_members: FieldTeamMember[];
}

/** The chosen role holders, before any is chosen. The roles are in the order of their fields. */
const NO_HOLDERS: Record<ChosenRole, Person[]> = { AE: [], SP: [], AGT: [] };
export const CHOSEN_ROLES = Object.keys(NO_HOLDERS) as ChosenRole[];

export const EMPTY_TEAM: Team = { ...NO_HOLDERS, entrants: 0, fewestEntrants: 0, field: [] };

/** The draft of the open permit's team. */
export function chosenTeam(): FormDraft<Team> {
  const { _id } = inject(OpenPermitService).record;
  return formDraft({
    form: 'team',
    recordId: _id,
    fromRecord: () => EMPTY_TEAM,
    // A face check expires like a declaration: the role holders have to be chosen again.
    expire: (team) => ({ ...team, ...NO_HOLDERS, areRolesCopied: false }),
  });
}

export function areEntrantsComplete({ AE, entrants, fewestEntrants }: Team): boolean {
  return entrants > 0 && AE.length >= fewestEntrants;
}

/** Whether all roles are taken, with enough entrants. */
export function isRoleTeamComplete(team: Team): boolean {
  return areEntrantsComplete(team) && CHOSEN_ROLES.every((role) => team[role].length > 0);
}

export function chosenHolders(team: Team): Person[] {
  return CHOSEN_ROLES.flatMap((role) => team[role]);
}

export function sentTeam({ AE, SP, AGT, field }: Team, supervisor: string): ConfinedSpaceTeam {
  return {
    es_id: supervisor,
    agt_id: AGT[0]._id,
    sp_id: SP[0]._id,
    ae_team_members: AE.map(({ _id }) => ({ ae_id: _id })),
    pi_id: '',
    field_team_members: field,
  };
}
