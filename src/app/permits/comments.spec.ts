import { expect, test } from 'vitest';
import type { PermitForms, PermitRecord, PermitStatus } from './permit-record';
import { commentsFor, rejectionOf } from './comments';

test.each<[string, PermitStatus, PermitForms, string[]]>([
  [
    'REQUESTER',
    'REJECTED',
    { review_comment: ['wrong site', '-'], evaluate_comment: ['old', 'no barrier'] },
    ['no barrier'],
  ],
  // The Supervisor has rejected it: the Permit Issuer's comment is empty.
  ['REQUESTER', 'REJECTED', { review_comment: ['wrong site'], evaluate_comment: ['-'] }, ['wrong site']],
  ['REQUESTER', 'REJECTED', { review_comment: ['wrong site'] }, ['wrong site']],
  // The record doesn't tell which of them rejected it last.
  [
    'REQUESTER',
    'REJECTED',
    { review_comment: ['wrong site', 'better now'], evaluate_comment: ['no barrier'] },
    ['Permit Issuer: no barrier', 'Supervisor: better now'],
  ],
  ['REQUESTER', 'APPROVED', { review_comment: ['in order'], evaluate_comment: ['-'] }, []],
  // A comment from before the latest decision is outdated.
  ['REQUESTER', 'APPROVED', { evaluate_comment: ['no barrier', '-'] }, []],
  [
    'REQUESTER',
    'TERMINATED',
    { review_comment: ['in order'], terminate_comment: 'lightning' },
    ['lightning'],
  ],
  // The conditions for the work still apply in a status that this version doesn't know.
  [
    'SUPERVISOR',
    'SUSPENDED' as PermitStatus,
    { evaluate_comment: ['keep a fire watch'] },
    ['keep a fire watch'],
  ],
  ['PI', 'TERMINATED', { evaluate_comment: ['go on'], terminate_comment: '-' }, []],
  [
    'PI',
    'SUBMITTED',
    { review_comment: ['in order'], evaluate_comment: ['no barrier', 'no cones'] },
    ['no barrier', 'no cones', 'Supervisor: in order'],
  ],
  [
    'SUPERVISOR',
    'APPROVED',
    { evaluate_comment: ['keep a fire watch'] },
    ['Permit Issuer: keep a fire watch'],
  ],
  ['SUPERVISOR', 'CREATED', { submit_comment: 'please check', review_comment: ['a', 'b'] }, ['a', 'b']],
  ['SUPERVISOR', 'CREATED', { submit_comment: '-', review_comment: ['a', 'b'] }, []],
])('shows %s the comments on a permit that is %s', (role, permit_status, permit_forms, expected) => {
  expect(commentsFor(role, { permit_status, permit_forms } as PermitRecord)).toEqual(expected);
});

test.each([undefined, null, {}])('gives no reason for a rejection if the forms are %s', (permit_forms) => {
  expect(rejectionOf({ permit_status: 'REJECTED', permit_forms } as unknown as PermitRecord)).toEqual([]);
});
