import { partsOf } from '../confined-work/record';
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

/**
 * The rows of those who have gone in, and whose exit isn't recorded; nothing where nobody can tell. The times stand in an
 * entrant's row, and in his last declaration.
 */
export function entrantsInside({ record, roles }: OpenPermit): RoleAssignment[] | undefined {
  if (!roles) return meaningOf(record.permit_status).isAtWork ? undefined : [];
  const declarations = partsOf(record).form_segment_ae;
  return roles.filter((row) => {
    // Who he is may be missing.
    if (row.role && row.role !== 'AE') return false;
    const declared = declarations.findLast(({ ae_id }) => ae_id === row.role_user_id);
    return (row.entry_time || declared?.entry_time) && !(row.exit_time || declared?.exit_time);
  });
}
