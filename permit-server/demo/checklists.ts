/*
 * Fills the demo world with checklists by playing their lives through event by event. A history
 * table says which event comes before which, `replay` turns it into the list of events up to the
 * wanted one, and each step then goes to `settle` or `settleSite` with its content and, where a
 * person acts, a session. The steps have to run in order, as answers and decisions follow on a
 * description. `demoChecklists` calls both builders with various last events and ages.
 */
import { type Answer, type Checklist, type Sent, newChecklist, settle } from '../compliance/checklist.ts';
import { type SiteChecklist, newSiteChecklist, settleSite } from '../site-checklists/checklist.ts';
import { type Session, byId } from '../api.ts';
import type { World } from '../world.ts';
import { picture } from './confined-space-forms.ts';
import { holder, replay } from './replay.ts';

/** The possible latest events of a compliance checklist, each with the event that usually comes before it. */
const complianceHistory = {
  begun: '',
  described: 'begun',
  stopped: 'described',
  submitted: 'described',
  returned: 'submitted',
  completed: 'submitted',
  inspected: 'completed',
  'handed in': 'inspected',
  'inspection returned': 'handed in',
  accepted: 'handed in',
  reworked: 'accepted',
};

interface ComplianceOptions {
  /** Hours since the last event. */
  ago?: number;
  /**
   * Id of an entry in `world.checklistTypes`; it decides which questions get answered.
   */
  type?: string;
}

/** A session under a role, by default of the first demo person who holds it. */
export function signedIn(
  world: World,
  permitType: number,
  role: string,
  person = holder(world, `${permitType}:${role}`),
): Session {
  // `person` comes in as an id, but a session holds the whole record, so it is looked up among the
  // world's people.
  return { person: byId(world.people, person, 'User'), role, permitType };
}

/** Creates a compliance checklist whose latest event is `last`. The demo people go through all earlier events. */
export function complianceChecklist(
  world: World,
  last: keyof typeof complianceHistory,
  { ago, type = 'type-excavation' }: ComplianceOptions = {},
): Checklist {
  // For `accepted`, the table leads back over `handed in`, `inspected`, `completed`, `submitted`
  // and `described` to `begun`; the loop below needs them the other way round, oldest first. The
  // checklist and its events are given `past`, not `world`.
  const { past, events } = replay(world, complianceHistory, last, ago);
  // Compliance checklists are handled under permit type 4, the site checklists further down under
  // type 3.
  const acting = (role: string) => signedIn(world, 4, role);
  const checklist = newChecklist(past, acting('QA').person);
  // The answers are built from the type's own segments, so their names, cause codes and need for
  // photos match the questions.
  const { segment } = byId(world.checklistTypes, type, 'Checklist type');

  /** The first item of each segment doesn't comply, and the last one doesn't apply. */
  const assess = (assessor: string): Sent['checklist_segment'] => ({
    assessment: segment.map(({ name, image_required, item }) => ({
      name,
      image_required,
      item: item.map(({ name, cause_code }, index) => {
        // The test for the first item wins, so a segment with a single item would get "No". Two
        // items give "No" and "N/A"; four give "No", "Yes", "Yes" and "N/A".
        const comply: Answer = index === 0 ? 'No' : index === item.length - 1 ? 'N/A' : 'Yes';
        // An item is answered once for each cause code, with the same answer: a first item under
        // Quality and Safety yields two entries with "No".
        return { name, cause_code: cause_code.map((category) => ({ category, comply })) };
      }),
      remark: `${assessor} saw ${name.toLowerCase()}`,
      image_urls: image_required ? [picture(past, name)] : [],
    })),
    summary_finding: `${assessor}: some points have to be mended`,
  });

  /** The role that triggers each event, and what it sends. */
  const acts: Record<string, [role?: string, sent?: Partial<Sent>]> = {
    stopped: ['QA', { status: 'STOP WORK', remark: 'The trench is not held' }],
    submitted: ['QA'],
    returned: [undefined, { remark: 'Photo unclear' }],
    inspected: [
      'CI',
      {
        checklist_segment: assess('The inspector'),
        checklist_team_members: { ci: { verifier_id: holder(world, '4:QA') } },
      },
    ],
    'handed in': ['CI'],
    'inspection returned': [undefined, { remark: 'Say which barrier' }],
    reworked: ['REWORK'],
  };
  for (const event of events) {
    // `newChecklist` has already brought the checklist this far, so there is nothing to settle.
    if (event === 'begun') continue;
    // The description is sent as a plain change, so `settle` gets `changed` here and not the name
    // from the history.
    if (event === 'described') {
      settle(past, checklist, 'changed', described(world, type), acting('QA'));
      continue;
    }
    // Submitting takes two calls: the answers are saved as a change first, and the event itself
    // follows below without content. That is why this branch doesn't end with `continue`.
    if (event === 'submitted') {
      settle(past, checklist, 'changed', { checklist_segment: assess('The assessor') }, acting('QA'));
    }
    // Events without an entry, such as `completed` and `accepted`, are settled without content or
    // session. The two returns have no role either, so they go without a session too, but they do
    // send their remark.
    const [role, sent] = acts[event] ?? [];
    settle(past, checklist, event, sent, role ? acting(role) : undefined);
  }
  return checklist;
}

/**
 * What is filled in before the questions are answered. Assessor and verifier are looked up by the
 * same keys, `4:QA` and `4:CI`, that `signedIn` uses by default, so the people named here are
 * those who act later. The title is a number from the NI series in `companies.ts`, 7701 to 7790.
 * The world must have at least one assessment type and one service category.
 */
