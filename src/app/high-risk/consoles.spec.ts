/*
 * Runs each combination of permit status and change status through the `shows` functions of
 * `CONSOLES` and compares the names of the matching lists for each role. A row that turns up in
 * two lists of a role fails just as one that is missing.
 */
import { expect, test } from 'vitest';
import type { PermitStatus, RoleAssignment } from '../permits/permit-record';
import { CONSOLES, type HighRiskRole } from './consoles';

/** The list in which each role finds a permit, or a request to change it. */
const CASES: [PermitStatus, change: PermitStatus | undefined, Record<HighRiskRole, string | undefined>][] = [
  ['DRAFT', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: undefined }],
  ['CREATED', undefined, { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: undefined }],
  ['SUBMITTED', undefined, { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: 'Pending' }],
  ['REJECTED', undefined, { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: undefined }],
  ['APPROVED', undefined, { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: 'Approved' }],
  ['APPROVED', 'DRAFT', { REQUESTER: undefined, SUPERVISOR: 'Active', PI: 'Pending' }],
  ['APPROVED', 'SUBMITTED', { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: 'Pending' }],
  ['CLOSED', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: 'In Progress' }],
  ['AUTOCLOSED', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: 'In Progress' }],
  ['TERMINATED', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: 'In Progress' }],
  ['CANCELLED', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: undefined }],
  ['ACCEPTED', undefined, { REQUESTER: undefined, SUPERVISOR: undefined, PI: undefined }],
  ['UNKNOWN', undefined, { REQUESTER: 'Active', SUPERVISOR: 'Active', PI: 'Approved' }],
];

test.each(CASES)(
  'lists a permit that is %s, with a change request that is %s',
  (permit, change, expected) => {
    // The role matters for change requests: the Requestor's list takes only those with the role
    // REQUESTER. The change fields are left out entirely when there is no change.
    const row = {
      role: 'REQUESTER',
      permit_status: permit,
      ...(change && { permit_change_id: 'c', permit_change_status: change }),
    } as RoleAssignment;
    // Lists of ended permits have no `shows` and drop out here, which is why a closed permit
    // expects no list for Requestor and Supervisor.
    const listsFor = (role: HighRiskRole) =>
      CONSOLES[role].flatMap(({ lists }) => lists).filter(({ shows }) => shows?.(row));
    for (const [role, list] of Object.entries(expected)) {
      // An approved permit with a submitted change has to give exactly "Pending" for the PI, not
      // "Approved" as well.
      expect(listsFor(role as HighRiskRole).map(({ name }) => name)).toEqual(list ? [list] : []);
    }
  },
);
