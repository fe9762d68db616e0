/*
 * Drives permit drafting through server calls, as signed-in clients would make them, and checks
 * the answers. Each test gets a newly started server with `hafiz` signed in as requester, and the
 * server is stopped afterwards. Permits are made either by 'POST permit' or by `highRiskPermit` in
 * `server.world`, and the calls then find them by id. The tests take a draft to its request, then
 * try missing sections, eligible people and team certificates.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { highRiskPermit } from '../demo/permits.ts';
import { type PermitServer, startPermitServer } from '../server.ts';
import { type TestClient, signedIn } from '../test-client.ts';

let server: PermitServer;
let hafiz: TestClient;
beforeEach(async () => {
  server = await startPermitServer();
  hafiz = await signedIn(server, 'hafiz', '2:REQUESTER');
});
afterEach(() => server.stop());

test('keeps what each page of a high-risk draft sent, and requests the permit with all of it', async () => {
  const { data: draft } = await hafiz<{ _id: string }>('POST permit', {
    permit_type: 2,
    permit_hr_category: 2,
  });
  expect(draft).toMatchObject({ kind: 'PermitHighRiskHighVoltage', permit_status: 'DRAFT' });
  const { _id } = draft;

  const safety = { not_safe: { approval_letter: '/letter.jpg' } };
  const project = {
    administrative_division_id: 'state-perak',
    additional_documents_image_url: { document_image_url: '/permission.jpg' },
    estimated_working_duration_seconds: 3600,
  };
  const team = {
    requester_id: 'person-hafiz',
    supervisor_id: 'person-ismail',
    field_team_members: [{ team_member_type: 1, team_member_id: 'person-devi' }],
  };
  // The division assignment sends this zone as a bare id, and the permit issuer page then sends it
  // with its name. The record must end up with one zone, not two.
  const zone = { division_value_id: 'value-muar', division_value_name: 'Muar' };
  const issuer = { division_id: 'division-projects', permit_issuer_id: 'person-noraini' };
  // Hot work and equipment go into the same `permit_form_work_type_high_risk` by separate calls,
  // so the second must keep the segment of the first. Only the hot work, with its ticked
  // `welding_selected`, counts as work when the permit is requested.
  const hotWork = { form_segment_hot_work: { welding_selected: true } };
  const equipment = { form_segment_miscellaneous: { SSKA_approve_date: 1 } };
  const later = {
    permit_form_team_member: {},
    permit_form_permit_issuer: {},
    permit_form_work_type_high_risk: {},
  };
  // The request has to come last: it makes the permit CREATED, and the draft steps are allowed in
  // DRAFT only.
  const pages: [call: string, sent: object][] = [
    ['update-safe-distance-form', { permit_forms: { permit_form_safety_distance: safety } }],
    ['administrative-division-selection', { administrative_division_id: 'state-perak' }],
    [
      'update-project-details-form',
      { permit_forms: { ...later, permit_form_project_details: project }, permit_is_TP: true },
    ],
    ['update-team-members-form', { permit_forms: { permit_form_team_members: team } }],
    [
      'save-tp-permit-division-assignment',
      { permit_id: _id, ...issuer, division_value_list: ['value-muar'] },
    ],
    [
      'update-permit-issuer-form',
      { permit_forms: { permit_form_permit_issuer: { ...issuer, division_values: [zone] } } },
    ],
    ['update-work-type-form', { permit_forms: { permit_form_work_type_high_risk: hotWork } }],
    ['update-work-type-ppe-form', { permit_forms: { permit_form_work_type_high_risk: equipment } }],
    // The client may send a page again.
    ['update-project-details-form', { permit_forms: { permit_form_project_details: project } }],
    ['create-permit-request', { requester_last_login_fr_image_url: '/hafiz.jpg' }],
  ];
  for (const [call, sent] of pages) {
    expect(await hafiz(`POST permit/${call}`, { _id, ...sent }), call).toMatchObject({ status: true });
  }

  const face_image_base64 = expect.any(String);
  // Reading replaces ids by records, for example 'state-perak' by an object with its name, and
  // gives the single document as a list of one. `permit_is_TP` was sent with one page only, so the
  // later pages without it must not clear it.
  expect((await hafiz(`GET permit/${_id}`)).data).toMatchObject({
    permit_status: 'CREATED',
    permit_is_TP: true,
    contractor_id: { name: 'Kavrena Berhad' },
    permit_forms: {
      permit_form_safety_distance: safety,
      permit_form_project_details: {
        ...project,
        administrative_division_id: { _id: 'state-perak', name: 'Perak' },
        additional_documents_image_url: [{ document_image_url: '/permission.jpg' }],
      },
      permit_form_team_members: {
        requester_id: { full_name: 'Hafiz bin Salleh', face_image_base64 },
        requester_last_login_fr_image_url: '/hafiz.jpg',
        supervisor_id: { full_name: 'Ismail bin Yaakob', face_image_base64 },
      },
      permit_form_permit_issuer: {
        permit_issuer_id: { full_name: 'Noraini binti Zakaria' },
        division_values: [zone],
      },
      permit_form_work_type_high_risk: { ...hotWork, ...equipment },
    },
  });
});

test.each([
  ['permit_form_safety_distance', 'safe distances'],
  ['permit_form_project_details', 'project details'],
  ['permit_form_team_members', 'team'],
  ['permit_form_permit_issuer', 'permit issuer'],
  ['permit_form_work_type_high_risk', 'work'],
])('refuses to request a permit without %s', async (section, name) => {
  const { permit_forms } = highRiskPermit(server.world, 'drafted', { highVoltage: 'safe' });
  // Category 2 is needed for the first case, because safe distances are required of the
  // high-voltage kind only.
  const { data } = await hafiz<{ _id: string }>('POST permit', { permit_type: 2, permit_hr_category: 2 });
  const save = (sent: object) =>
    hafiz('POST permit/update-project-details-form', { _id: data._id, permit_forms: sent });
  const request = () => hafiz('POST permit/create-permit-request', { _id: data._id });

  // An empty section counts as missing. For the team and the permit issuer, the missing role
  // holder is what gets noticed.
  await save({ ...permit_forms, [section]: {} });
  expect(await request()).toMatchObject({ status: false, error: expect.stringContaining(`: no ${name}`) });
  // The refused request must leave the permit a draft, or this save and the second request could
  // not succeed.
  await save(permit_forms);
  expect(await request()).toMatchObject({ status: true });
});

// The rows for 'state-perak' expect the same supervisors whether or not the requester is eligible.
// `eligible` is undefined where the answer has no such value.
test.each<[username: string, state: string, eligible: boolean | undefined, supervisors: string[]]>([
  ['hafiz', 'state-perak', true, ['ismail', 'yusof', 'jeffri', 'azman']],
  ['hafiz', 'state-terengganu', true, []],
  ['suria', 'state-perak', false, ['ismail', 'yusof', 'jeffri', 'azman']],
  ['hafiz', 'state-sabah-2', undefined, []],
])('%s in %s: eligible %s, supervisors %j', async (username, state, eligible, supervisors) => {
  const requester = await signedIn(server, username, '2:REQUESTER');
  const ask = async <T>(question: string) =>
    (await requester<T>(`GET user-role-eligibility/${question}?administrative_division_id=${state}`)).data;
  expect((await ask<{ eligible: boolean } | null>('requester-eligible'))?.eligible).toBe(eligible);
  const found = (await ask<{ username: string }[] | null>('eligible-supervisors')) ?? [];
  expect(found.map(({ username }) => username)).toEqual(supervisors);
});

/**
 * A member without an account, whose certificates are part of the form. The expiry date is in
 * milliseconds, so 1 is long past.
 */
