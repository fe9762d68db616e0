import { TestBed } from '@angular/core/testing';
import { describe, expect, test } from 'vitest';
import { confinedSpacePermit, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import type { World } from '../../../permit-server/world.ts';
import { startClient, testCalls } from '../../testing/calls';
import { readPermit, testDecisions } from '../../testing/decisions';
import { PermitType } from '../core/session/sign-in-record';
import { PermitsService } from './permits.service';

const ISSUER = 'POST permit/update-permit-issuer-form';
const place = {
  division_id: 'd',
  values: [
    { _id: 'north', name: 'North' },
    { _id: 'zone-4', name: 'Zone 4' },
  ],
};
const inState = (permitId: string, permitType: PermitType) => ({
  permitId,
  permitType,
  stateId: 's',
  isTp: false,
});
const forms = (permit_forms: object, _id: unknown = 'p') => ({ _id, permit_forms });
const issuer = (division_values: object[], _id?: unknown) =>
  forms({ permit_form_permit_issuer: { division_id: 'd', division_values, permit_issuer_id: 'i' } }, _id);

describe('calls', () =>
  testCalls(PermitsService, [
    [(permits) => permits.getPermit('p'), 'GET permit/p'],
    [(permits) => permits.getPermitToDuplicate(), 'GET permit/duplicate-permit-record'],
    [
      (permits) => permits.updateTeamMembers('p', { field_team_members: [] }),
      'POST permit/update-team-members-form',
      forms({ permit_form_team_members: { field_team_members: [] } }),
    ],
    [
      (permits) => permits.teamMembersRoleEligibilityCheck('p', 'CONFINEDSPACE_PERMITTYPE'),
      'GET permit/permit-team-members-role-eligibility-check?_id=p&role_name=CONFINEDSPACE_PERMITTYPE',
    ],
    [
      (permits) => permits.updatePermitIssuer(inState('p', PermitType.confinedSpace), 'i', place),
      ISSUER,
      issuer([{ division_value_id: 'north' }, { division_value_id: 'zone-4' }]),
    ],
    [
      (permits) => permits.updatePermitIssuer(inState('p', PermitType.highRisk), 'i', place),
      ISSUER,
      issuer([
        { division_value_id: 'north', division_value_name: 'North' },
        { division_value_id: 'zone-4', division_value_name: 'Zone 4' },
      ]),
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

const confined = (last: Parameters<typeof confinedSpacePermit>[1]) => (world: World) =>
  confinedSpacePermit(world, last);
const highRisk = (last: Parameters<typeof highRiskPermit>[1]) => (world: World) =>
  highRiskPermit(world, last);

describe('recognises in the record that a permit was', () =>
  testDecisions(PermitsService, readPermit, [
    [
      'submitted',
      'ES',
      (p, id) => p.reviewPermitRequest(id, true),
      confined('filled in'),
      confined('rejected'),
    ],
    [
      'returned',
      'SUPERVISOR',
      (permits, id, words) => permits.reviewPermitRequest(id, false, words),
      highRisk('amended'),
      highRisk('closed'),
    ],
    [
      'approved',
      'PI',
      (permits, id, words) => permits.evaluatePermitRequest(id, true, words),
      confined('submitted'),
      confined('rejected'),
    ],
    [
      'rejected',
      'highRiskPI',
      (permits, id, words) => permits.evaluatePermitRequest(id, false, words),
      highRisk('submitted'),
      highRisk('approved'),
    ],
    [
      'closed',
      'ES',
      // The photo's address has another signature in each response. It is still the same photo.
      (permits, id, words) => permits.closePermit(id, `/api/files/${words}.jpg`),
      confined('left'),
      confined('terminated'),
    ],
    [
      'terminated',
      'ES',
      (permits, id, words) => permits.terminatePermit(id, words, '/site.jpg'),
      confined('accepted'),
      confined('expired'),
    ],
    [
      'acknowledged',
      'PI',
      (p, id) => p.aknowledgePermitCompletion(id, ''),
      confined('closed'),
      confined('closed'),
    ],
    ['cancelled', 'ES', (p, id) => p.cancelPermit(id), confined('submitted'), confined('closed')],
  ]));

test('saves the Permit Issuer of a TP contract only after the server has accepted the division', async () => {
  const { server, received } = await startClient();
  const permits = TestBed.inject(PermitsService);
  const { _id } = confinedSpacePermit(server.world, 'drafted');
  const permit = { ...inState(_id, PermitType.confinedSpace), isTp: true };

  const assign = 'POST permit/save-tp-permit-division-assignment';
  server.rehearsal.refuse(assign, 'Not now');
  await expect(permits.updatePermitIssuer(permit, 'i', place)).rejects.toThrow('Not now');
  await permits.updatePermitIssuer(permit, 'i', place);
  const assignment = {
    permit_id: _id,
    division_id: 'd',
    division_value_list: ['north', 'zone-4'],
    permit_issuer_id: 'i',
    tenant_id: 'tenant-1',
  };
  const saved = issuer([{ division_value_id: 'north' }, { division_value_id: 'zone-4' }], _id);
  expect(received()).toEqual([assign, assignment, assign, assignment, ISSUER, saved]);
});
