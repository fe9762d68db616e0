import { type PermitStatus, knownStatus, meaningOf } from '../../permits/permit-record';

/** What somebody may decide about a permit, or about a request to change one. */
export type Offer = 'review' | 'evaluate' | 'end' | 'acknowledge' | 'edit' | 'modify' | 'cancel';

/** What several statuses have in common counts for a new one, too: work can be stopped whatever it is called. */
type State = PermitStatus | 'at work' | 'ended';

type Offers = [role: string, states: State[], offers: Offer[], words?: string][];

/**
 * Who may decide what on a permit in which state; the first line that fits counts. Where a line has words, they are
 * those on his own row. Somebody may also be at work on a permit that couldn't be loaded: stopping work waits for no
 * display, and the server refuses what doesn't fit.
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
  ['SUPERVISOR', ['DRAFT', 'SUBMITTED', 'REJECTED'], ['cancel']],
  ['PI', ['SUBMITTED'], ['evaluate']],
];

export function offersTo(role: string, status: PermitStatus, words?: string): Offer[] {
  return offersIn(OFFERS, role, status, words);
}

export function changeOffersTo(role: string, status: PermitStatus, words?: string): Offer[] {
  return offersIn(CHANGE_OFFERS, role, status, words);
}

function offersIn(lines: Offers, role: string, status: PermitStatus, words = ''): Offer[] {
  const { isAtWork, hasEnded } = meaningOf(status);
  const state = isAtWork ? 'at work' : hasEnded ? 'ended' : knownStatus(status);
  const line = lines.find(
    ([who, states, , wanted = words]) => who === role && states.includes(state) && wanted === words,
  );
  return line?.[2] ?? [];
}
