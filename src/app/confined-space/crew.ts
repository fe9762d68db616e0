import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { type AeDeclaration, lastStay, partsOf } from '../confined-work/confined-space-work';
import { type Person, nameOf, presentIn } from '../people/person';
import type { OpenPermit } from '../permits/open-permit';
import {
  type PermitForms,
  type PermitRecord,
  type RoleAssignment,
  meaningOf,
} from '../permits/permit-record';
import type { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';

// Who works on a permit, and who of them is inside. Two tell it, the list of roles and the record: either may lack somebody,
// or his times. Whoever is inside by one of them is inside.

/** Each role that records a part of the permit: all roles of the sign-in, except the Permit Issuer. */
export type TeamRole = Exclude<(typeof SIGN_IN_MODULES.confinedSpace.roles)[number]['code'], 'PI'>;

interface RoleHolder {
  person?: Person;
  /** Taken at the latest sign-in. */
  photo?: string;
}

type Team = NonNullable<PermitForms['permit_form_team_members']>;

/** Where a permit's team has the holders of each role. */
const HOLDERS: Record<TeamRole, (team: Team) => RoleHolder[]> = {
  ES: (team) => [{ person: team.es_id, photo: team.es_last_login_fr_image_url }],
  AGT: (team) => [{ person: team.agt_id, photo: team.agt_last_login_fr_image_url }],
  SP: (team) => [{ person: team.sp_id, photo: team.sp_last_login_fr_image_url }],
  AE: (team) =>
    presentIn(team.ae_team_members).map((entrant) => ({
      person: entrant.ae_id ?? undefined,
      photo: entrant.ae_last_login_fr_image_url,
    })),
};

export const isTeamRole = (role: string): role is TeamRole => Object.hasOwn(HOLDERS, role);

const TEAM_ROLES = Object.keys(HOLDERS).filter(isTeamRole);
/** The roles that only one person holds. */
export const SINGLE_ROLES = TEAM_ROLES.filter((role) => role !== 'AE');

export function holdersOf({ permit_forms }: PermitRecord, role: TeamRole): RoleHolder[] {
  const team = permit_forms?.permit_form_team_members;
  return team ? HOLDERS[role](team) : [];
}

/** Somebody's row, with what the record knows of him. An entrant's times are those of his last stay. */
export interface CrewRow extends RoleAssignment {
  /** `nameOf(row.holder)` is what screens call him. */
  holder: Person;
}

/** Everybody's row. Each entrant has one, also where the list lacks him. */
export function crewOf(open: OpenPermit): CrewRow[] {
  const { record, roles = [] } = open;
  const entrants = entrantsIn(record);
  const unlisted = entrants.filter((one) => !isListed(open, one)).map((one) => rowFor(one, record));
  return [...roles, ...unlisted].map((row) => {
    const entrant = entrants.find((one) => isHis(one, row));
    const role = entrant ? 'AE' : row.role;
    return { ...row, role, ...lastStay(row, entrant), holder: holderOf(record, row) };
  });
}

/** What the record tells of an entrant. */
type Entrant = Omit<AeDeclaration, 'is_healthy'>;

/** Of whoever only stands in the team, it tells nothing. */
function entrantsIn(record: PermitRecord): Entrant[] {
  const declared = partsOf(record).form_segment_ae;
  const team = holdersOf(record, 'AE');
  const named = team.flatMap(({ person }) => (person?._id ? { ae_id: person._id } : []));
  return [...declared, ...named.filter(({ ae_id }) => !declared.some((one) => one.ae_id === ae_id))];
}

/** Nobody knows what he has to do. */
function rowFor({ ae_id, entry_time, exit_time }: Entrant, record: PermitRecord): RoleAssignment {
  const { _id: permit_id, permit_number, permit_status, created_at, updated_at } = record;
  const permit = { permit_id, permit_number, permit_status, created_at, updated_at };
  return { ...permit, _id: ae_id, role: 'AE', role_action: '', role_user_id: ae_id, entry_time, exit_time };
}

/** Where somebody's account is gone, his row lacks his id, and the team lacks him. */
function isListed({ record, roles = [] }: OpenPermit, one: Entrant): boolean {
  const isGone = !teamIn(record).some(({ _id }) => _id === one.ae_id);
  return roles.some((row) => isHis(one, row) || (isGone && row.role === 'AE' && !row.role_user_id));
}

/** A row may lack its role. */
function isHis({ ae_id }: Entrant, { role, role_user_id }: RoleAssignment): boolean {
  return !!ae_id && ae_id === role_user_id && (!role || role === 'AE');
}

function teamIn(record: PermitRecord): Person[] {
  return TEAM_ROLES.flatMap((role) => holdersOf(record, role)).flatMap(({ person }) => person ?? []);
}

function holderOf(record: PermitRecord, { role_user_id, role_user_fullname }: RoleAssignment): Person {
  const holder = teamIn(record).find(({ _id }) => _id === role_user_id);
  const full_name = role_user_fullname || 'Name not known';
  return holder && nameOf(holder) ? holder : { _id: role_user_id, full_name };
}

export function isInside({ entry_time, exit_time }: RoleAssignment): boolean {
  return !!entry_time && !exit_time;
}

/** Work is going on, or it has ended and an entrant's exit isn't recorded. */
export function mayBeInside(permit: OpenPermit): boolean {
  return !!meaningOf(permit.record.permit_status).isAtWork || crewOf(permit).some(isInside);
}

/** Somebody else may be inside: there is no list, or it lacks somebody of whose times the record says nothing either. */
export function mayLackSomebody(open: OpenPermit): boolean {
  const { record, roles, areRolesStale } = open;
  const isTold = (one: Entrant) => 'entry_time' in one || 'exit_time' in one || isListed(open, one);
  // Every permit has entrants: where none is named, something is missing.
  const hasEntrants = crewOf(open).some(({ role }) => role === 'AE');
  const isComplete = !!roles && !areRolesStale && hasEntrants && entrantsIn(record).every(isTold);
  return !isComplete && meaningOf(record.permit_status).isAtWork;
}

/** Why nobody may close the permit yet. */
export function closingNeeds(open?: OpenPermit): FormIssue | undefined {
  // For somebody whose account is gone no exit can be recorded: the closing photo has to show that he is out.
  const isMissing = open && crewOf(open).some((row) => isInside(row) && row.role_user_id);
  if (isMissing) {
    return issueAt('AE Exited', 'To close, every entrant must be out and recorded with "AE Exited".');
  }
  return !open || mayLackSomebody(open)
    ? { text: "Can't tell whether everyone is out. Pull down to reload." }
    : undefined;
}
