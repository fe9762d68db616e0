import type { FastifyInstance } from 'fastify';
import { Refusal, type Session, sessionOf } from './api.ts';
import type { World } from './world.ts';

// The workflow of permits, change requests and checklists. Each kind has a table of events: who may trigger an event, in which
// status, and what it changes.

export interface WorkflowRecord {
  _id: string;
  number: string;
  status: string;
  /** One row for each role holder. */
  rows: RoleRow[];
  /** The workflow's events, by name. */
  events: Events;
  created_by_id: string;
  created_at: number;
  /** When the status last changed. */
  updated_at: number;
}

/** A role holder's next action, as the row in the lists shows it. */
export interface Duty {
  role_action: string;
  /** The role holder has to act now. */
  in_app_action_needed: boolean;
  /** Shown in the role holder's active list; otherwise only in the list of finished items. */
  active: boolean;
}

export interface RoleRow extends Duty {
  _id: string;
  role: string;
  role_user_id: string;
}

export const must = (role_action: string) => duty(role_action, true, true);
export const waits = (role_action: string) => duty(role_action, false, true);
export const rests = (role_action: string) => duty(role_action, false, false);

function duty(role_action: string, in_app_action_needed: boolean, active: boolean): Duty {
  return { role_action, in_app_action_needed, active };
}

export type Events = Record<string, WorkflowEvent>;

interface WorkflowEvent {
  by: string[];
  when: string[];
  outcome: Partial<Record<string, Duty | string>>;
}

/**
 * An event of a workflow: the roles that may trigger it (`by`), the statuses or `role_action` texts in which it is allowed
 * (`when`), and what it changes (`outcome`). There, `one` is the row of the person whom the event is about. Each table sets its
 * statuses and roles first: `const event = eventAmong<Status, Role>`.
 */
export function eventAmong<Status extends string, Role extends string>(
  by: Role[],
  when: string[],
  outcome: { status?: Status } & Partial<Record<Role | 'one', Duty>> = {},
): WorkflowEvent {
  return { by, when, outcome };
}

/** Creates what all permits, change requests and checklists have in common, with the next number of the series. */
export function createRecord(
  world: World,
  series: keyof World['numbers'],
  events: Events,
  created_by_id: string,
): WorkflowRecord {
  const serial = String(++world.numbers[series]).padStart(5, '0');
  const now = world.now();
  return {
    _id: `${series.toLowerCase()}${world.runId}${serial}`,
    number: `${series}-${new Date(now).getFullYear()}-${serial}`,
    status: 'DRAFT',
    rows: [],
    events,
    created_by_id,
    created_at: now,
    updated_at: now,
  };
}

/**
 * Applies an event as its table defines it, or throws a `Refusal`. Without a session, the server itself triggers the event.
 * `one` is the row of the person whom the event is about, by default that of the signed-in user.
 */
export function applyEvent(
  world: World,
  record: WorkflowRecord,
  name: string,
  session?: Session,
  one = session && rowOf(record, session),
): void {
  if (!isAllowed(record, name, session)) {
    const state = (session && rowOf(record, session)?.role_action) ?? record.status.toLowerCase();
    throw new Refusal(`${record.number} can't be ${name} by you now: ${state}`);
  }
  const { status, ...duties } = record.events[name].outcome;
  if (status) Object.assign(record, { status, updated_at: world.now() });
  for (const row of record.rows) Object.assign(row, (row === one && duties['one']) || duties[row.role]);
}

/** Whether the event is allowed now, by the current status or by the `role_action` in the signed-in user's row. */
export function isAllowed(record: WorkflowRecord, name: string, session?: Session): boolean {
  const event = record.events[name];
  const own = session && rowOf(record, session);
  if (!event || (session && !(own && event.by.includes(own.role)))) return false;
  return event.when.some((words) => words === record.status || words === own?.role_action);
}

type Holder = Pick<Session, 'role' | 'person'>;

export function rowOf({ rows }: WorkflowRecord, holder: Holder): RoleRow | undefined {
  return rows.find((row) => isHeldBy(row, holder));
}

/** The rows that a person has under one role, active or finished, each with its permit or checklist. Latest change first. */
export function rowsOf<M extends WorkflowRecord>(records: M[], holder: Holder, active: boolean) {
  return records
    .flatMap((record) => record.rows.map((row) => ({ record, row })))
    .filter(({ row }) => row.active === active && isHeldBy(row, holder))
    .sort((one, other) => other.record.updated_at - one.record.updated_at);
}

function isHeldBy(row: RoleRow, { role, person }: Holder): boolean {
  return row.role === role && row.role_user_id === person._id;
}

export type Sent = Record<string, unknown>;

/** The event that each request triggers, by the last part of its path. Some requests choose the event by their content. */
export type Calls = Record<string, string | ((sent: Sent) => string)>;

/** Registers such requests under one method and path, such as "POST /permit". */
export function serveEvents<M extends WorkflowRecord, S extends Sent = Sent>(
  api: FastifyInstance,
  under: string,
  calls: Calls,
  find: (id: string) => M,
  act: (record: M, event: string, sent: S, session: Session) => void,
): void {
  const [method, path] = under.split(' ');
  for (const [call, event] of Object.entries(calls)) {
    api.route({
      method,
      url: `${path}/${call}`,
      handler: async (request) => {
        const body = request.body as S & { _id: string };
        act(find(body._id), typeof event === 'string' ? event : event(body), body, sessionOf(request));
        return null;
      },
    });
  }
}

/** A named part of a record. A form consists of several. */
export type Section = Record<string, unknown>;

/**
 * Stores what a step sent, without checks. A section keeps fields that weren't sent, because other users fill them in. An empty
 * section clears the stored one.
 */
export function saveSections(stored: Section, sent: Section): void {
  for (const [name, part] of Object.entries(sent)) {
    const isKept = isSection(part) && Object.keys(part).length;
    stored[name] = isKept ? { ...(stored[name] as Section), ...part } : part;
  }
}

function isSection(part: unknown): part is Section {
  return typeof part === 'object' && part !== null && !Array.isArray(part);
}
