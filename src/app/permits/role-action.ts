import type { RoleAssignment } from './permit-record';

/** Somebody hasn't filled in his part of a permit yet: there is nothing of his to see, nor to warn about. */
export function isUnfilled({ role_action }: RoleAssignment): boolean {
  return role_action.toLowerCase() === 'to complete form';
}
