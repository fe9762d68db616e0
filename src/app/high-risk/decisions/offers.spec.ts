/*
 * Checks, row by row, which offers a role gets for a permit and for a request to change one. Each
 * row holds the arguments of the function under test and the expected offers as one text, and
 * becomes a test of its own. The two tables stand for the two lookup tables in offers.ts, which
 * share one search.
 */
import { expect, test } from 'vitest';
import type { PermitStatus } from '../../permits/permit-record';
import { changeOffersTo, offersTo } from './offers';

/**
 * Followed by a required element, the optional role action becomes required in the tuple, so rows
 * without one have to spell out `undefined`.
 */
type Arguments = Parameters<typeof offersTo>;

/**
 * Several rows differ only in the role action, because the first matching line wins. A Supervisor
 * with CREATED and no action passes over the two lines that demand a text and gets 'review
 * cancel'.
 */
const CASES: [...Arguments, offered: string][] = [
  ['REQUESTER', 'CREATED', 'pending supervisor review', 'edit cancel'],
  ['REQUESTER', 'SUBMITTED', 'pending PI approval', ''],
  ['REQUESTER', 'APPROVED', 'work in progress', 'modify'],
  ['REQUESTER', 'REJECTED', 'amend and resubmit', 'edit cancel'],
  ['REQUESTER', 'UNKNOWN', undefined, ''],

  ['SUPERVISOR', 'CREATED', 'review and submit', 'review cancel'],
  ['SUPERVISOR', 'CREATED', undefined, 'review cancel'],
  ['SUPERVISOR', 'CREATED', 'pending form completion', 'cancel'],
  ['SUPERVISOR', 'CREATED', 'start work and close', 'end cancel'],
  ['SUPERVISOR', 'SUBMITTED', 'pending PI approval', 'cancel'],
  ['SUPERVISOR', 'REJECTED', 'pending ammendment', 'edit cancel'],
  ['SUPERVISOR', 'REJECTED', 'review and resubmit', 'review edit cancel'],
  ['SUPERVISOR', 'REJECTED', undefined, 'review edit cancel'],
  ['SUPERVISOR', 'APPROVED', 'start work and close', 'end cancel'],
  ['SUPERVISOR', 'APPROVED', undefined, 'end cancel'],
  ['SUPERVISOR', 'UNKNOWN', undefined, 'end cancel'],
  ['SUPERVISOR', 'SUSPENDED' as PermitStatus, undefined, 'end cancel'],
  // ACCEPTED is in the group 'at work', like an unknown status.
  ['SUPERVISOR', 'ACCEPTED', undefined, 'end cancel'],
  ['SUPERVISOR', 'TERMINATED', 'work terminated', ''],

  ['PI', 'CREATED', 'pending submission', ''],
  ['PI', 'SUBMITTED', 'approve or reject', 'evaluate'],
  ['PI', 'APPROVED', 'work in progress', ''],
  ['PI', 'REJECTED', 'pending resubmission', ''],
  ['PI', 'AUTOCLOSED', 'acknowledge completion', 'acknowledge'],
  ['PI', 'UNKNOWN', undefined, ''],
  ['', 'SUBMITTED', undefined, ''],
];

test.each(CASES)('offers a %s, on a permit that is %s ("%s"): %s', (role, status, roleAction, offered) => {
  // Joining makes the order count as well: 'cancel edit' would fail where 'edit cancel' is
  // expected. An empty list of offers gives an empty text.
  expect(offersTo(role, status, roleAction).join(' ')).toBe(offered);
});

// The rejected requests show the fallback: 'review and resubmit' finds its own line, while 'cancel
// request' falls through to the general one and gets just 'cancel'.
test.each<[...Arguments, offered: string]>([
  ['REQUESTER', 'CREATED', 'pending supervisor review', 'cancel'],
  ['REQUESTER', 'SUBMITTED', 'pending PI approval', ''],
  ['REQUESTER', 'REJECTED', 'cancel request', 'cancel'],
  ['SUPERVISOR', 'DRAFT', 'pending form completion', 'cancel'],
  ['SUPERVISOR', 'CREATED', 'review change request', 'review cancel'],
  ['SUPERVISOR', 'CREATED', 'cancel request', 'cancel'],
  ['SUPERVISOR', 'SUBMITTED', 'pending PI approval', 'cancel'],
  ['SUPERVISOR', 'REJECTED', 'cancel request', 'cancel'],
  ['SUPERVISOR', 'REJECTED', 'review and resubmit', 'review cancel'],
  ['PI', 'CREATED', 'pending submission', ''],
  ['PI', 'SUBMITTED', 'approve or reject', 'evaluate'],
  ['PI', 'APPROVED', 'change approved', ''],
])('offers a %s, on a change request that is %s ("%s"): %s', (role, status, roleAction, offered) => {
  expect(changeOffersTo(role, status, roleAction).join(' ')).toBe(offered);
});
