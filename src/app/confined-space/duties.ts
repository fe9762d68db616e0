import type { OpenPermit } from '../permits/open-permit';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';

/** The tasks of role holders that screens handle, as the server sends them in `role_action`. */
export type Duty =
  | 'to complete form'
  | 'review and submit'
  | 'review and resubmit'
  | 'acknowledge rejection'
  | 'pending ES acceptance'
  | 'declare entry and start work'
  | 'start work and close';

/** The tasks that let people go in. */
export const LETTING_IN: string[] = [
  'pending ES acceptance',
  'declare entry and start work',
] satisfies Duty[];

/** Whether the role holder's part of the permit isn't filled in yet. Then it has no content and no warnings to show. */
export function isUnfilled({ role_action }: RoleAssignment): boolean {
  return role_action.toLowerCase() === 'to complete form';
}

/**
 * Whether the signed-in user can correct a part that was sent. After a rejection, the Entry Supervisor may have to acknowledge
 * it first. Only the user's own row tells, so without that row a rejected permit can't be edited.
 */
export function mayBeEdited({ record, own, isAnothers }: OpenPermit): boolean {
  const isAllowed = own
    ? own.role_action !== 'acknowledge rejection'
    : !isAnothers && record.permit_status !== 'REJECTED';
  return !!meaningOf(record.permit_status).mayBeCorrected && isAllowed;
}
