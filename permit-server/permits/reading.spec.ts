/*
 * Starts a permit server for each test, places demo permits directly in `server.world` and then
 * reads them back through signed-in test clients. The tests cover role-based lists, the full
 * record, the offer of a permit to copy, the certificate check and records of people whose
 * accounts were closed. `server` is shared by the tests and replaced before each one, and the
 * exact lists expected here depend on the world holding no other matching permits.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type PermitServer, startPermitServer } from '../server.ts';
import { signedIn } from '../test-client.ts';
import { closeAccount } from '../demo/people.ts';
import { confinedSpacePermit, demoPermits, highRiskPermit } from '../demo/permits.ts';
import type { readPermit } from './record.ts';

let server: PermitServer;
// `void` discards the assigned server, so the hook resolves to nothing. Vitest would take a
// function returned from `beforeEach` as a cleanup step.
beforeEach(async () => void (server = await startPermitServer()));
afterEach(() => server.stop());

interface Row {
  permit_number: string;
  permit_status: string;
}
/**
 * Reducing rows to their numbers lets one `toEqual` check both which permits are listed and their
 * order.
 */
const numbers = (rows: Row[]) => rows.map((row) => row.permit_number);

test('lists a role holder’s permits in the requested statuses, latest first', async () => {
  const { world } = server;
  // The lists run from the smallest `ago` to the largest: 2 before 5, and 30 before 40.
  const closed = confinedSpacePermit(world, 'acknowledged', { ago: 30 });
  const expired = confinedSpacePermit(world, 'expired', { ago: 40 });
  const terminated = confinedSpacePermit(world, 'terminated', { ago: 20 });
  const submitted = confinedSpacePermit(world, 'submitted', { ago: 2 });
  const requested = confinedSpacePermit(world, 'requested', { ago: 5 });
  // This permit and the two made after the draft must stay out of the results: one is cancelled,
  // one has another person as ES, and one is of the other permit type.
  confinedSpacePermit(world, 'cancelled');
  const draft = confinedSpacePermit(world, 'drafted');
  confinedSpacePermit(world, 'submitted', { es: 'person-yusof' });
  highRiskPermit(world, 'approved');

  const aminah = await signedIn(server, 'aminah', '1:ES');
  const list = async (query: string) =>
    numbers((await aminah<Row[]>(`GET permit/role-assignment/get-${query}`)).data);
  const active = 'active-permit-list?permit_type=1&exclude_permit_status';
  const inactive = 'inactive-permit-list?permit_type=1&permit_status';
  // The draft would come first here if the query didn't exclude it, as the next expectation shows.
  expect(await list(`${active}=DRAFT`)).toEqual([submitted.number, requested.number]);
  expect(await list(`${active}=SUBMITTED`)).toEqual([draft.number, requested.number]);
  expect(await list(`${inactive}=CLOSED,AUTOCLOSED`)).toEqual([closed.number, expired.number]);
  expect(await list(`${inactive}=TERMINATED`)).toEqual([terminated.number]);
  // Two permits match, and the limit of 1 keeps the later one, so the cut has to come after the
  // ordering.
  expect(await list(`${inactive}=CLOSED,AUTOCLOSED&max_record_count=1`)).toEqual([closed.number]);
});

test('the demo has permits of both types, running and finished', () => {
  demoPermits(server.world);
  const finished = ['AUTOCLOSED', 'CLOSED', 'TERMINATED'];
  for (const [type, underWay] of Object.entries({
    1: ['ACCEPTED', 'APPROVED', 'CREATED', 'REJECTED', 'SUBMITTED'],
    2: ['APPROVED', 'CREATED', 'REJECTED', 'SUBMITTED'],
  })) {
    // Object keys are strings, so `type` must become a number before it can equal `permit_type`.
    const permits = server.world.permits.filter(({ permit_type }) => permit_type === Number(type));
    const statuses = new Set(permits.map(({ status }) => status));
    // Both sides are sorted because only the set of statuses matters. The comparison is exact: a
    // demo permit in an unlisted status, such as DRAFT, would fail it.
    expect([...statuses].toSorted()).toEqual([...finished, ...underWay].toSorted());
  }
});

