import type { OpenPermit } from '../permits/open-permit';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';

/** What the server asks of a role holder, where screens act on it: its very words. */
export type Duty =
  | 'to complete form'
  | 'review and submit'
  | 'review and resubmit'
  | 'acknowledge rejection'
  | 'pending ES acceptance'
  | 'declare entry and start work'
  | 'start work and close';

/** Somebody hasn't filled in his part of a permit yet: there is nothing of his to see, nor to warn about. */
export function isUnfilled({ role_action }: RoleAssignment): boolean {
  return role_action.toLowerCase() === 'to complete form';
}

/**
 * What was sent can be corrected by whoever sent it while nobody has to decide on it. Whether he has to acknowledge a
 * rejection first, only his own row tells.
 */
export function mayBeEdited({ record, own, isAnothers }: OpenPermit): boolean {
  const isHis = own
    ? own.role_action !== 'acknowledge rejection'
    : !isAnothers && record.permit_status !== 'REJECTED';
  return !!meaningOf(record.permit_status).mayBeCorrected && isHis;
}
