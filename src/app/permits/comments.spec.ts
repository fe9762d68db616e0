import { expect, test } from 'vitest';
import type { PermitForms, PermitRecord, PermitStatus } from './permit-record';
import { commentsFor } from './comments';

test.each<[string, PermitStatus, PermitForms, string[]]>([
  [
    'REQUESTER',
    'REJECTED',
    { review_comment: ['wrong site', '-'], evaluate_comment: ['old', 'no barrier'] },
    ['no barrier'],
  ],
  // The Supervisor rejected it: the issuer has said nothing.
  ['REQUESTER', 'REJECTED', { review_comment: ['wrong site'], evaluate_comment: ['-'] }, ['wrong site']],
  ['REQUESTER', 'REJECTED', { review_comment: ['wrong site'] }, ['wrong site']],
  // Either may have rejected it last.
  [
    'REQUESTER',
    'REJECTED',
    { review_comment: ['wrong site', 'better now'], evaluate_comment: ['no barrier'] },
    ['Permit Issuer: no barrier', 'Supervisor: better now'],
  ],
  ['REQUESTER', 'APPROVED', { review_comment: ['in order'], evaluate_comment: ['-'] }, []],
  // What was said before the last decision is history.
  ['REQUESTER', 'APPROVED', { evaluate_comment: ['no barrier', '-'] }, []],
  [
    'REQUESTER',
    'TERMINATED',
    { review_comment: ['in order'], terminate_comment: 'lightning' },
    ['lightning'],
  ],
  // Its conditions hold on, whatever the work under way is called.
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
])('what %s reads on a permit that is %s', (role, permit_status, permit_forms, expected) => {
  expect(commentsFor(role, { permit_status, permit_forms } as PermitRecord)).toEqual(expected);
});