test('a record contains people instead of ids, and the entry time in the declaration made before it', async () => {
  const permit = confinedSpacePermit(server.world, 'entered');
  const kumar = await signedIn(server, 'kumar', '1:AE');
  // The entrant corrects the declaration while inside.
  const form_segment_ae = [{ ae_id: 'person-kumar', is_healthy: false }];
  // The second declaration must be added to the one made before entry, not replace it. The image
  // address sent along belongs to the entrant's place in the team and is read back there with a
  // signature.
  await kumar('POST permit/update-work-type-form', {
    _id: permit._id,
    permit_forms: { permit_form_work_type_confined_space: { form_segment_ae } },
    ae_last_login_fr_image_url: '/api/files/kumar-today.jpg',
  });

  const certificate = { certificate_type_name: 'Authorised Entrant', status: 'VALID' };
  // `toMatchObject` ignores additional fields but requires arrays of equal length, so exactly two
  // declarations must come back. Their `ae_id` remains a plain id, while the one in the team
  // becomes a person.
  expect((await kumar(`GET permit/${permit._id}`)).data).toMatchObject({
    permit_number: permit.number,
    permit_status: 'ACCEPTED',
    contractor_id: { name: 'Kavrena Berhad' },
    registered_team_members: [
      { _id: 'person-jamal', team_member_image_url: expect.stringContaining('jamal') },
    ],
    onsite_team_members: [{ full_name: 'Samad bin Ali', certifications: [{}] }],
    permit_forms: {
      permit_form_team_members: {
        es_id: { _id: 'person-aminah', full_name: 'Aminah binti Yusof' },
        ae_team_members: [
          {
            ae_id: { _id: 'person-kumar', certificates: [certificate] },
            ae_last_login_fr_image_url: expect.stringMatching(/kumar-today.jpg\?signed=/),
          },
        ],
      },
      permit_form_permit_issuer: { permit_issuer_id: { _id: 'person-noraini' } },
      permit_form_work_type_confined_space: {
        form_segment_agt: { first_intake_oxygen: 20.9 },
        form_segment_ae: [
          { ae_id: 'person-kumar', is_healthy: true, entry_time: expect.any(Number) },
          { ae_id: 'person-kumar', is_healthy: false },
        ],
      },
    },
  });
});

test('copying offers the user’s latest permit with the user’s own part filled in', async () => {
  const { world } = server;
  const farid = await signedIn(server, 'farid', '1:AGT');
  const copy = () => farid<{ permit_number: string; message: string }>('GET permit/duplicate-permit-record');
  // Farid holds a role in this permit but hasn't filled in his part yet, so it can't be offered.
  confinedSpacePermit(world, 'requested');
  expect(await copy()).toMatchObject({
    status: false,
    data: { message: 'You have no earlier permit to copy from' },
  });
  const latest = confinedSpacePermit(world, 'closed');
  // A newer permit without his part must be passed over in favour of the closed one.
  confinedSpacePermit(world, 'requested');
  expect((await copy()).data.permit_number).toBe(latest.number);
});

test('a confined-space team is eligible only if all members have their role’s certificate', async () => {
  const { world } = server;
  const aminah = await signedIn(server, 'aminah', '1:ES');
  for (const [entrant, expected] of Object.entries({ kumar: { certificate_available: true }, osman: {} })) {
    // Each entrant gets a separate draft, so the answer depends on that one person's certificate.
    // A missing certificate gives an empty object, not `false`.
    const { _id } = confinedSpacePermit(world, 'drafted', { ae: [`person-${entrant}`] });
    const question = `_id=${_id}&role_name=CONFINEDSPACE_PERMITTYPE`;
    const { data } = await aminah(`GET permit/permit-team-members-role-eligibility-check?${question}`);
    expect(data, entrant).toEqual(expected);
  }
});

test('keeps the permits of people whose accounts were closed, without their names', async () => {
  const { world } = server;
  const permit = confinedSpacePermit(world, 'submitted');
  // The accounts are closed after the permit was made, so its forms still hold ids that no longer
  // lead to a person.
  for (const person of ['person-aminah', 'person-kumar']) closeAccount(world, person);
  const noraini = await signedIn(server, 'noraini', '1:PI');
  const { data } = await noraini<ReturnType<typeof readPermit>>(`GET permit/${permit._id}`);
  const { es_id, ae_team_members } = data.permit_forms.permit_form_team_members!;
  // The contractor is found through the permit's creator, so it disappears with that account. `??
  // null` accepts a field that is absent as well as one that is null.
  for (const person of [data.contractor_id, es_id, ae_team_members![0].ae_id])
    expect(person ?? null).toBeNull();
  expect(data.permit_forms.permit_form_team_members).toMatchObject({
    agt_id: { full_name: 'Farid bin Hassan' },
  });
  const list = 'GET permit/role-assignment/get-active-permit-list?permit_type=1';
  expect(numbers((await noraini<Row[]>(list)).data)).toEqual([permit.number]);
});
