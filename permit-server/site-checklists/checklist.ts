/*
 * Defines the site checklist, the events that move it between statuses, and how a request changes
 * it. A new checklist starts with the requester's row alone, and the supervisor's row is added
 * when the details name one. `settleSite` then lets the workflow check and apply the event before
 * it stores the sent contents.
 */
import { type Session, byId } from '../api.ts';
import {
  type Events,
  type WorkflowRecord,
  type Section,
  createRecord,
  eventAmong,
  applyEvent,
  must,
  rests,
  saveSections,
  waits,
} from '../workflow.ts';
import type { World } from '../world.ts';

type Status = 'CREATED' | 'SUBMITTED' | 'APPROVED' | 'REJECTED';

/**
 * Sets only the types, so a misspelt role or outcome status doesn't compile. The statuses in
 * `when` are plain strings and aren't checked.
 */
const event = eventAmong<Status, 'REQUESTER' | 'SUPERVISOR'>;

/**
 * An event without an outcome, such as `described`, changes neither the status nor the rows.
 */
const siteChecklistEvents: Events = {
  described: event(['REQUESTER'], ['CREATED']),
  // It can be submitted again until it is approved.
  submitted: event(['REQUESTER'], ['CREATED', 'SUBMITTED', 'REJECTED'], {
    status: 'SUBMITTED',
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review checklist'),
  }),
  approved: event(['SUPERVISOR'], ['CREATED', 'SUBMITTED'], {
    status: 'APPROVED',
    REQUESTER: waits('checklist approved'),
    SUPERVISOR: waits('checklist approved'),
  }),
  rejected: event(['SUPERVISOR'], ['CREATED', 'SUBMITTED'], {
    status: 'REJECTED',
    REQUESTER: must('amend and resubmit'),
    SUPERVISOR: waits('pending resubmission'),
  }),
};

/** The segments and equipment of a checklist type, as one tenant uses it. */
export interface SiteChecklistConfig {
  tenant_id: string;
  /** "1" is SSTA, "2" is SSKA. */
  type: string;
  checklist_config_segment: { name: string; equipment: string[]; remark: string; image_required: boolean }[];
}

export interface SiteChecklist extends WorkflowRecord {
  checklist_type: string;
  checklist_details: Section & {
    supervisor_id?: string;
    /**
     * Type 1 is a registered member and type 2 an onsite one, as `readSiteChecklist` separates
     * them.
     */
    field_team_members?: (Section & { team_member_type: number })[] | null;
  };
  checklist_segment: Section[];
  is_qualified_TA?: boolean;
  review_comment: string[];
}

export interface Sent extends Section {
  _id: string;
  checklist_type?: string;
  checklist_details?: SiteChecklist['checklist_details'];
  checklist_segment?: Section[];
  is_qualified_TA?: boolean;
  /**
   * Only chooses the event of a review. The stored status comes from the event's outcome.
   */
  checklist_status?: string;
  review_comment?: string;
}

/**
 * Replaces the status "DRAFT" from `createRecord` by "CREATED", since no event here is allowed in
 * a draft. The requester's row has to stay first: `settleSite` relies on that.
 */
export function newSiteChecklist(world: World, person: string): SiteChecklist {
  const record = createRecord(world, 'SS', siteChecklistEvents, person);
  const checklist: SiteChecklist = {
    ...record,
    status: 'CREATED',
    rows: [
      {
        _id: `${record._id}-REQUESTER`,
        role: 'REQUESTER',
        role_user_id: person,
        ...must('to complete form'),
      },
    ],
    checklist_type: '',
    checklist_details: {},
    checklist_segment: [],
    review_comment: [],
  };
  world.siteChecklists.push(checklist);
  return checklist;
}

/** Applies an event, and stores what was sent with it. */
export function settleSite(
  world: World,
  checklist: SiteChecklist,
  name: string,
  { _id, checklist_details, review_comment, ...sent }: Sent,
  session: Session,
): void {
  const supervisor = checklist_details?.supervisor_id;
  // The row must exist before the event is applied, because duties are given only to existing
  // rows. On submission, "pending submission" thus becomes "review checklist". Naming another
  // supervisor replaces the former one's row.
  if (supervisor) {
    const row = { _id: `${_id}-SUPERVISOR`, role: 'SUPERVISOR', role_user_id: supervisor };
    checklist.rows = [checklist.rows[0], { ...row, ...rests('pending submission') }];
  }
  // Throws if the event isn't allowed, so the contents below are stored only after an accepted
  // event.
  applyEvent(world, checklist, name, session);
  // Details that weren't sent keep their values, but a list such as the team is replaced as a
  // whole.
  saveSections(checklist.checklist_details, checklist_details ?? {});
  for (const part of ['checklist_type', 'checklist_segment', 'is_qualified_TA'] as const) {
    // Tests for presence, not for a value, so that false or an empty list can replace what is
    // stored.
    if (part in sent) Object.assign(checklist, { [part]: sent[part] });
  }
  // Comments are added to the earlier ones, so those of previous reviews remain.
  if (review_comment) checklist.review_comment.push(review_comment);
}

export const siteChecklistOf = (world: World, id: string) => byId(world.siteChecklists, id, 'Checklist');
