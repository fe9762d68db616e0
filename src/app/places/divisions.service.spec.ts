/*
 * Pairs calls of `DivisionsService` with the request each should send, and with the body where
 * something is posted. The Permit Issuer rows share one place and one permit, and vary only the
 * permit type and `isTp`, which decide the endpoint and the parameters.
 */
import { testCalls } from '../../testing/calls';
import { PermitType } from '../core/session/sign-in-record';
import { DivisionsService } from './divisions.service';

const ELIGIBLE = 'GET user-role-eligibility';
/**
 * Ordered from the top level down. The search for Permit Issuers sends only the last value, v2,
 * while saving the assignment sends both ids.
 */
const place = {
  division_id: 'd',
  values: [
    { _id: 'v1', name: 'North' },
    { _id: 'v2', name: 'Perak' },
  ],
};
const permit = { permitId: 'p', stateId: 's', isTp: false };

// `permit_id` goes along for a high-risk permit but not for a confined space. `isTp` is checked
// first, so that row has neither a permit type nor a division value in its request, although its
// type is high-risk.
testCalls(DivisionsService, [
  [(divisions) => divisions.getRequestorDivisions(), 'GET divisions'],
  [(divisions) => divisions.getRequestorDivisions(PermitType.confinedSpace), 'GET divisions?permit_type=1'],
  [(divisions) => divisions.getRequestorSelectedDivision('d'), 'GET divisions/d'],
  [
    (divisions) => divisions.getRequestorDivisionRegionValue('d', 'l1'),
    'GET division-values?division_id=d&division_definition_id=l1',
  ],
  [
    (divisions) => divisions.getRequestorDivisionValueByParentId('d', 'v1', 'l2'),
    'GET division-values?division_id=d&parent_division_value_id=v1&division_definition_id=l2',
  ],
  [
    (divisions) => divisions.permitIssuers({ ...permit, permitType: PermitType.confinedSpace }, place),
    `${ELIGIBLE}/eligible-permit-issuers?administrative_division_id=s&division_value_id=v2&permit_type=1`,
  ],
  [
    (divisions) => divisions.permitIssuers({ ...permit, permitType: PermitType.highRisk }, place),
    `${ELIGIBLE}/eligible-permit-issuers?administrative_division_id=s&division_value_id=v2&permit_type=2&permit_id=p`,
  ],
  [
    (divisions) => divisions.permitIssuers({ ...permit, permitType: PermitType.highRisk, isTp: true }, place),
    `${ELIGIBLE}/eligible-PI-for-TP?administrative_division_id=s&permit_id=p`,
  ],
  [
    (divisions) => divisions.updatePermitIssuerForTpUser('p', 'pi', place),
    'POST permit/save-tp-permit-division-assignment',
    {
      permit_id: 'p',
      division_id: 'd',
      division_value_list: ['v1', 'v2'],
      permit_issuer_id: 'pi',
      tenant_id: 'tenant-1',
    },
  ],
]);
