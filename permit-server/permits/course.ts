import { Refusal, type Session, byId } from '../api.ts';
import type { World } from '../world.ts';
import {
  type PermitEvent,
  type Role,
  changeRequestEvents,
  confinedSpaceEvents,
  highRiskEvents,
  rests,
} from './events.ts';
import type { Matter, Permit, PermitChange, PermitForms, RoleRow, Section } from './permit.ts';

/** What a new permit or change request has from the start. */
export function begin(world: World, series: keyof World['numbers'], created_by_id: string): Matter {
  const serial = String(++world.numbers[series]).padStart(5, '0');
  const now = world.now();
  return {
    _id: `${series.toLowerCase()}${serial}`,
    number: `${series}-${new Date(now).getFullYear()}-${serial}`,
    status: 'DRAFT',
    rows: [],
    created_by_id,
    created_at: now,
    updated_at: now,
    review_comment: [],
    evaluate_comment: [],
  };
}

export function newPermit(world: World, person: string, permit_type: number, category?: number): Permit {
  const highRisk = category === 2 ? 'PermitHighRiskHighVoltage' : 'PermitHighRisk';
  const permit: Permit = {
    ...begin(world, permit_type === 1 ? 'CS' : 'HR', person),
    permit_type,
    kind: permit_type === 1 ? 'PermitConfinedSpace' : highRisk,
    activity_logs: [{ activity_type: 'CREATE', created_at: world.now() }],
    permit_forms: {},
  };
  save(permit, {});
  world.permits.push(permit);
  return permit;
}

/** Stores what a step sent. A work type keeps the parts that others have filled in; other sections are replaced. */
export function save(permit: Permit, sent: PermitForms): void {
  const forms = permit.permit_forms;
  const declarations = [forms, sent].flatMap(
    (from) => from.permit_form_work_type_confined_space?.form_segment_ae ?? [],
  );
  for (const [name, section] of Object.entries(sent) as [string, Section][]) {
    // The high-risk client sends empty sections of later steps along.
    if (!Object.keys(section).length) continue;
    forms[name] = name.startsWith('permit_form_work_type')
      ? { ...(forms[name] as Section), ...section }
      : section;
  }
  if (declarations.length) forms.permit_form_work_type_confined_space!.form_segment_ae = declarations;
  if (permit.status === 'DRAFT') permit.rows = holders(permit);
}

/** Forms and decisions carry the photo of their sender's latest sign-in; it stands with him in the team. */
export function sign(permit: Permit, sent: object, person: string): void {
  const team = permit.permit_forms.permit_form_team_members;
  const entrant = team?.ae_team_members?.find(({ ae_id }) => ae_id === person);
  for (const [field, photo] of Object.entries(sent)) {
    if (!field.endsWith('_last_login_fr_image_url')) continue;
    Object.assign((field.startsWith('ae_') ? entrant : team) ?? {}, { [field]: photo });
  }
}

/** The role holders of a draft: whom its forms name so far. */
function holders({ _id, permit_type, created_by_id, permit_forms }: Permit): RoleRow[] {
  const { permit_form_team_members: team, permit_form_permit_issuer: issuer } = permit_forms;
  const people: [role: Role, person?: string][] = [
    [permit_type === 1 ? 'ES' : 'REQUESTER', created_by_id],
    ['SUPERVISOR', team?.supervisor_id],
    ['AGT', team?.agt_id],
    ['SP', team?.sp_id],
    ...(team?.ae_team_members ?? []).map(({ ae_id }): [Role, string] => ['AE', ae_id]),
    ['PI', issuer?.permit_issuer_id],
  ];
  return people
    .filter((holder): holder is [Role, string] => !!holder[1])
    .map(([role, role_user_id]) => ({
      _id: `${_id}-${role}-${role_user_id}`,
      role,
      role_user_id,
      ...rests('draft'),
      ...(role === 'AE' && { entry_time: null, exit_time: null }),
    }));
}

/**
 * Lets an event happen to a permit or a change request, as its table tells, or refuses it. Without a session the
 * server itself does it. `one` is the row of the person whom the event is about, when that isn't who does it.
 */
export function happen(
  world: World,
  matter: Permit | PermitChange,
  name: string,
  session?: Session,
  one = session && rowOf(matter, session),
): void {
  if (!may(matter, name, session)) {
    const state = (session && rowOf(matter, session)?.role_action) ?? matter.status.toLowerCase();
    throw new Refusal(`${matter.number} can't be ${name} by you now: ${state}`);
  }
  const { status, ...duties } = eventsOf(matter)[name].outcome;
  if (status) Object.assign(matter, { status, updated_at: world.now() });
  for (const row of matter.rows) Object.assign(row, (row === one && duties.one) || duties[row.role]);
}

/** Whether an event fits the present status, or the words on the row of the person who lets it happen. */
export function may(matter: Permit | PermitChange, name: string, session?: Session): boolean {
  const event = eventsOf(matter)[name];
  const own = session && rowOf(matter, session);
  if (!event || (session && !(own && event.by.includes(own.role)))) return false;
  return event.when.some((words) => words === matter.status || words === own?.role_action);
}

export const permitOf = (world: World, id: string) => byId(world.permits, id, 'Permit');

export const changeOf = (world: World, id: string) => byId(world.changes, id, 'Change request');

export function rowOf({ rows }: Matter, { role, person }: Pick<Session, 'role' | 'person'>) {
  return rows.find((row) => row.role === role && row.role_user_id === person._id);
}

export function eventsOf(matter: Permit | PermitChange): Record<string, PermitEvent> {
  if ('permit_id' in matter) return changeRequestEvents;
  return matter.permit_type === 1 ? confinedSpaceEvents : highRiskEvents;
}
