import { TestBed } from '@angular/core/testing';
import { describe, expect, test } from 'vitest';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import { startClient, testCalls } from '../../testing/calls';
import { failureText } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import type { ProjectDetails } from './permit-record';
import { PermitsService } from './permits.service';

const ROWS = 'GET permit/role-assignment';
const WORK = 'POST permit/update-work-type-form';
const ISSUER = 'POST permit/update-permit-issuer-form';

const details: ProjectDetails = {
  administrative_division_type: 'STATE',
  administrative_division_id: 'state-1',
  project_title: 'NI-2026-7781',
  vendor_number: null,
};
const team = { requester_id: 'r', supervisor_id: 's', field_team_members: [] };
const place = {
  division_id: 'd',
  values: [
    { _id: 'north', name: 'North' },
    { _id: 'zone-4', name: 'Zone 4' },
  ],
};

const forms = (permit_forms: object, _id: unknown = 'p') => ({ _id, permit_forms });
const work = (segment: object, _id?: unknown) =>
  forms({ permit_form_work_type_confined_space: segment }, _id);
const issuer = (division_values: object[], _id?: unknown) =>
  forms({ permit_form_permit_issuer: { division_id: 'd', division_values, permit_issuer_id: 'i' } }, _id);

describe('calls', () =>
  testCalls(PermitsService, [
    [(permits) => permits.getPermit('p'), 'GET permit/p'],
    [(permits) => permits.getPermitToDuplicate(), 'GET permit/duplicate-permit-record'],
    [
      (permits) => permits.getActivePermits(),
      `${ROWS}/get-active-permit-list?permit_type=1&exclude_permit_status=DRAFT`,
    ],
    [
      (permits) => permits.getActiveClosedPermitsList(),
      `${ROWS}/get-active-permit-list?permit_type=1&exclude_permit_status=SUBMITTED`,
    ],
    [
      (permits) => permits.getClosedPermitsList(),
      `${ROWS}/get-inactive-permit-list?permit_type=1&permit_status=CLOSED,AUTOCLOSED`,
    ],
    [
      (permits) => permits.getTerminatedPermitsList(),
      `${ROWS}/get-inactive-permit-list?permit_type=1&permit_status=TERMINATED`,
    ],
    [
      (permits) => permits.getPermitRolesAssignment('p'),
      `${ROWS}/get-permit-role-assignment-by-permit?permit_id=p`,
    ],
    [(permits) => permits.initPermit(), 'POST /permit', { permit_type: 1 }],
    [
      (permits) => permits.updateTeamMembers('p', team),
      'POST permit/update-team-members-form',
      forms({ permit_form_team_members: team }),
    ],
    [
      (permits) => permits.teamMembersRoleEligibilityCheck('p', 'CONFINEDSPACE_PERMITTYPE'),
      'GET permit/permit-team-members-role-eligibility-check?_id=p&role_name=CONFINEDSPACE_PERMITTYPE',
    ],
    [
      (permits) => permits.updatePermitIssuer('p', 'i', place),
      ISSUER,
      issuer([{ division_value_id: 'north' }, { division_value_id: 'zone-4' }]),
    ],
    [
      (permits) => permits.updatePermitIssuer('p', 'i', place, PermitType.highRisk),
      ISSUER,
      issuer([
        { division_value_id: 'north', division_value_name: 'North' },
        { division_value_id: 'zone-4', division_value_name: 'Zone 4' },
      ]),
    ],
    [
      (permits) => permits.updateWorkType('p', { welding_selected: true }),
      WORK,
      work({ form_segment_es: { welding_selected: true } }),
    ],
    [
      (permits) => permits.updateAgtWorkType('p', { first_intake_methane: 0 }),
      WORK,
      {
        ...work({ form_segment_agt: { first_intake_methane: 0 } }),
        agt_last_login_fr_image_url: '/face.svg',
      },
    ],
    [
      (permits) => permits.updateAetWorkType('p', { ae_id: 'a', is_healthy: false }),
      WORK,
      {
        ...work({ form_segment_ae: [{ ae_id: 'a', is_healthy: false }] }),
        ae_last_login_fr_image_url: '/face.svg',
      },
    ],
    [
      (permits) => permits.updateSptWorkType('p', { input_rajah: 'sign-1' }),
      WORK,
      { ...work({ form_segment_sp: { input_rajah: 'sign-1' } }), sp_last_login_fr_image_url: '/face.svg' },
    ],
    [
      (permits) => permits.reviewPermitRequest('p', true),
      'POST /permit/review-permit-request',
      { _id: 'p', review_result: true, es_last_login_fr_image_url: '/face.svg' },
    ],
    [
      (permits) => permits.evaluatePermitRequest('p', false, 'No barrier'),
      'POST /permit/evaluate-permit-request',
      { _id: 'p', evaluation_result: false, evaluate_comment: 'No barrier' },
    ],
    [
      (permits) => permits.aknowledgePermitRejection('p'),
      'POST permit/acknowledge-permit-reject',
      { _id: 'p' },
    ],
    [(permits) => permits.acceptPermit('p'), 'POST permit/accept-permit-request', { _id: 'p' }],
    [(permits) => permits.aeDeclareEntry('p'), 'POST permit/update-ae-entry-time', { _id: 'p' }],
    [
      (permits) => permits.aeDeclareExit('p', 'a'),
      'POST permit/update-ae-exit-time',
      { _id: 'p', ae_id: 'a' },
    ],
    [
      (permits) => permits.closePermit('p', '/site.jpg'),
      'POST permit/close-permit',
      { _id: 'p', permit_site_image_url: '/site.jpg' },
    ],
    [
      (permits) => permits.terminatePermit('p', 'Rain', '/site.jpg'),
      'POST permit/terminate-permit',
      { _id: 'p', terminate_comment: 'Rain', permit_site_image_url: '/site.jpg' },
    ],
    [
      (permits) => permits.aknowledgePermitCompletion('p', ''),
      'POST permit/acknowledge-permit-complete',
      { _id: 'p', acknowledge_permit_complete_comment: '' },
    ],
    [(permits) => permits.cancelPermit('p'), 'POST permit/cancel-permit-request', { _id: 'p' }],
  ]));

