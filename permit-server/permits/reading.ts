/*
 * Answers the read requests for permits and change requests. A single record is looked up by id
 * and shaped for the client by the functions of `record.ts`. A list starts from all permits in the
 * world, narrows them by the query, adds the change requests made to them, and lets `rowsOf` pick
 * the rows that belong to the session.
 */
import { Refusal, type Session, type Subject, sessionOf } from '../api.ts';
import { rowsOf } from '../workflow.ts';
import type { World } from '../world.ts';
import { changeOf, permitOf } from './forms.ts';
import { withGaps } from './gaps.ts';
import type { Permit } from './permit.ts';
import { readChange, readChangeRow, readPermit, readRow } from './record.ts';

/**
 * Query values arrive as text, so `listFor` converts the type and the limit to numbers.
 */
interface ListQuery {
  permit_type: string;
  /** Several values are separated by commas, here and in `exclude_permit_status`. */
  permit_status?: string;
  /**
   * Can be combined with `permit_status`; a permit must then pass both filters.
   */
  exclude_permit_status?: string;
  /**
   * Counts permits and change requests together. Without it the whole list is returned.
   */
  max_record_count?: string;
}

/** Permit lists, and the role holders, comments and record of a permit. */
export const reading: Subject = (api, world) => {
  for (const list of ['active', 'inactive']) {
    api.get<{ Querystring: ListQuery }>(`/permit/role-assignment/get-${list}-permit-list`, (request) =>
      listFor(world, sessionOf(request), list === 'active', request.query),
    );
  }
  api.get<{ Querystring: { permit_id: string } }>(
    '/permit/role-assignment/get-permit-role-assignment-by-permit',
    ({ query }) => {
      const permit = permitOf(world, query.permit_id);
      // Takes the rows of all role holders, while the lists above select by session.
      const rows = permit.rows.map((row) => readRow(world, permit, row));
      return withGaps(world, rows);
    },
  );
  api.get<{ Querystring: { permit_change_id: string } }>(
    '/permit/role-assignment/get-permit-role-assignment-by-permit-change',
    ({ query }) => {
      const change = changeOf(world, query.permit_change_id);
      const rows = change.rows.map((row) => readChangeRow(world, change, row));
      return withGaps(world, rows);
    },
  );

  // This pattern also fits `/permit/duplicate-permit-record`, so that route depends on the router
  // preferring a fixed path to a parameter.
  api.get<{ Params: { id: string } }>('/permit/:id', ({ params }) =>
    readPermit(world, permitOf(world, params.id)),
  );
  api.get<{ Params: { id: string } }>('/permit/permit-summary/:id', ({ params }) => {
    const { review_comment, evaluate_comment } = permitOf(world, params.id);
    return { review_comment, evaluate_comment };
  });
  api.get('/permit/duplicate-permit-record', (request) => {
    const permit = earlierPermit(world, sessionOf(request));
    if (!permit) {
      const message = 'You have no earlier permit to copy from';
      // The message is repeated in `data` because the client reads it there as well.
      throw new Refusal(message, { data: { message } });
    }
    return readPermit(world, permit);
  });

  api.get<{ Params: { id: string } }>('/permit/permit-change/:id', ({ params }) =>
    readChange(world, changeOf(world, params.id)),
  );
  api.get<{ Params: { id: string } }>('/permit/permit-change/permit-change-summary/:id', ({ params }) => {
    const { review_comment, evaluate_comment, status } = changeOf(world, params.id);
    return { review_comment, evaluate_comment, permit_change_status: status };
  });
};

/** The user's rows under the role chosen at sign-in, for permits and change requests. */
function listFor(world: World, session: Session, active: boolean, query: ListQuery) {
  const { permit_type, permit_status, exclude_permit_status = '', max_record_count } = query;
  const permits = world.permits
    .filter((permit) => permit.permit_type === Number(permit_type))
    .filter(({ status }) => !permit_status || permit_status.split(',').includes(status))
    .filter(({ status }) => !exclude_permit_status.split(',').includes(status));
  // Change requests are selected by their permit's type and status, not their own. With
  // `exclude_permit_status=DRAFT`, a change still in DRAFT stays in if its permit is APPROVED.
  const changes = world.changes.filter(({ permit_id }) => permits.some(({ _id }) => _id === permit_id));
  // Nothing is sorted here, so the limit relies on the order that `rowsOf` returns. Only change
  // requests have a `permit_id`, which tells the two kinds of record apart.
  return rowsOf([...permits, ...changes], session, active)
    .map(({ record, row }) =>
      'permit_id' in record ? readChangeRow(world, record, row) : readRow(world, record, row),
    )
    .slice(0, max_record_count ? Number(max_record_count) : undefined);
}

/** The user's latest permit in which the forms of the current role are filled in. */
function earlierPermit(world: World, session: Session): Permit | undefined {
  // The role AGT gives `form_segment_agt`, for example.
  const part = `form_segment_${session.role.toLowerCase()}`;
  // Searches from the end of the array, so the latest permit is the one added last. A permit
  // without the confined-space form never matches.
  return world.permits.findLast(
    (permit) =>
      permit.status !== 'DRAFT' &&
      permit.rows.some((row) => row.role === session.role && row.role_user_id === session.person._id) &&
      permit.permit_forms.permit_form_work_type_confined_space?.[part],
  );
}
