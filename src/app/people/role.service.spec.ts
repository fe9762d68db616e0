/*
 * Checks which requests `RoleService` sends for given arguments, and how it reads the answer about
 * certificates.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient, testCalls } from '../../testing/calls';
import { RoleService } from './role.service';

const ELIGIBLE = 'GET user-role-eligibility';

// An omitted search is still sent as an empty `ic_passport_name`. In "Devi a/p & co", the "&" has
// to become %26, or it would start a new parameter.
testCalls(RoleService, [
  [
    (roles) => roles.getEligibleUsers('AGT', 'state-1', 'p'),
    `${ELIGIBLE}/eligible-users?role=AGT&administrative_division_id=state-1&permit_id=p&ic_passport_name=`,
  ],
  [
    (roles) => roles.getEligibleSupervisorList('state-1', 'Devi a/p & co'),
    `${ELIGIBLE}/eligible-supervisors?administrative_division_id=state-1&ic_passport_name=Devi%20a%2Fp%20%26%20co`,
  ],
  [
    (roles) => roles.verifyAdminDivSelection('state-1'),
    `${ELIGIBLE}/requester-eligible?administrative_division_id=state-1`,
  ],
]);

test('treats a missing answer about certificates as "no", but reports a response without data', async () => {
  const { server } = await startClient();
  const check = 'permit/permit-team-members-role-eligibility-check';
  // Sets the server's answer before the call, so each expectation below brings its own.
  const isCertified = (data: object | null) => {
    server.rehearsal.answer(`GET ${check}`, data);
    return TestBed.inject(RoleService).isCertified(check, 'permit-1', 'TOWER_SUBWORKTYPE');
  };
  expect(await isCertified({ certificate_available: true })).toBe(true);
  expect(await isCertified({ certificate_available: false })).toBe(false);
  // The missing field is undefined, which isn't `true`, so the result is false.
  expect(await isCertified({})).toBe(false);
  // Null has to reject: a plain false would claim that nobody is certified.
  await expect(isCertified(null)).rejects.toThrow("Couldn't check the team's certificates");
});
