import type { OpenPermit } from '../permits/open-permit';
import type { RoleAssignment } from '../permits/permit-record';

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

/** What was sent can be corrected while nobody has to decide on it. */
export function mayBeEdited({ record, own }: OpenPermit): boolean {
  const isOpen = ['CREATED', 'REJECTED', 'ACCEPTED'].includes(record.permit_status);
  return isOpen && own?.role_action !== 'acknowledge rejection';
}

/** The rows of those who have declared their entry, and whose exit isn't recorded. */
export function entrantsInside({ roles = [] }: OpenPermit): RoleAssignment[] {
  return roles.filter(({ role, entry_time, exit_time }) => role === 'AE' && entry_time && !exit_time);
}