const paper = (type: string, certification_expiry_date: number) => ({
  team_member_type: 2,
  team_member_id: '900412-10-5533',
  certifications: [{ certification_type_id: `certificate-${type}`, certification_expiry_date }],
});
const account = (username: string) => ({ team_member_type: 1, team_member_id: `person-${username}` });
const tomorrow = Date.now() + 86_400_000;

// `kumar` with an expired tower paper yields nothing, but with `devi` there is a certificate for
// TOWER: one certified member is enough.
test.each<[certified: string, members: object[]]>([
  ['', []],
  ['', [account('kumar'), paper('tower', 1)]],
  ['TOWER', [account('kumar'), account('devi')]],
  ['SCAFFOLD MOBILECRANE', [account('lina'), paper('crane', tomorrow)]],
])(
  'finds certificates for "%s" in the field team, and ignores those of its supervisor',
  async (certified, members) => {
    const { _id } = highRiskPermit(server.world, 'drafted');
    const permit_form_team_members = { supervisor_id: 'person-ismail', field_team_members: members };
    await hafiz('POST permit/update-team-members-form', { _id, permit_forms: { permit_form_team_members } });
    for (const work of ['TOWER', 'SCAFFOLD', 'MOBILECRANE']) {
      const question = `_id=${_id}&role_name=${work}_SUBWORKTYPE`;
      const { data } = await hafiz(`GET permit/permit-team-members-role-eligibility-check?${question}`);
      // `includes` looks for a substring, so '' expects no certificate and 'SCAFFOLD MOBILECRANE'
      // expects two. Without a certificate the field is left out, which makes the data {}.
      expect(data, work).toEqual(certified.includes(work) ? { certificate_available: true } : {});
    }
  },
);