describe('what comes first must have been accepted', () => {
  const draft = expect.any(String);
  test.each<[string, object, string, object, (permits: PermitsService, draft: string) => Promise<void>]>([
    [
      'POST permit/administrative-division-selection',
      { _id: draft, administrative_division_type: 'STATE', administrative_division_id: 'state-1' },
      'POST permit/update-project-details-form',
      { ...forms({ permit_form_project_details: details }, draft), permit_is_TP: true },
      (permits, draft) => permits.updateProjectDetails(draft, details, true),
    ],
    [
      'POST permit/save-tp-permit-division-assignment',
      {
        permit_id: draft,
        division_id: 'd',
        division_value_list: ['north', 'zone-4'],
        permit_issuer_id: 'i',
        tenant_id: 'tenant-1',
      },
      ISSUER,
      issuer([{ division_value_id: 'north' }, { division_value_id: 'zone-4' }], draft),
      (permits, draft) => permits.updatePermitIssuer(draft, 'i', place),
    ],
    [
      WORK,
      work({ form_segment_es: {} }, draft),
      'POST permit/create-permit-request',
      { _id: draft },
      (permits, draft) => permits.updateWorkTypeAndCreatePermit(draft, {}),
    ],
  ])('%s', async (first, firstBody, second, secondBody, call) => {
    const { server, received } = await startClient();
    const auth = TestBed.inject(AuthService);
    const { user, ...record } = auth.currentUserHR()!;
    await auth.setHRCurrentUser({ ...record, user: { ...user, contractor: { is_TP: true } } });
    const permits = TestBed.inject(PermitsService);
    const { _id } = await permits.initPermit();
    server.rehearsal.requests.length = 0;

    server.rehearsal.refuse(first, 'Not now');
    await expect(call(permits, _id)).rejects.toThrow('Not now');
    await call(permits, _id);

    expect(received()).toEqual([first, firstBody, first, firstBody, second, secondBody]);
  });
});

describe('a second try, after the answer to the first got lost, is refused: it counts as done if it is', () => {
  type State = Parameters<typeof confinedSpacePermit>[1];
  const me = 'person-aminah';
  test.each<[string, State, State, (permits: PermitsService, id: string) => Promise<void>]>([
    ['create-permit-request', 'drafted', 'requested', (permits, id) => permits.createPermit(id)],
    [
      'review-permit-request',
      'reopened',
      'submitted',
      (permits, id) => permits.reviewPermitRequest(id, true),
    ],
    [
      'evaluate-permit-request',
      'submitted',
      'approved',
      (permits, id) => permits.evaluatePermitRequest(id, true, ''),
    ],
    [
      'evaluate-permit-request',
      'approved',
      'rejected',
      (permits, id) => permits.evaluatePermitRequest(id, false, ''),
    ],
    [
      'acknowledge-permit-reject',
      'rejected',
      'reopened',
      (permits, id) => permits.aknowledgePermitRejection(id),
    ],
    ['accept-permit-request', 'approved', 'accepted', (permits, id) => permits.acceptPermit(id)],
    ['update-ae-entry-time', 'accepted', 'entered', (permits, id) => permits.aeDeclareEntry(id)],
    ['update-ae-exit-time', 'entered', 'left', (permits, id) => permits.aeDeclareExit(id, me)],
    ['close-permit', 'terminated', 'closed', (permits, id) => permits.closePermit(id, '')],
    ['terminate-permit', 'expired', 'terminated', (permits, id) => permits.terminatePermit(id, '', '')],
  ])('%s: %s, %s', async (call, otherwise, done, send) => {
    const { server } = await startClient();
    const sendTo = (state: State) => {
      server.rehearsal.refuse(`POST permit/${call}`, 'Not now');
      return send(TestBed.inject(PermitsService), confinedSpacePermit(server.world, state, { ae: [me] })._id);
    };
    await expect(sendTo(otherwise)).rejects.toThrow('Not now');
    await sendTo(done);
  });
});

test('role rows come through the gateway, with its own token beside the usual one', async () => {
  const { server } = await startClient({ useTeskApi: true });
  const { jwt_token, tesk_token } = TestBed.inject(AuthService).currentUserHR()!;
  const permits = TestBed.inject(PermitsService);
  confinedSpacePermit(server.world, 'requested');

  const [row] = await permits.getActivePermits();
  await permits.getPermit(row.permit_id);

  const seen = server.rehearsal.requests.map(({ url, headers }) => ({
    address: url.split('?')[0],
    gateway: headers['authorization'],
    usual: headers['authorization-zuvo'],
  }));
  expect(seen).toEqual([
    {
      address: '/api/gateway/permit/role-assignment/get-active-permit-list',
      gateway: tesk_token,
      usual: `Bearer ${jwt_token}`,
    },
    { address: `/api/v1/permit/${row.permit_id}`, gateway: undefined, usual: `Bearer ${jwt_token}` },
  ]);
});

test('a refused draft is told in the words that the server gave', async () => {
  const { server } = await startClient();
  server.rehearsal.refuse('POST permit', 'You have an open draft');
  const refusal = TestBed.inject(PermitsService).initPermit();
  const text = await refusal.catch((thrown) => failureText(thrown, 'permit'));
  expect(text).toBe('Error: You have an open draft');
});
