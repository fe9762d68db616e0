/*
 * Turns the decisions that people send into events on permits and change requests. Two tables map
 * calls to event names, and both lead to decide, while entry and exit have their own routes and
 * functions. All of them apply the event first and store times, comments or photos afterwards, so
 * an event that throws leaves none of these behind. Permits and change requests affect each other:
 * an approved change is merged into its permit, and a permit that can no longer be modified has
 * its open changes cancelled.
 */
import { Refusal, type Session, type Subject, sessionOf } from '../api.ts';
import {
  type Calls,
  type RoleRow,
  type Sent,
  applyEvent,
  isAllowed,
  rowOf,
  serveEvents,
} from '../workflow.ts';
import type { World } from '../world.ts';
import { applyChange } from './change-requests.ts';
import { changeOf, missingParts, permitOf, saveSignInPhoto } from './forms.ts';
import type { Permit, PermitChange } from './permit.ts';

/**
 * Where the event depends on the answer, a function picks it from the body. A missing result
 * counts as a no: without `review_result` the permit is returned.
 */
const permitCalls: Calls = {
  'create-permit-request': 'requested',
  'review-permit-request': ({ review_result }) => (review_result ? 'submitted' : 'returned'),
  'evaluate-permit-request': ({ evaluation_result }) => (evaluation_result ? 'approved' : 'rejected'),
  'acknowledge-permit-reject': 'reopened',
  'accept-permit-request': 'accepted',
  'close-permit': 'closed',
  'terminate-permit': 'terminated',
  'acknowledge-permit-complete': 'acknowledged',
  'cancel-permit-request': 'cancelled',
};

/**
 * The result fields have other names here than for permits, so the two tables can't share their
 * functions.
 */
const changeCalls: Calls = {
  'create-permit-change-request': 'requested',
  'review-permit-change-request': ({ review_change_result }) =>
    review_change_result ? 'submitted' : 'returned',
  'evaluate-permit-change-request': ({ evaluate_change_result }) =>
    evaluate_change_result ? 'approved' : 'rejected',
  'cancel-permit-change-request': 'cancelled',
};

export const decisions: Subject = (api, world) => {
  const act = (record: Permit | PermitChange, event: string, sent: Sent, session: Session) =>
    decide(world, record, event, sent, session);
  serveEvents(api, 'POST /permit', permitCalls, (id) => permitOf(world, id), act);
  serveEvents(api, 'POST /permit/permit-change', changeCalls, (id) => changeOf(world, id), act);

  api.post<{ Body: { _id: string } }>('/permit/update-ae-entry-time', (request) => {
    enter(world, permitOf(world, request.body._id), sessionOf(request));
    return null;
  });
  api.post<{ Body: { _id: string; ae_id: string } }>('/permit/update-ae-exit-time', (request) => {
    leave(world, permitOf(world, request.body._id), request.body.ae_id, sessionOf(request));
    return null;
  });
  api.delete<{ Params: { id: string } }>('/permit/:id', (request) => {
    const permit = permitOf(world, request.params.id);
    // Applied before the removal, so that a throw keeps the permit in the list.
    applyEvent(world, permit, 'drafted', sessionOf(request));
    // indexOf compares by identity, so `permit` must be the stored object itself. For a copy it
    // would give -1, and splice would remove the last permit.
    world.permits.splice(world.permits.indexOf(permit), 1);
    return null;
  });
};

/** Records that the signed-in entrant goes in. */
export function enter(world: World, permit: Permit, session: Session): void {
  applyEvent(world, permit, 'entered', session);
  saveTime(permit, rowOf(permit, session)!, { entry_time: world.now() });
}

/** Records an entrant's exit. Only the Entry Supervisor can do that. */
export function leave(world: World, permit: Permit, entrant: string, session: Session): void {
  const row = permit.rows.find(({ role, role_user_id }) => role === 'AE' && role_user_id === entrant);
  // Refuses an unknown entrant, one who hasn't entered and one who has already left, before any
  // event is applied.
  if (!row?.entry_time || row.exit_time)
    throw new Refusal(`Nobody of that name is inside (${permit.number})`);
  // The entrant's row is passed along because the session belongs to somebody else.
  applyEvent(world, permit, 'left', session, row);
  saveTime(permit, row, { exit_time: world.now() });
}

/** Stores a time in the entrant's row and latest declaration. Declarations that the entrant makes later don't have it. */
function saveTime({ permit_forms }: Permit, row: RoleRow, time: object): void {
  const { form_segment_ae = [] } = permit_forms.permit_form_work_type_confined_space ?? {};
  // With declarations by A, B and A again, a time for A goes to the third.
  const declaration = form_segment_ae.findLast(({ ae_id }) => ae_id === row.role_user_id);
  // If there is no declaration, the time is assigned to a throwaway object and only the row keeps
  // it.
  for (const part of [row, declaration ?? {}]) Object.assign(part, time);
}

/** Permits that were closed or cancelled while an entrant was inside. Tests expect none. */
export function abandoned({ permits }: World): string[] {
  const isInside = ({ entry_time, exit_time }: Permit['rows'][number]) => entry_time && !exit_time;
  return permits
    .filter(({ status, rows }) => ['CLOSED', 'CANCELLED'].includes(status) && rows.some(isInside))
    .map(({ number }) => number);
}

/** Applies an event, and stores what was sent with it. */
export function decide(
  world: World,
  record: Permit | PermitChange,
  name: string,
  sent: Sent = {},
  session?: Session,
): void {
  // Only permits are checked for completeness; `permit_id` exists on change requests alone and
  // tells the two apart.
  const lacks = name === 'requested' && !('permit_id' in record) ? missingParts(record) : [];
  if (lacks.length) throw new Refusal(`${record.number} is not complete: no ${lacks.join(', no ')}`);
  applyEvent(world, record, name, session);
  for (const comments of ['review_comment', 'evaluate_comment'] as const) {
    // Empty comments are skipped, so an approval with an empty `evaluate_comment` adds nothing to
    // the list.
    if (sent[comments]) record[comments].push(String(sent[comments]));
  }
  if ('permit_id' in record) {
    if (name === 'approved') applyChange(permitOf(world, record.permit_id), record);
    return;
  }
  if (name === 'approved') {
    record.activity_logs.push({ activity_type: 'APPROVE', created_at: world.now() });
  }
  for (const text of ['terminate_comment', 'permit_site_image_url', 'acknowledge_permit_complete_comment']) {
    // Tests for presence, not content: unlike the comments above, an empty text is stored and
    // replaces an earlier one.
    if (text in sent) record.permit_forms[text] = sent[text];
  }
  // Once a permit has ended, its open change requests are cancelled.
  for (const change of world.changes) {
    if (change.permit_id === record._id && !isAllowed(record, 'modified') && isAllowed(change, 'cancelled')) {
      // No session is passed, because this cancellation follows from the permit and isn't the act
      // of a role holder.
      applyEvent(world, change, 'cancelled');
    }
  }
  if (session) saveSignInPhoto(record, sent, session.person._id);
}
