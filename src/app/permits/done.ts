import type { RoleAssignment } from './permit-record';

/** A request about one permit. */
export type Sent = { _id: string } & Record<string, unknown>;

/**
 * What can happen to a permit only once, by its call, and how one of the permit's rows shows that it has: for when
 * the answer got lost on the way. `me` is the id of whoever sent it.
 */
export const DONE = {
  'permit/create-permit-request': (row) => row.permit_status === 'CREATED',
  // What is sent back may have been rejected before; there the status tells nothing.
  '/permit/review-permit-request': (row, sent) =>
    row.permit_status === 'SUBMITTED' && !!sent['review_result'],
  '/permit/evaluate-permit-request': (row, sent) =>
    row.permit_status === (sent['evaluation_result'] ? 'APPROVED' : 'REJECTED'),
  'permit/acknowledge-permit-reject': (row) => row.role_action === 'review and resubmit',
  'permit/accept-permit-request': (row) => row.permit_status === 'ACCEPTED',
  'permit/update-ae-entry-time': (row, sent, me) => row.role_user_id === me && !!row.entry_time,
  'permit/update-ae-exit-time': (row, sent) => row.role_user_id === sent['ae_id'] && !!row.exit_time,
  'permit/close-permit': (row) => row.permit_status === 'CLOSED',
  'permit/terminate-permit': (row) => row.permit_status === 'TERMINATED',
} satisfies Record<string, (row: RoleAssignment, sent: Sent, me?: string) => boolean>;
