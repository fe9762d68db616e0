import { inject } from '@angular/core';
import { OpenPermitService } from '../../permits/open-permit';
import { type FormDraft, formDraft } from '../../core/ui/form-draft';
import type { BegunMembers } from '../../people/field-team';
import type { FieldTeamMember, Person } from '../../people/person';

/** The people of a new permit, as they are chosen over two steps: who takes which role, then the field team. */
export interface Team {
  /** The entrants stand in the order of their fields. */
  AE: Person[];
  SP: Person[];
  AGT: Person[];
  /** So many entrants the permit is to have, and so many there must be at least: one who was taken back counts less. */
  entrants: number;
  fewestEntrants: number;
  field: FieldTeamMember[];
  /** They were taken over from an earlier permit. */
  areRolesCopied?: boolean;
  isFieldCopied?: boolean;
  /** Who is about to join the field team. */
  begun?: BegunMembers;
}

/** As it is sent. */
interface ConfinedSpaceTeam {
  es_id: string;
  agt_id: string;
  sp_id: string;
  ae_team_members: { ae_id: string }[];
  /** The issuer is chosen later. */
  pi_id: '';
  field_team_members: FieldTeamMember[];
}

export const NOBODY: Team = { AE: [], SP: [], AGT: [], entrants: 0, fewestEntrants: 0, field: [] };

/** The team that is being chosen for the permit on screen. */
export function chosenTeam(): FormDraft<Team> {
  const { _id } = inject(OpenPermitService).record;
  return formDraft({
    form: 'team',
    recordId: _id,
    fromRecord: () => NOBODY,
    // Who takes a role today shows his face today.
    expire: (team) => ({ ...team, AE: [], SP: [], AGT: [], areRolesCopied: false }),
  });
}

export function areEntrantsComplete({ AE, entrants, fewestEntrants }: Team): boolean {
  return entrants > 0 && AE.length >= fewestEntrants;
}

/** Somebody stands in each role. */
export function isRoleTeamComplete(team: Team): boolean {
  return areEntrantsComplete(team) && [team.AE, team.SP, team.AGT].every((people) => people.length > 0);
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
