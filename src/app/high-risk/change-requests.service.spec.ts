import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { changeRequest, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import type { World } from '../../../permit-server/world.ts';
import { startClient, testCalls } from '../../testing/calls';
import { testDecisions } from '../../testing/decisions';
import { ChangeRequestsService, type PermitChangeForm, changesIn } from './change-requests.service';

const CHANGE = 'permit/permit-change';
const changes: PermitChangeForm[] = [
  {
    permit_change_form_type: 1,
    team_member_type: 1,
    team_member_id: 'person-siti',
    team_member_image_url: '/s.jpg',
  },
  { permit_change_form_type: 2, team_member_type: 2, identity_number: 'A1234567' },
];

const joins: PermitChangeForm = {
  permit_change_form_type: 1,
  team_member_type: 2,
  identity_number: 'K1234567',
  certifications: [
    {
      certification_owner_id: 'K1234567',
      certification_type_id: 'certificate-tower',
      certification_type_name: 'Tower Climbing',
      certification_number: 'C-77',
      certification_expiry_date: 1_900_000_000_000,
      cert_expireddateformatted: '17/03/2030',
      certification_image_url: '/c.jpg',
    },
  ],
};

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

const read = async (id: string) => ({
  record: await TestBed.inject(ChangeRequestsService).getSelectedHighRiskChangePermit(id),
});
const request = (last: Parameters<typeof changeRequest>[2]) => (world: World) =>
  changeRequest(world, highRiskPermit(world, 'approved'), last);
testDecisions(ChangeRequestsService, read, [
  [
    'a request tells whether it was handed on',
    'SUPERVISOR',
    (requests, id, words) => requests.updateSupervisorModifyPermitSubmissionToPermitIssuer(id, true, words),
    request('requested'),
    request('approved'),
  ],
  [
    'a request tells whether it was rejected',
    'highRiskPI',
    (requests, id, words) => requests.updatePermitIssuerModifyPermitApprovalSubmission(id, false, words),
    request('submitted'),
    request('approved'),
  ],
]);

test('an update whose answer got lost is not asked for again; a refused one fails', async () => {
  const { server, received } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const change = changeRequest(server.world, highRiskPermit(server.world, 'approved'), 'drafted');
  const before = change.permit_change_forms.length;
  const requests = TestBed.inject(ChangeRequestsService);
  const call = `POST ${CHANGE}/update-permit-change-request`;
  const update = () => requests.updateDraftRequestorPermitModification(change._id, changes);
  server.rehearsal.refuse(call, 'Not now');
  await expect(update()).rejects.toThrow('Not now');
  server.rehearsal.lose(call);
  await expect(update()).rejects.toThrow();
  expect(received().at(-1)).toEqual({ _id: change._id, permit_change_forms: changes });
  await update();
  expect(change.permit_change_forms).toHaveLength(before + changes.length);
});

test('a draft asks only for what was entered last; what was handed in stays', async () => {
  const { server, received } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const permit = highRiskPermit(server.world, 'approved');
  const names = { permit_id: permit._id, permit_number: permit.number };
  const requests = TestBed.inject(ChangeRequestsService);
  const { _id: first } = await requests.createDraftRequestorPermitModification(names);
  const ask = async (forms: PermitChangeForm[], id: string) => {
    const draft = await requests.draftFor(forms, id, names);
    if (draft && !draft.isHandedIn) await requests.updateDraftRequestorPermitModification(draft._id, forms);
    return draft?._id;
  };
  expect(await ask(changes, first)).toBe(first);
  const withWork = (hot_work_tools_image_url: string): PermitChangeForm[] => {
    const work = { form_segment_hot_work: { hot_work_tools_image_url } };
    return [...changes, { permit_change_form_type: 4, permit_form_work_type_high_risk: work }];
  };
  expect(await ask(withWork('old'), first)).toBe(first);
  const second = (await ask(withWork('new'), first))!;
  expect(received()).toContainEqual({ _id: second, permit_change_forms: withWork('new') });
  const statuses = () => server.world.changes.map(({ status }) => status);
  expect(statuses()).toEqual(['CANCELLED', 'DRAFT']);

  await requests.createPermitModificationChangeRequest(second);
  expect(await ask(withWork('new'), second), 'only the answer got lost').toBe(second);
  for (const changed of [withWork('newer'), changes, [...withWork('new'), joins]]) {
    expect(await ask(changed, second)).toBeUndefined();
  }
  expect(statuses()).toEqual(['CANCELLED', 'CREATED']);
  const { work } = changesIn(await requests.getSelectedHighRiskChangePermit(second));
  expect(work).toMatchObject([{ form_segment_hot_work: { hot_work_tools_image_url: 'new' } }]);
});

test('what the server adds to a form, inside too, makes it no other', async () => {
  const { server } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const permit = highRiskPermit(server.world, 'approved');
  const names = { permit_id: permit._id, permit_number: permit.number };
  const requests = TestBed.inject(ChangeRequestsService);
  const { _id } = await requests.createDraftRequestorPermitModification(names);
  const work = { form_segment_PPE: { subsegment_hand_protection: { image_url: 'glove' } } };
  const forms: PermitChangeForm[] = [
    joins,
    { permit_change_form_type: 4, permit_form_work_type_high_risk: work },
  ];
  await requests.updateDraftRequestorPermitModification(_id, forms);
  const [change] = server.world.changes;
  const withIds = (_: string, part: unknown) =>
    part && typeof part === 'object' && !Array.isArray(part) ? { _id: 'x', created_at: 1, ...part } : part;
  change.permit_change_forms = JSON.parse(JSON.stringify(change.permit_change_forms), withIds);

  expect(await requests.draftFor(forms, _id, names)).toEqual({ _id });
  await requests.updateDraftRequestorPermitModification(_id, forms);
  expect(change.permit_change_forms).toHaveLength(forms.length);
  const without = { ...joins, certifications: [] };
  expect(await requests.draftFor([without, forms[1]], _id, names)).not.toEqual({ _id });
});

test('whoever reached the server twice joins once; two people under one number both do', async () => {
  const { server } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const change = changeRequest(server.world, highRiskPermit(server.world, 'approved'), 'requested');
  const requests = TestBed.inject(ChangeRequestsService);
  const record = await requests.getSelectedHighRiskChangePermit(change._id);
  const forms = record.permit_change_forms!;
  expect(changesIn({ ...record, permit_change_forms: [...forms, ...forms] })).toEqual(changesIn(record));

  const [wong, lim] = ['Wong', 'Lim'].map((full_name) => ({
    ...joins,
    full_name,
    kind: 'PermitChangeFormAddOnsiteTeamMember',
  }));
  expect(changesIn({ ...record, permit_change_forms: [wong, lim, wong] }).added).toEqual([wong, lim]);
});
