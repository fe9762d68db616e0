import { type Session, found } from '../api.ts';
import { decide } from '../permits/decisions.ts';
import type { Permit, PermitChange } from '../permits/permit.ts';
import type { World } from '../world.ts';
import { picture } from './confined-space-forms.ts';

// How the demo's permits and checklists go through their events.

const MINUTE = 60_000;

/** For each event, the one that usually comes before it. */
type PreviousEvents = Record<string, string>;

/**
 * Returns the events up to the last one, which happened `hours` ago, and the world at that time (`past`). Its clock advances by
 * ten minutes with each event that the caller takes.
 */
export function replay(world: World, previous: PreviousEvents, last: string, hours = 0) {
  const names = eventsUpTo(previous, last);
  let now = world.now() - (hours * 60 + names.length * 10) * MINUTE;
  function* events() {
    for (const name of names) {
      now += 10 * MINUTE;
      yield name;
    }
  }
  return { past: { ...world, now: () => now }, events: events() };
}

function eventsUpTo(previous: PreviousEvents, last: string): string[] {
  return previous[last] ? [...eventsUpTo(previous, previous[last]), last] : [];
}

/** The first person who holds a role: "1:ES" is an Entry Supervisor of confined spaces. */
export function holder(world: World, role: string): string {
  return found(
    world.people.find(({ roles }) => roles.includes(role)),
    role,
  )._id;
}

/** The session that a role holder of the permit would have. */
export function actingAs(world: World, record: Permit | PermitChange, role: string, id?: string): Session {
  const row = record.rows.find((row) => row.role === role && (!id || row.role_user_id === id));
  const person = world.people.find(({ _id }) => _id === row?.role_user_id);
  return { person: found(person, role), role, permitType: 'permit_id' in record ? 2 : record.permit_type };
}

export function face(world: World, { role, person }: Session) {
  return {
    [`${role.toLowerCase()}_last_login_fr_image_url`]: picture(world, person.full_name.split(' ')[0]),
  };
}

/** The comment and photo that go with a decision. */
function remarksOn(world: World, event: string) {
  return {
    returned: { review_comment: 'Take a clearer photo of the cones' },
    rejected: { evaluate_comment: 'The manhole needs a barrier on the road side' },
    closed: { permit_site_image_url: picture(world, 'Closed site') },
    terminated: {
      terminate_comment: 'Heavy rain, water in the manhole',
      permit_site_image_url: picture(world, 'Flooded site'),
    },
    acknowledged: { acknowledge_permit_complete_comment: 'Thank you' },
  }[event];
}

export function decideAsUsual(past: World, record: Permit | PermitChange, event: string): void {
  const [role] = record.events[event].by;
  const session = role ? actingAs(past, record, role) : undefined;
  decide(
    past,
    record,
    event,
    { ...remarksOn(past, event), ...(session && role !== 'PI' && face(past, session)) },
    session,
  );
}
