import type { PermitStatus } from '../../permits/permit-record';

/** What somebody may decide about a permit. */
export type Offer = 'review' | 'evaluate' | 'end' | 'acknowledge' | 'cancel';

/**
 * Who may decide what on a permit in which state; the first line that fits counts. Where a line has words, they are
 * those on his own row. UNKNOWN is a permit that couldn't be loaded: stopping work waits for no display, and the server
 * refuses what doesn't fit.
 */
const OFFERS: [role: string, statuses: (PermitStatus | 'UNKNOWN')[], offers: Offer[], words?: string][] = [
  ['REQUESTER', ['CREATED', 'REJECTED'], ['cancel']],
  ['SUPERVISOR', ['CREATED'], ['cancel'], 'pending form completion'],
  ['SUPERVISOR', ['CREATED'], ['end', 'cancel'], 'start work and close'],
  ['SUPERVISOR', ['CREATED'], ['review', 'cancel']],
  ['SUPERVISOR', ['SUBMITTED'], ['cancel']],
  ['SUPERVISOR', ['REJECTED'], ['review', 'cancel'], 'review and resubmit'],
  ['SUPERVISOR', ['REJECTED'], ['cancel']],
  ['SUPERVISOR', ['APPROVED', 'UNKNOWN'], ['end', 'cancel']],
  ['PI', ['SUBMITTED'], ['evaluate']],
  ['PI', ['CLOSED', 'AUTOCLOSED', 'TERMINATED'], ['acknowledge']],
];

export function offersTo(role: string, status: PermitStatus | 'UNKNOWN', words = ''): Offer[] {
  const line = OFFERS.find(
    ([who, statuses, , wanted = words]) => who === role && statuses.includes(status) && wanted === words,
  );
  return line?.[2] ?? [];
}
