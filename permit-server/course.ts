import type { FastifyInstance } from 'fastify';
import { Refusal, type Session, sessionOf } from './api.ts';
import type { World } from './world.ts';

// How a permit, a request to change one, or whatever else several people settle goes from hand to hand. Each kind
// is a table of the events that may happen to it, and a reader for what the client sees.

export interface Matter {
  _id: string;
  number: string;
  status: string;
  /** One for each role holder. */
  rows: RoleRow[];
  /** What may happen to it. */
  events: Events;
  created_by_id: string;
  created_at: number;
  /** When the status last changed. */
  updated_at: number;
}

/** What one role holder has to do next, as his row in the lists says it. */
export interface Duty {
  role_action: string;
  /** It is his turn. */
  in_app_action_needed: boolean;
  /** In his active list; otherwise only among what is finished. */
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

export type Events = Record<string, MatterEvent>;

interface MatterEvent {
  by: string[];
  when: string[];
  outcome: Partial<Record<string, Duty | string>>;
}

/**
 * An event of a table: who lets it happen; the statuses in which it fits, or what his own row says then; and what
 * changes, where "one" is the row of the one person whom the event is about. A table names its statuses and roles
 * first: `const event = eventAmong<Status, Role>`.
 */
export function eventAmong<Status extends string, Role extends string>(
  by: Role[],
  when: string[],
  outcome: { status?: Status } & Partial<Record<Role | 'one', Duty>> = {},
): MatterEvent {
  return { by, when, outcome };
}

/** What a new matter has from the start. */
export function begin(
  world: World,
  series: keyof World['numbers'],
  events: Events,
  created_by_id: string,
): Matter {
  const serial = String(++world.numbers[series]).padStart(5, '0');
  const now = world.now();
  return {
    _id: `${series.toLowerCase()}${serial}`,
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
 * Lets an event happen, as its table tells, or refuses it. Without a session the server itself does it. `one` is the
 * row of the person whom the event is about, when that isn't who does it.
 */
export function happen(
  world: World,
  matter: Matter,
  name: string,
  session?: Session,
  one = session && rowOf(matter, session),
): void {
  if (!may(matter, name, session)) {
    const state = (session && rowOf(matter, session)?.role_action) ?? matter.status.toLowerCase();
    throw new Refusal(`${matter.number} can't be ${name} by you now: ${state}`);
  }
  const { status, ...duties } = matter.events[name].outcome;
  if (status) Object.assign(matter, { status, updated_at: world.now() });
  for (const row of matter.rows) Object.assign(row, (row === one && duties['one']) || duties[row.role]);
}

/** Whether an event fits the present status, or the words on the row of the person who lets it happen. */
export function may(matter: Matter, name: string, session?: Session): boolean {
  const event = matter.events[name];
  const own = session && rowOf(matter, session);
  if (!event || (session && !(own && event.by.includes(own.role)))) return false;
  return event.when.some((words) => words === matter.status || words === own?.role_action);
}

type Holder = Pick<Session, 'role' | 'person'>;

export function rowOf({ rows }: Matter, holder: Holder): RoleRow | undefined {
  return rows.find((row) => isHis(row, holder));
}

/** Somebody's rows under one role, active ones or the others, with what they belong to; the latest change first. */
export function rowsOf<M extends Matter>(matters: M[], holder: Holder, active: boolean) {
  return matters
    .flatMap((matter) => matter.rows.map((row) => ({ matter, row })))
    .filter(({ row }) => row.active === active && isHis(row, holder))
    .sort((one, other) => other.matter.updated_at - one.matter.updated_at);
}

function isHis(row: RoleRow, { role, person }: Holder): boolean {
  return row.role === role && row.role_user_id === person._id;
}

export type Sent = Record<string, unknown>;

/** The event that each call lets happen, by the last part of its path; some decide by what is sent. */
export type Calls = Record<string, string | ((sent: Sent) => string)>;

/** Answers such calls, all under one method and path: "POST /permit". */
export function serveEvents<M extends Matter, S extends Sent = Sent>(
  api: FastifyInstance,
  under: string,
  calls: Calls,
  find: (id: string) => M,
  act: (matter: M, event: string, sent: S, session: Session) => void,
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

/** Part of a record; whole forms consist of several, by their names. */
export type Section = Record<string, unknown>;

/** Stores what a step sent, at its word. A section keeps the parts that aren't sent, others have filled them in; an empty one empties it. */
export function saveSections(stored: Section, sent: Section): void {
  for (const [name, part] of Object.entries(sent)) {
    const isKept = isSection(part) && Object.keys(part).length;
    stored[name] = isKept ? { ...(stored[name] as Section), ...part } : part;
  }
}

function isSection(part: unknown): part is Section {
  return typeof part === 'object' && part !== null && !Array.isArray(part);
}
