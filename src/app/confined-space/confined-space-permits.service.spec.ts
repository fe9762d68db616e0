/*
 * Checks the confined-space requests against a rehearsal server. Two tables cover the plain calls,
 * with their addresses and bodies, and the decisions whose result has to be recognised in a
 * permit. The remaining tests start a client of their own and look at what the server received:
 * the order of requests after a refusal, the tokens sent through the gateway, and the text shown
 * when a new permit is refused.
 */
import { TestBed } from '@angular/core/testing';
import { describe, expect, test } from 'vitest';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import type { World } from '../../../permit-server/world.ts';
import { startClient, testCalls } from '../../testing/calls';
import { readPermit, testDecisions } from '../../testing/decisions';
import { failureText } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import type { ProjectDetails } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';

const ROWS = 'GET permit/role-assignment';
const WORK = 'POST permit/update-work-type-form';
/**
 * The division id here is also what the first of the two requests for project details sends as the
 * state.
 */
const details: ProjectDetails = {
  administrative_division_type: 'STATE',
  administrative_division_id: 'state-1',
  project_title: 'NI-2026-7781',
  vendor_number: null,
};
/**
 * The default id 'p' matches the one that the table of calls passes in. Tests with a real permit
 * give their own.
 */
const forms = (permit_forms: object, _id: unknown = 'p') => ({ _id, permit_forms });
const work = (segment: object, _id?: unknown) =>
  forms({ permit_form_work_type_confined_space: segment }, _id);
/** Each part is signed with the face photo from the sign-in. */
const signed = (segment: object) => ({ ...work(segment), es_last_login_fr_image_url: '/face.svg' });

// Each row holds a call, the request it must make and, for a POST, the body. The Entry
// Supervisor's part is expected without a photo, unlike the parts of the gas tester, the entrant
// and the stand-by person.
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
      (permits) => permits.updateWorkType('p', { welding_selected: true }),
      WORK,
      work({ form_segment_es: { welding_selected: true } }),
    ],
    [
      (permits) => permits.updateAgtWorkType('p', { first_intake_methane: 0 }),
      WORK,
      signed({ form_segment_agt: { first_intake_methane: 0 } }),
    ],
    [
      (permits) => permits.updateAetWorkType('p', { ae_id: 'a', is_healthy: false }),
      WORK,
      signed({ form_segment_ae: [{ ae_id: 'a', is_healthy: false }] }),
    ],
    [
      (permits) => permits.updateSptWorkType('p', { input_rajah: 'sign-1' }),
      WORK,
      signed({ form_segment_sp: { input_rajah: 'sign-1' } }),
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
  ]));

describe('recognises in the permit that', () => {
  // Returns a function because the permit can be built only once a world exists. The type comes
  // from the demo's own parameter, so a misspelt state fails to compile.
  const permit = (last: Parameters<typeof confinedSpacePermit>[1]) => (world: World) =>
    confinedSpacePermit(world, last);
  // Each row names the result, the role that decides, the decision, the state it is taken from,
  // and another state that mustn't pass for its result.
  testDecisions(ConfinedSpacePermitsService, readPermit, [
    [
      'its rejection was acknowledged',
      'ES',
      (permits, id) => permits.aknowledgePermitRejection(id),
      permit('rejected'),
      permit('submitted'),
    ],
    [
      'it was accepted',
      'ES',
      (permits, id) => permits.acceptPermit(id),
      permit('approved'),
      permit('closed'),
    ],
    // After an exit, the earlier entry doesn't count as the result.
    [
      'the entrant went in',
      'AE',
      (permits, id) => permits.aeDeclareEntry(id),
      permit('accepted'),
      permit('left'),
    ],
    [
      'the entrant came out',
      'ES',
      (permits, id) => permits.aeDeclareExit(id, 'person-kumar'),
      permit('entered'),
      permit('accepted'),
    ],
  ]);
});

test('saves the project details only after the server has accepted the state', async () => {
  const { server, received } = await startClient();
  const permits = TestBed.inject(ConfinedSpacePermitsService);
  const { _id } = await permits.initPermit();
  // Creating the permit has already sent a request. Emptying the list leaves only those of the two
  // attempts below.
  server.rehearsal.requests.length = 0;

  const first = 'POST permit/administrative-division-selection';
  const state = { _id, administrative_division_type: 'STATE', administrative_division_id: 'state-1' };
  // Refuses one request: the first attempt fails on it, and the second gets through.
  server.rehearsal.refuse(first, 'Not now');
  await expect(permits.updateProjectDetails(_id, details, true)).rejects.toThrow('Not now');
  await permits.updateProjectDetails(_id, details, true);
  // The TP flag belongs beside `permit_forms`, not inside the project details.
  const project = { ...forms({ permit_form_project_details: details }, _id), permit_is_TP: true };
  // The first attempt leaves one request with its body, the second leaves two. A project-details
  // request directly after the first state would mean that the form was saved despite the refusal.
  expect(received()).toEqual([
    first,
    state,
    first,
    state,
    'POST permit/update-project-details-form',
    project,
  ]);
});

test('loads role assignments through the API gateway, with its token beside the usual one', async () => {
  const { server } = await startClient({ useTeskApi: true });
  const { jwt_token, tesk_token } = TestBed.inject(AuthService).currentUserHR()!;
  // Gives the list a row to return, since the next step takes its permit id from there.
  confinedSpacePermit(server.world, 'requested');

  const [row] = await TestBed.inject(ConfinedSpacePermitsService).getActivePermits();
  // Loads a single permit for contrast: with the same settings, this request must not go through
  // the gateway.
  await TestBed.inject(PermitsService).getPermit(row.permit_id);

  // The query is cut off, as the test is about the route and the tokens.
  const sent = server.rehearsal.requests.map(({ url, headers }) => ({
    address: url.split('?')[0],
    gateway: headers['authorization'],
    usual: headers['authorization-zuvo'],
  }));
  // The gateway's token is sent bare in the standard header, while the usual one moves to a header
  // of its own with "Bearer" before it. The single permit has no gateway token at all.
  expect(sent).toEqual([
    {
      address: '/api/gateway/permit/role-assignment/get-active-permit-list',
      gateway: tesk_token,
      usual: `Bearer ${jwt_token}`,
    },
    { address: `/api/v1/permit/${row.permit_id}`, gateway: undefined, usual: `Bearer ${jwt_token}` },
  ]);
});

test("shows the server's reason after it has refused a new permit", async () => {
  const { server } = await startClient();
  server.rehearsal.refuse('POST permit', 'You have an open draft');
  const refusal = TestBed.inject(ConfinedSpacePermitsService).initPermit();
  // The prefix comes from `initPermit`, which wraps the server's reason in a `UserError`. If the
  // call succeeded, `catch` would pass the new permit through and the comparison would fail.
  expect(await refusal.catch(failureText)).toBe('Error: You have an open draft');
});
