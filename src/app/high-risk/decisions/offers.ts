import { type PermitStatus, knownStatus, meaningOf } from '../../permits/permit-record';

/** What a user can do with a permit, or with a request to change one. */
export type Offer = 'review' | 'evaluate' | 'end' | 'acknowledge' | 'edit' | 'modify' | 'cancel';

/** One status or a group of them. An unknown status is in the group 'at work', so that work can always be stopped. */
type State = PermitStatus | 'at work' | 'ended';

type Offers = [role: string, states: State[], offers: Offer[], roleAction?: string][];

/**
 * What each role can do with a permit in each state. The first line that matches counts; its last text, if there is one, has to
 * be the `role_action` in the user's own row. A permit that couldn't be loaded is 'at work', too: people may be on site, and
 * the server refuses what isn't possible.
 */
const OFFERS: Offers = [
  ['REQUESTER', ['CREATED', 'REJECTED'], ['edit', 'cancel']],
  ['REQUESTER', ['APPROVED'], ['modify']],
  ['SUPERVISOR', ['CREATED'], ['cancel'], 'pending form completion'],
  ['SUPERVISOR', ['CREATED'], ['end', 'cancel'], 'start work and close'],
  ['SUPERVISOR', ['CREATED'], ['review', 'cancel']],
  ['SUPERVISOR', ['SUBMITTED'], ['cancel']],
  ['SUPERVISOR', ['REJECTED'], ['edit', 'cancel'], 'pending ammendment'],
  ['SUPERVISOR', ['REJECTED'], ['review', 'edit', 'cancel']],
  ['SUPERVISOR', ['APPROVED', 'at work'], ['end', 'cancel']],
  ['PI', ['SUBMITTED'], ['evaluate']],
  ['PI', ['ended'], ['acknowledge']],
];

/** The same for requests to change a running permit. */
const CHANGE_OFFERS: Offers = [
  ['REQUESTER', ['CREATED', 'REJECTED'], ['cancel']],
  ['SUPERVISOR', ['CREATED'], ['cancel'], 'pending form completion'],
  ['SUPERVISOR', ['CREATED'], ['cancel'], 'cancel request'],
  ['SUPERVISOR', ['CREATED'], ['review', 'cancel']],
  ['SUPERVISOR', ['REJECTED'], ['review', 'cancel'], 'review and resubmit'],
  ['SUPERVISOR', ['DRAFT', 'SUBMITTED', 'REJECTED'], ['cancel']],
  ['PI', ['SUBMITTED'], ['evaluate']],
];

export function offersTo(role: string, status: PermitStatus, roleAction?: string): Offer[] {
  return offersIn(OFFERS, role, status, roleAction);
}

export function changeOffersTo(role: string, status: PermitStatus, roleAction?: string): Offer[] {
  return offersIn(CHANGE_OFFERS, role, status, roleAction);
}

function offersIn(lines: Offers, role: string, status: PermitStatus, roleAction = ''): Offer[] {
  const { isAtWork, hasEnded } = meaningOf(status);
  const state = isAtWork ? 'at work' : hasEnded ? 'ended' : knownStatus(status);
  const line = lines.find(
    ([user, states, , required = roleAction]) =>
      user === role && states.includes(state) && required === roleAction,
  );
  return line?.[2] ?? [];
}
