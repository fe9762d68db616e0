/*
 * Checks which requests the service sends for high-risk permits. The table pairs a call on the
 * service with the method, path and, where there is one, the body expected from it. The test after
 * it runs a deletion and compares the requests that were received. The small builders at the top
 * supply parts that the entries share.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { startClient, testCalls } from '../../testing/calls';
import type { PermitForms, PermitRecord } from '../permits/permit-record';
import { HighRiskPermitsService } from './high-risk-permits.service';
import type { KeptDistance } from '../high-risk-work/high-risk-work';

const LIST = 'GET permit/role-assignment';
/**
 * The body around saved forms: the permit's id and, under `permit_forms`, just the sections that
 * the call is to store.
 */
const forms = (permit_forms: object) => ({ _id: 'p', permit_forms });
/**
 * Has to arrive as entered. A call that gives only `safe` or only `not_safe` still sends the other
 * one, as an empty object.
 */
const kept: KeptDistance = {
  installationType: 'Horizontal',
  distance: 2.134,
  unit: 'meter',
  disabled: false,
  type: 'Horizontal',
};
/**
 * The cast is enough because saving project details reads nothing but the id and the stored forms.
 */
const draft = (permit_forms?: PermitForms) => ({ _id: 'p', permit_forms }) as PermitRecord;
/**
 * Goes into the project section unchanged, beside three fields that the service adds. With 8
 * hours, the duration becomes 8 * 60 * 60 = 28,800 seconds.
 */
const details = {
  administrative_division_type: 'STATE',
  administrative_division_id: 'state-1',
  vendor_number: null,
  order_number_category: 'Other',
  project_title: 'Mast 7',
  project_location: 'Jalan Ampang',
  project_coordinates: { lat: '3.10', long: '101.6869', address: 'Jalan Ampang' },
} as const;

// A draft without forms gets three empty sections along with the project details. One that already
// has the issuer and work sections gets only the empty team section; a stored `{}` counts as
// present, since an empty object is truthy.
testCalls(HighRiskPermitsService, [
  [(permits) => permits.getRequestorActivePermit(), `${LIST}/get-active-permit-list?permit_type=2`],
  [
    (permits) => permits.getRequestorInActivePermit('AUTOCLOSED'),
    `${LIST}/get-inactive-permit-list?permit_status=AUTOCLOSED&permit_type=2&max_record_count=10`,
  ],
  [(permits) => permits.getSelectedPermitSummaryComment('p'), 'GET permit/permit-summary/p'],
  [(permits) => permits.createHRPermit(), 'POST permit', { permit_type: 2 }],
  [
    (permits) => permits.createHRPermit({ nearHighVoltage: true }),
    'POST permit',
    { permit_type: 2, permit_hr_category: 2 },
  ],
  [
    (permits) => permits.updateSafeDistanceForm('p', { safe: { distance_list: [kept] } }),
    'POST permit/update-safe-distance-form',
    forms({ permit_form_safety_distance: { safe: { distance_list: [kept] }, not_safe: {} } }),
  ],
  [
    (permits) => permits.updateSafeDistanceForm('p', { not_safe: { others: ['/a.jpg'], supervision: {} } }),
    'POST permit/update-safe-distance-form',
    forms({ permit_form_safety_distance: { safe: {}, not_safe: { others: ['/a.jpg'], supervision: {} } } }),
  ],
  [
    (permits) => permits.updateRequestorPermitProjectDetails(draft(), details, { hours: 8 }),
    'POST permit/update-project-details-form',
    forms({
      permit_form_team_member: {},
      permit_form_permit_issuer: {},
      permit_form_work_type_high_risk: {},
      permit_form_project_details: {
        ...details,
        additional_documents_image_url: { document_image_url: '' },
        additional_input_text: { input_text: 'test input text saja' },
        estimated_working_duration_seconds: 28_800,
      },
    }),
  ],
  [
    // Sections that later steps have saved aren't emptied.
    (permits) =>
      permits.updateRequestorPermitProjectDetails(
        draft({ permit_form_permit_issuer: {}, permit_form_work_type_high_risk: {} }),
        details,
        { hours: 8 },
      ),
    'POST permit/update-project-details-form',
    forms({ permit_form_team_member: {}, permit_form_project_details: expect.anything() }),
  ],
  [
    (permits) =>
      permits.updateRequestorHRWorkType('p', { form_segment_hot_work: { welding_selected: true } }),
    'POST permit/update-work-type-form',
    forms({ permit_form_work_type_high_risk: { form_segment_hot_work: { welding_selected: true } } }),
  ],
  [
    (permits) =>
      permits.updateRequestorPermitPPEAndSafetyMeasures('p', {
        form_segment_miscellaneous: { SSKA_approve_date: null },
      }),
    'POST permit/update-work-type-ppe-form',
    forms({ permit_form_work_type_high_risk: { form_segment_miscellaneous: { SSKA_approve_date: null } } }),
  ],
  [
    (permits) => permits.updateRequestorPermitSubmission('p'),
    'POST permit/create-permit-request',
    { _id: 'p', es_last_login_fr_image_url: '/face.svg' },
  ],
]);

// `sent` lists what follows the GET that reads the status: a draft leads to one DELETE, an
// approved permit to nothing more.
test.each<[Parameters<typeof highRiskPermit>[1], sent: string[]]>([
  ['drafted', ['DELETE']],
  ['approved', []],
])('deletes an application only while it is a draft: %s, %j', async (last, sent) => {
  const { server, received } = await startClient({}, ['hafiz', '2:REQUESTER']);
  const { _id } = highRiskPermit(server.world, last);
  await TestBed.inject(HighRiskPermitsService).deleteRequestorCurrentPermit(_id);
  // The whole list is compared in order, so a DELETE sent before the status is read would fail the
  // test, and so would one for an approved permit.
  expect(received()).toEqual(['GET', ...sent].map((method) => `${method} permit/${_id}`));
});