function described(world: World, type: string): Partial<Sent> {
  return {
    checklist_regional_info: {
      division_id: 'division-net',
      division_value_ids: ['value-north'],
    },
    checklist_type_id: type,
    checklist_type_name: byId(world.checklistTypes, type, 'Checklist type').name,
    assessment_type_id: world.assessmentTypes[0]._id,
    contractor_id: 'contractor-1',
    checklist_project_details: {
      title: 'NI-2026-7705',
      order_number_category: 'NI',
      vendor_number: null,
      work_detail: 'New duct along the road',
      coordinates: { lat: 'N 3.139', long: 'W 101.6869', address: 'Jalan Kavrena, Kuala Lumpur' },
      roll_call: 'Yes',
      service_category_id: world.serviceCategories[0]._id,
      mode: 'On Site',
      cab_dp: 'DP 12',
    },
    checklist_team_members: {
      auditee: {
        team_leader_id: holder(world, '1:ES'),
        auditee_team_members: [
          { team_member_id: holder(world, '1:AGT'), team_member_type: 1 },
          {
            full_name: 'RAJ A/L MANI',
            identity_number: 'P7712345',
            team_member_image_url: '',
            team_member_type: 2,
          },
        ],
      },
      qa: { assessor_id: holder(world, '4:QA'), verifier_id: holder(world, '4:CI') },
    },
  };
}

/**
 * Approval and rejection both follow `submitted`, so a checklist gets one or the other. `begun`
 * has no branch in the loop below, because `newSiteChecklist` covers it.
 */
const siteHistory = {
  begun: '',
  described: 'begun',
  submitted: 'described',
  approved: 'submitted',
  rejected: 'submitted',
};

/** Creates a site checklist, by default of the type SSTA. */
export function siteChecklist(
  world: World,
  last: keyof typeof siteHistory,
  { ago, type = '1' }: { ago?: number; type?: string } = {},
): SiteChecklist {
  const { past, events } = replay(world, siteHistory, last, ago);
  const acting = (role: string) => signedIn(world, 3, role);
  const requestor = acting('REQUESTER');
  // The type isn't passed here; the checklist learns it from the `described` step.
  const checklist = newSiteChecklist(past, requestor.person._id);
  const { _id } = checklist;
  for (const event of events) {
    if (event === 'described') {
      const checklist_details = {
        order_number_category: 'NI',
        vendor_number: null,
        checklist_title: 'NI-2026-7710',
        checklist_location: [3.139, 101.6869],
        type_work_id: world.assessmentTypes[0]._id,
        type_work: world.assessmentTypes[0].name,
        administrative_division_id: 'state-selangor',
        division_id: 'division-net',
        division_value_ids: ['value-north'],
        supervisor_id: holder(world, '3:SUPERVISOR'),
        field_team_members: [
          {
            name: 'Jamal bin Idris',
            id: '804101-14-5004',
            team_member_type: 1,
            team_member_id: 'person-jamal',
            team_member_image_url: picture(past, 'Jamal'),
          },
        ],
      };
      settleSite(past, checklist, event, { _id, checklist_type: type, checklist_details }, requestor);
    } else if (event === 'submitted') {
      // A type without a config makes this line throw, so a new type needs its config in the world
      // first.
      const { checklist_config_segment } = world.siteChecklistConfigs.find((config) => config.type === type)!;
      // Name, remark and `image_required` are copied, while each equipment name becomes a record.
      // Of the climbing equipment, the harness and the pole strap are there four times each, the
      // spikes and the ladder not at all.
      const checklist_segment = checklist_config_segment.map(({ equipment, ...segment }) => ({
        ...segment,
        equipment: equipment.map((name, index) => ({
          name,
          available: index < 2,
          quantity: index < 2 ? 4 : 0,
        })),
        image_urls: segment.image_required ? [picture(past, segment.name)] : [],
      }));
      settleSite(past, checklist, event, { _id, checklist_segment }, requestor);
    } else if (event === 'approved' || event === 'rejected') {
      const review_comment = event === 'rejected' ? 'The harness has no tag' : undefined;
      // The session is found by the same key, `3:SUPERVISOR`, as the `supervisor_id` in the
      // description, so the supervisor who was named is the one who decides.
      settleSite(past, checklist, event, { _id, review_comment }, acting('SUPERVISOR'));
    }
  }
  return checklist;
}

/** Creates checklists in every status, so that all roles have something to open. */
export function demoChecklists(world: World): void {
  // The ages fall from call to call, from 90 hours down to 1; `begun` gives none and leaves the
  // age to `replay`.
  complianceChecklist(world, 'reworked', { ago: 90 });
  complianceChecklist(world, 'accepted', { ago: 70 });
  complianceChecklist(world, 'handed in', { ago: 60 });
  complianceChecklist(world, 'inspection returned', { ago: 50 });
  complianceChecklist(world, 'inspected', { ago: 40 });
  complianceChecklist(world, 'completed', { ago: 30, type: 'type-site' });
  complianceChecklist(world, 'completed', { ago: 28 });
  complianceChecklist(world, 'submitted', { ago: 24 });
  complianceChecklist(world, 'returned', { ago: 5 });
  complianceChecklist(world, 'stopped', { ago: 2 });
  complianceChecklist(world, 'described', { ago: 1, type: 'type-site' });
  complianceChecklist(world, 'begun');

  siteChecklist(world, 'approved', { ago: 60 });
  siteChecklist(world, 'rejected', { ago: 30 });
  siteChecklist(world, 'submitted', { ago: 3, type: '2' });
  siteChecklist(world, 'submitted', { ago: 2 });
}
