import { partsOf } from '../confined-work/confined-space-work';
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

/** When an entrant went in and came out, as his row says it, or his declaration where that is missing. */
export function timesInside({ record }: OpenPermit, row: Partial<RoleAssignment>) {
  const declared = partsOf(record).form_segment_ae.find(({ ae_id }) => ae_id === row.role_user_id);
  return {
    entry: row.entry_time || declared?.entry_time,
    exit: row.exit_time || declared?.exit_time,
  };
}

/** The rows of those who have gone in, and whose exit isn't recorded; nothing where nobody can tell. */
export function entrantsInside(open: OpenPermit): RoleAssignment[] | undefined {
  if (!open.roles) return meaningOf(open.record.permit_status).isAtWork ? undefined : [];
  return open.roles.filter((row) => {
    const { entry, exit } = timesInside(open, row);
    // Who he is may be missing.
    return (!row.role || row.role === 'AE') && entry && !exit;
  });
}
