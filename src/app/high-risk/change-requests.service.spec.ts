/*
 * Checks the calls that ChangeRequestsService makes, when it takes a decision as done, and how
 * `changesIn` removes duplicates. Two tables cover the calls and the decisions. The tests after
 * them start a client for one user, put a change request into the server's world and read it back
 * through the service, so the client has to be started first.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { changeRequest, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import type { World } from '../../../permit-server/world.ts';
import { startClient, testCalls } from '../../testing/calls';
import { testDecisions } from '../../testing/decisions';
import { memberName } from '../people/person';
import { ChangeRequestsService, type PermitChangeForm, changesIn } from './change-requests.service';
import type { OpenChange } from './modalpopup/open-change';

const CHANGE = 'permit/permit-change';
const joins: PermitChangeForm = {
  permit_change_form_type: 1,
  team_member_type: 2,
  identity_number: 'K1234567',
  certifications: [],
};

// Pairs a call with the method, address and body that the server must get; the GET rows have no
// body. The space before "Permit no." is part of the expected title.
testCalls(ChangeRequestsService, [
  [(requests) => requests.getSelectedHighRiskChangePermit('c'), `GET ${CHANGE}/c`],
  [
    (requests) => requests.getSelectedModifyPermitSummaryComment('c'),
    `GET ${CHANGE}/permit-change-summary/c`,
  ],
  [
    (requests) =>
      requests.createDraftRequestorPermitModification({ permit_id: 'p', permit_number: 'HR-2026-00101' }),
    `POST ${CHANGE}/draft-permit-change-request`,
    { permit_id: 'p', permit_change_title: ' Permit no. HR-2026-00101 Modification' },
  ],
  [
    (requests) => requests.updateDraftRequestorPermitModification('c', [joins]),
    `POST ${CHANGE}/update-permit-change-request`,
    { _id: 'c', permit_change_forms: [joins] },
  ],
  [
    (requests) => requests.createPermitModificationChangeRequest('c'),
    `POST ${CHANGE}/create-permit-change-request`,
    { _id: 'c' },
  ],
  [
    (requests) =>
      requests.getRequestorChangePermitTeamMemberRoleEligibilityCheck('c', 'SCAFFOLD_SUBWORKTYPE'),
    `GET ${CHANGE}/permit-change-team-members-role-eligibility-check?_id=c&role_name=SCAFFOLD_SUBWORKTYPE`,
  ],
  [
    (requests) => requests.updateSupervisorModifyPermitSubmissionToPermitIssuer('c', false, '-'),
    `POST ${CHANGE}/review-permit-change-request`,
    { _id: 'c', review_change_result: false, review_comment: '-' },
  ],
  [
    (requests) => requests.updatePermitIssuerModifyPermitApprovalSubmission('c', true, '-'),
    `POST ${CHANGE}/evaluate-permit-change-request`,
    { _id: 'c', evaluate_change_result: true, evaluate_comment: '-' },
  ],
  [
    (requests) => requests.updateHighRiskCancelCurrentModifyPermit('c'),
    `POST ${CHANGE}/cancel-permit-change-request`,
    { _id: 'c' },
  ],
]);

/**
 * Wraps the record as the screen's open change, because `isDone` reads `record` from it. `own` is
 * missing, which matters just for reviewing a request that is REJECTED.
 */
const read = async (id: string) => ({
  record: await TestBed.inject(ChangeRequestsService).getSelectedHighRiskChangePermit(id),
});
/**
 * Returns a function, so that the request is created when a test has its world, and not when the
 * table is built.
 */
const request = (last: Parameters<typeof changeRequest>[2]) => (world: World) =>
  changeRequest(world, highRiskPermit(world, 'approved'), last);
// The first request in a row is the one to decide on. The last one is in a state outside the
// decision's outcomes: confirming leads to SUBMITTED, for example, so an approved request must not
// pass for it.
testDecisions(ChangeRequestsService, read, [
  [
    'recognises a confirmed change request',
    'SUPERVISOR',
    (requests, id, words) => requests.updateSupervisorModifyPermitSubmissionToPermitIssuer(id, true, words),
    request('requested'),
    request('approved'),
  ],
  [
    'recognises a returned change request',
    'SUPERVISOR',
    (requests, id, words) => requests.updateSupervisorModifyPermitSubmissionToPermitIssuer(id, false, words),
    request('requested'),
    request('submitted'),
  ],
  [
    'recognises a rejected change request',
    'highRiskPI',
    (requests, id, words) => requests.updatePermitIssuerModifyPermitApprovalSubmission(id, false, words),
    request('submitted'),
    request('approved'),
  ],
]);

test('removes duplicate members, but keeps two people with the same identity number', async () => {
  const { server } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const change = changeRequest(server.world, highRiskPermit(server.world, 'approved'), 'requested');
  const requests = TestBed.inject(ChangeRequestsService);
  const record = await requests.getSelectedHighRiskChangePermit(change._id);
  const forms = record.permit_change_forms!;
  // `isWhole` is compared as well. It stays the same because it counts the forms before duplicates
  // are removed, so both sides of its comparison double.
  expect(changesIn({ ...record, permit_change_forms: [...forms, ...forms] })).toEqual(changesIn(record));

  const [wong, lim] = ['Wong', 'Lim'].map((full_name) => ({
    ...joins,
    full_name,
    team_member_image_url: `${full_name}.jpg?signed=1`,
    kind: 'PermitChangeFormAddOnsiteTeamMember',
  }));
  // Both addresses are "Wong.jpg" before the "?", so this is the same person as the first one. The
  // Map keeps the place of the first and the value of the last, which leaves Wong before Lim.
  const repeated = { ...wong, team_member_image_url: 'Wong.jpg?signed=2' };
  const { added } = changesIn({ ...record, permit_change_forms: [wong, lim, repeated] });
  expect(added.map(memberName)).toEqual(['Wong', 'Lim']);
});

// The status and the comment match in all three cases, so the task alone decides. Without a task,
// the review doesn't count as done.
test.each([
  ['review and resubmit', false],
  ['cancel request', true],
  [undefined, false],
])('with the task %j, a rejected request shows the latest review: %s', async (role_action, isShown) => {
  const { server } = await startClient({}, ['ismail', '2:SUPERVISOR']);
  const change = request('rejected')(server.world);
  // The earlier review has the same words as the new one, which is never sent here. A check of the
  // comment alone would take the old review for the new.
  change.review_comment = ['Too windy'];
  const requests = TestBed.inject(ChangeRequestsService);
  const open = { ...(await read(change._id)), own: role_action && { role_action } } as OpenChange;
  const review = requests.updateSupervisorModifyPermitSubmissionToPermitIssuer(
    change._id,
    false,
    'Too windy',
  );
  expect(await review.isDone!(open)).toBe(isShown);
});
