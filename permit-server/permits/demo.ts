import { type Session, found } from '../api.ts';
import type { World } from '../world.ts';
import { eventsOf, newPermit, save } from './course.ts';
import { decide, enter, leave } from './decisions.ts';
import { gasTest, hotWork, issuer, picture, projectDetails, standBy } from './demo-forms.ts';
import { fillIn } from './drafting.ts';
import type { Permit, Section } from './permit.ts';

/** What may have happened to a confined-space permit last, each with what usually comes just before it. */
const confinedSpaceRoad = {
  drafted: '',
  requested: 'drafted',
  'filled in': 'requested',
  submitted: 'filled in',
  approved: 'submitted',
  rejected: 'submitted',
  reopened: 'rejected',
  accepted: 'approved',
  entered: 'accepted',
  left: 'entered',
  closed: 'left',
  terminated: 'accepted',
  expired: 'accepted',
  acknowledged: 'closed',
  cancelled: 'requested',
};

interface ConfinedSpaceWishes {
  /** Hours since the last event. */
  ago?: number;
  /** Ids of people; otherwise it is the first demo person of the role. */
  es?: string;
  ae?: string[];
  /** What differs from a faultless form. */
  hotWork?: Section;
  gasTest?: Section;
  standBy?: Section;
}

/**
 * A confined-space permit to which `last` has just happened. The demo people have done all that comes before,
 * through the same events as the client.
 */
export function confinedSpacePermit(
  world: World,
  last: keyof typeof confinedSpaceRoad,
  { ago, es = holder(world, '1:ES'), ae = [holder(world, '1:AE')], ...forms }: ConfinedSpaceWishes = {},
): Permit {
  const road = roadTo(confinedSpaceRoad, last);
  const past = pastWorld(world, road.length, ago);
  const permit = newPermit(past, es, 1);
  save(permit, {
    permit_form_project_details: projectDetails(),
    permit_form_team_members: {
      es_id: es,
      agt_id: holder(world, '1:AGT'),
      sp_id: holder(world, '1:SP'),
      ae_team_members: ae.map((ae_id) => ({ ae_id })),
      field_team_members: [],
    },
    permit_form_permit_issuer: { ...issuer(), permit_issuer_id: holder(world, '1:PI') },
    permit_form_work_type_confined_space: { form_segment_es: { ...hotWork(past), ...forms.hotWork } },
  });
  const parts: Record<string, (person: string) => Section> = {
    AGT: () => ({ form_segment_agt: { ...gasTest(past), ...forms.gasTest } }),
    SP: () => ({ form_segment_sp: { ...standBy(past), ...forms.standBy } }),
    AE: (ae_id) => ({ form_segment_ae: [{ ae_id, is_healthy: true }] }),
  };
  for (const event of road) {
    past.goOn();
    if (event === 'filled in') {
      for (const { role, role_user_id } of permit.rows.filter((row) => row.role in parts)) {
        const permit_form_work_type_confined_space = parts[role](role_user_id);
        const session = sessionOf(world, permit, role, role_user_id);
        const sent = { permit_forms: { permit_form_work_type_confined_space }, ...face(world, session) };
        fillIn(past, permit, sent, session);
      }
    } else if (event === 'entered') {
      for (const entrant of ae) enter(past, permit, sessionOf(world, permit, 'AE', entrant));
    } else if (event === 'left') {
      for (const entrant of ae) leave(past, permit, entrant, sessionOf(world, permit, 'ES'));
    } else {
      decideAsUsual(past, permit, event);
    }
  }
  return permit;
}

/** The events up to the last one, first things first. */
function roadTo(road: Record<string, string>, last: string): string[] {
  return road[last] ? [...roadTo(road, road[last]), last] : [];
}

/** The world as it was, so that so many events, ten minutes apart, end so many hours ago. */
function pastWorld(world: World, events: number, hours = 0) {
  let now = world.now() - hours * 3_600_000 - events * 600_000;
  return { ...world, now: () => now, goOn: () => void (now += 600_000) };
}

/** The first who holds a role: "1:ES" is an Entry Supervisor of confined spaces. */
function holder(world: World, role: string): string {
  return found(
    world.people.find(({ roles }) => roles.includes(role)),
    role,
  )._id;
}

/** A role holder of a permit, as if he had signed in. */
function sessionOf(world: World, permit: Permit, role: string, id?: string): Session {
  const row = permit.rows.find((row) => row.role === role && (!id || row.role_user_id === id));
  const person = world.people.find(({ _id }) => _id === row?.role_user_id);
  return { person: found(person, role), role, permitType: permit.permit_type };
}

function face(world: World, { role, person }: Session) {
  return {
    [`${role.toLowerCase()}_last_login_fr_image_url`]: picture(world, person.full_name.split(' ')[0]),
  };
}

/** What is said and shown with a decision. */
function words(world: World, event: string) {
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

function decideAsUsual(past: World, permit: Permit, event: string): void {
  const [role] = eventsOf(permit)[event].by;
  const session = role ? sessionOf(past, permit, role) : undefined;
  decide(past, permit, event, { ...words(past, event), ...(session && face(past, session)) }, session);
}

/** Something to open for everybody, in every status, oldest first. */
export function demoPermits(world: World): void {
  const yesterday = world.now() - 86_400_000;
  confinedSpacePermit(world, 'acknowledged', { ago: 96 });
  confinedSpacePermit(world, 'terminated', { ago: 73 });
  confinedSpacePermit(world, 'expired', { ago: 50 });
  confinedSpacePermit(world, 'closed', { ago: 26 });
  confinedSpacePermit(world, 'rejected', { ago: 22 });
  confinedSpacePermit(world, 'reopened', { ago: 20 });
  confinedSpacePermit(world, 'entered', { ago: 5 });
  confinedSpacePermit(world, 'accepted', { ago: 4, gasTest: { PGD_calibration_expiry_date: yesterday } });
  confinedSpacePermit(world, 'approved', { ago: 2 });
  confinedSpacePermit(world, 'submitted', { ago: 1.5, gasTest: { second_intake_oxygen: 19.1 } });
  confinedSpacePermit(world, 'filled in', {
    ago: 1,
    gasTest: { first_intake_methane: 12, PGD_calibration_expiry_date: yesterday },
  });
  confinedSpacePermit(world, 'requested', { ago: 0.5 });
}
