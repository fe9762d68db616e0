import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { type AeDeclaration, lastStay, partsOf } from '../confined-work/confined-space-work';
import { permitWarnings } from '../confined-work/warnings';
import { type Person, nameOf, presentIn } from '../people/person';
import type { OpenPermit } from '../permits/open-permit';
import {
  type PermitForms,
  type PermitRecord,
  type RoleAssignment,
  meaningOf,
} from '../permits/permit-record';
import type { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';

/*
 * Who works on a permit, and which entrants are inside. This is in two places, in the list of roles and in the record. Either
 * may lack an entrant, or the times of entry and exit. So both are combined, and the latest times count: an entrant is inside
 * after an entry without a later exit.
 */

/** Each role that records a part of the permit: all roles of the sign-in, except the Permit Issuer. */
export type TeamRole = Exclude<(typeof SIGN_IN_MODULES.confinedSpace.roles)[number]['code'], 'PI'>;

interface RoleHolder {
  person?: Person;
  /** Taken at the latest sign-in. */
  photo?: string;
}

type Team = NonNullable<PermitForms['permit_form_team_members']>;

/** Reads the holders of each role from a permit's team. */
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

/** A role assignment with its holder. An entrant's times are the latest entry, and the exit after it. */
export interface CrewRow extends RoleAssignment {
  /** Screens show `nameOf(row.holder)`. */
  holder: Person;
}

/** Returns a row for each role holder, including entrants who are missing from the list of roles. */
export function crewOf(open: OpenPermit): CrewRow[] {
  const { record, roles = [] } = open;
  const entrants = entrantsIn(record);
  const unlisted = entrants.filter((one) => !isListed(open, one)).map((one) => rowFor(one, record));
  return [...roles, ...unlisted].map((row) => {
    const entrant = entrants.find((one) => isRowOf(one, row));
    const role = entrant ? 'AE' : row.role;
    return { ...row, role, ...lastStay(row, entrant), holder: holderOf(record, row) };
  });
}

/** An entrant in the record. */
type Entrant = Omit<AeDeclaration, 'is_healthy'>;

/** The entrants with a declaration, and those who are only in the team: the record has no times for these. */
function entrantsIn(record: PermitRecord): Entrant[] {
  const declared = partsOf(record).form_segment_ae;
  const team = holdersOf(record, 'AE');
  const named = team.flatMap(({ person }) => (person?._id ? { ae_id: person._id } : []));
  return [...declared, ...named.filter(({ ae_id }) => !declared.some((one) => one.ae_id === ae_id))];
}

/** A row for an entrant who is missing from the list of roles. The entrant's task is unknown. */
function rowFor({ ae_id, entry_time, exit_time }: Entrant, record: PermitRecord): RoleAssignment {
  const { _id: permit_id, permit_number, permit_status, created_at, updated_at } = record;
  const permit = { permit_id, permit_number, permit_status, created_at, updated_at };
  return { ...permit, _id: ae_id, role: 'AE', role_action: '', role_user_id: ae_id, entry_time, exit_time };
}

/**
 * Whether the list of roles has a row for the entrant. If the entrant's account was deleted, the row has no user id and the team
 * no longer has the entrant. So an entrant's row without an id counts as well then.
 */
function isListed({ record, roles = [] }: OpenPermit, entrant: Entrant): boolean {
  const isGone = !teamIn(record).some(({ _id }) => _id === entrant.ae_id);
  return roles.some((row) => isRowOf(entrant, row) || (isGone && row.role === 'AE' && !row.role_user_id));
}

/** Whether the row is the entrant's. Its role may be missing. */
function isRowOf({ ae_id }: Entrant, { role, role_user_id }: RoleAssignment): boolean {
  return !!ae_id && ae_id === role_user_id && (!role || role === 'AE');
}

function teamIn(record: PermitRecord): Person[] {
  return TEAM_ROLES.flatMap((role) => holdersOf(record, role)).flatMap(({ person }) => person ?? []);
}

function holderOf(record: PermitRecord, { role_user_id, role_user_fullname }: RoleAssignment): Person {
  const holder = teamIn(record).find(({ _id }) => _id === role_user_id);
  const full_name = nameOf({ full_name: role_user_fullname }) || 'Name not known';
  return holder && nameOf(holder) ? holder : { _id: role_user_id, full_name };
}

export function isInside({ entry_time, exit_time }: RoleAssignment): boolean {
  return !!entry_time && !exit_time;
}

/**
 * The names of the people who are inside, while work is in progress. After that, `missingExits` names them. `isIn` may know of
 * exits that the permit doesn't show yet.
 */
export function insideOf(permit: OpenPermit | undefined, isIn = isInside): string[] {
  return permit && !meaningOf(permit.record.permit_status).isOver ? namesInside(permit, isIn) : [];
}

/** Names those who were inside when the work ended: it can be terminated before everyone is out. */
export function missingExits(permit: OpenPermit): string[] {
  const names = meaningOf(permit.record.permit_status).isOver ? namesInside(permit) : [];
  return names.map((name) => `${name}: No exit recorded. Check that this person is out.`);
}

/** The names of the people whose exit isn't recorded. */
export function namesInside(permit: OpenPermit, isIn = isInside): string[] {
  return crewOf(permit)
    .filter(isIn)
    .map(({ holder }) => nameOf(holder));
}

/** Whether people may be inside: work is in progress, or an entrant's exit isn't recorded. */
export function mayBeInside(permit: OpenPermit): boolean {
  const isAtWork = meaningOf(permit.record.permit_status).isAtWork;
  return isAtWork || mayMissEntrant(permit) || crewOf(permit).some(isInside);
}

/** What may have happened since these permits were loaded. */
export function riskOf(permits: Pick<PermitRecord, 'permit_status'>[]): string {
  const isAtWork = permits.some(({ permit_status }) => meaningOf(permit_status).isAtWork);
  return isAtWork ? 'People may have gone in since' : '';
}

export const UNKNOWN_INSIDE = "Can't tell whether everyone is out";

/** What endangers people who may be inside. Wherever a permit is shown or decided on, this is above everything else. */
export function dangersOf(permit: OpenPermit | undefined, now?: number): string[] {
  if (!permit || !mayBeInside(permit)) return [];
  return [
    ...missingExits(permit),
    ...(mayMissEntrant(permit) ? [UNKNOWN_INSIDE] : []),
    ...permitWarnings(permit.record, { now }),
  ];
}

/**
 * Whether an entrant may be inside without a known entry: work has started, and the list of roles is missing or stale, or an
 * entrant is neither in the list nor has any times in the record.
 */
export function mayMissEntrant(open: OpenPermit): boolean {
  const { record, roles, areRolesStale } = open;
  const isKnown = (entrant: Entrant) =>
    'entry_time' in entrant || 'exit_time' in entrant || isListed(open, entrant);
  // Every permit has entrants: if there are none, the data is incomplete.
  const hasEntrants = crewOf(open).some(({ role }) => role === 'AE');
  const isComplete = !!roles && !areRolesStale && hasEntrants && entrantsIn(record).every(isKnown);
  const { isAtWork, mayLackExits } = meaningOf(record.permit_status);
  return !isComplete && (isAtWork || !!mayLackExits);
}

/** Why the permit can't be closed yet. */
export function closingNeeds(open?: OpenPermit): FormIssue | undefined {
  // No exit can be recorded for an entrant whose account was deleted: the closing photo has to show this person outside.
  const isMissing = open && crewOf(open).some((row) => isInside(row) && row.role_user_id);
  if (isMissing) {
    return issueAt('AE Exited', 'To close, every entrant must be out and recorded with "AE Exited".');
  }
  return !open || mayMissEntrant(open) ? { text: `${UNKNOWN_INSIDE}. Pull down to reload.` } : undefined;
}
