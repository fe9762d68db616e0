import { TestBed } from '@angular/core/testing';
import { describe, expect, test } from 'vitest';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import { startClient, testCalls } from '../../testing/calls';
import { Failure, failureText } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import type { ProjectDetails } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';

const ROWS = 'GET permit/role-assignment';
const WORK = 'POST permit/update-work-type-form';
const details: ProjectDetails = {
  administrative_division_type: 'STATE',
  administrative_division_id: 'state-1',
  project_title: 'NI-2026-7781',
  vendor_number: null,
};
const forms = (permit_forms: object, _id: unknown = 'p') => ({ _id, permit_forms });
const work = (segment: object, _id?: unknown) =>
  forms({ permit_form_work_type_confined_space: segment }, _id);
/** Everybody's part is signed with the face photo of his sign-in. */
const signed = (segment: object) => ({ ...work(segment), es_last_login_fr_image_url: '/face.svg' });

describe('calls', () =>
  testCalls(ConfinedSpacePermitsService, [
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
    [(permits) => permits.initPermit(), 'POST /permit', { permit_type: 1 }],
    [
      (permits) => permits.saveHotWork('p', { welding_selected: true }),
      WORK,
      work({ form_segment_es: { welding_selected: true } }),
    ],
    [
      (permits) => permits.saveGasTest('p', { first_intake_methane: 0 }),
      WORK,
      signed({ form_segment_agt: { first_intake_methane: 0 } }),
    ],
    [
      (permits) => permits.saveDeclaration('p', { ae_id: 'a', is_healthy: false }),
      WORK,
      signed({ form_segment_ae: [{ ae_id: 'a', is_healthy: false }] }),
    ],
    [
      (permits) => permits.saveStandBy('p', { input_rajah: 'sign-1' }),
      WORK,
      signed({ form_segment_sp: { input_rajah: 'sign-1' } }),
    ],
    [
      (permits) => permits.acknowledgePermitRejection('p'),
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
  ]));

describe('what comes first must have been accepted', () => {
  const draft = expect.any(String);
  test.each<
    [string, object, string, object, (permits: ConfinedSpacePermitsService, draft: string) => Promise<void>]
  >([
    [
      'POST permit/administrative-division-selection',
      { _id: draft, administrative_division_type: 'STATE', administrative_division_id: 'state-1' },
      'POST permit/update-project-details-form',
      { ...forms({ permit_form_project_details: details }, draft), permit_is_TP: true },
      (permits, draft) => permits.updateProjectDetails(draft, details, true),
    ],
    [
      WORK,
      work({ form_segment_es: {} }, draft),
      'POST permit/create-permit-request',
      { _id: draft },
      (permits, draft) => permits.saveHotWorkAndCreatePermit(draft, {}),
    ],
  ])('%s', async (first, firstBody, second, secondBody, call) => {
    const { server, received } = await startClient();
    const permits = TestBed.inject(ConfinedSpacePermitsService);
    const { _id } = await permits.initPermit();
    server.rehearsal.requests.length = 0;

    server.rehearsal.refuse(first, 'Not now');
    await expect(call(permits, _id)).rejects.toThrow('Not now');
    // An empty draft is refused in the end.
    await call(permits, _id).catch((thrown) => expect(thrown).toBeInstanceOf(Failure));

    const sent = [first, firstBody, first, firstBody, second, secondBody];
    expect(received().slice(0, sent.length)).toEqual(sent);
  });
});

test('role rows come through the gateway, with its own token beside the usual one', async () => {
  const { server } = await startClient({ useTeskApi: true });
  const { jwt_token, tesk_token } = TestBed.inject(AuthService).currentUserHR()!;
  confinedSpacePermit(server.world, 'requested');

  const [row] = await TestBed.inject(ConfinedSpacePermitsService).getActivePermits();
  await TestBed.inject(PermitsService).getPermit(row.permit_id);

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
  const refusal = TestBed.inject(ConfinedSpacePermitsService).initPermit();
  expect(await refusal.catch(failureText)).toBe('Error: You have an open draft');
});
