import { type PermitStatus, knownStatus } from '../../permits/permit-record';

/** What somebody may decide about a permit, or about a request to change one. */
export type Offer = 'review' | 'evaluate' | 'end' | 'acknowledge' | 'edit' | 'modify' | 'cancel';

type Offers = [role: string, states: PermitStatus[], offers: Offer[], words?: string][];

/**
 * Who may decide what on a permit in which state; the first line that fits counts. Where a line has words, they are
 * those on his own row. UNKNOWN is also a permit that couldn't be loaded: stopping work waits for no display, and the
 * server refuses what doesn't fit.
 */
const OFFERS: Offers = [
  ['REQUESTER', ['CREATED', 'REJECTED'], ['edit', 'cancel']],
  ['REQUESTER', ['APPROVED'], ['modify']],
  ['SUPERVISOR', ['CREATED'], ['cancel'], 'pending form completion'],
  ['SUPERVISOR', ['CREATED'], ['end', 'cancel'], 'start work and close'],
  ['SUPERVISOR', ['CREATED'], ['review', 'cancel']],
  ['SUPERVISOR', ['SUBMITTED'], ['cancel']],
  ['SUPERVISOR', ['REJECTED'], ['review', 'edit', 'cancel'], 'review and resubmit'],
  ['SUPERVISOR', ['REJECTED'], ['edit', 'cancel']],
  ['SUPERVISOR', ['APPROVED', 'UNKNOWN'], ['end', 'cancel']],
  ['PI', ['SUBMITTED'], ['evaluate']],
  ['PI', ['CLOSED', 'AUTOCLOSED', 'TERMINATED'], ['acknowledge']],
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

export function offersTo(role: string, state: PermitStatus, words?: string): Offer[] {
  return offersIn(OFFERS, role, state, words);
}

export function changeOffersTo(role: string, state: PermitStatus, words?: string): Offer[] {
  return offersIn(CHANGE_OFFERS, role, state, words);
}

function offersIn(lines: Offers, role: string, state: PermitStatus, words = ''): Offer[] {
  const line = lines.find(
    ([who, states, , wanted = words]) =>
      who === role && states.includes(knownStatus(state)) && wanted === words,
  );
  return line?.[2] ?? [];
}
