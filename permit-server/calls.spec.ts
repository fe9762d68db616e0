/*
 * Checks the server's answers from the outside. One server runs for the whole suite, and calls
 * reach it through a client that never signed in, through aminah's signed-in client, or through
 * plain fetch. A table covers the read calls, each made by both clients; separate tests follow for
 * public lists, uploads, response headers and the enrolment of a new user. The tests share the
 * server's world, so what one of them uploads or sets is still there for those after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type PermitServer, startPermitServer } from './server.ts';
import { type TestClient, signedIn, stranger } from './test-client.ts';

let server: PermitServer;
let signedOut: TestClient;
let aminah: TestClient;
// The order matters: both clients are built from the running server, and aminah must be signed in
// before the first test uses her client.
beforeAll(async () => {
  server = await startPermitServer();
  signedOut = stranger(server);
  aminah = await signedIn(server, 'aminah', '1:ES');
});
afterAll(() => server.stop());

/**
 * Builds the expected list from one string: 'noraini hassan' becomes [{ username: 'noraini' }, {
 * username: 'hassan' }].
 */
const people = (usernames: string) => usernames.split(' ').map((username) => ({ username }));
const named = (...names: string[]) => names.map((name) => ({ name }));
const selangor = 'administrative_division_id=state-selangor';
/**
 * Left open at the end on purpose: a row appends '-state' or '-zone', which completes the second
 * id to 'division-projects-state', for instance.
 */
const projects = 'division_id=division-projects&division_definition_id=division-projects';
/**
 * Ends in the bare name "search", so that a row continues with '=lor&vendor_number=100400'. With
 * skip=1 and limit=2 the server returns slice(1, 3) of the matches, so the first match is missing
 * from the expected orders.
 */
const dalvo = 'permit/order-numbers?category=DALVO&limit=2&skip=1&search';

// An answer names just the properties that matter, because toMatchObject ignores others in an
// object. Arrays must agree in length and order, however, so one person too many fails a row, and
// so does a different order.
test.each<[call: string, answer: object]>([
  // Only people who hold the role and a valid certificate for it, and who may work in the state.
  [`user-role-eligibility/eligible-users?role=AGT&${selangor}`, people('farid chong yusof jeffri')],
  [`user-role-eligibility/eligible-users?role=AE&${selangor}&ic_passport_name=CHONG`, people('chong')],
  [`user-role-eligibility/eligible-supervisors?${selangor}&ic_passport_name=81210`, people('ismail')],
  [`user-role-eligibility/eligible-permit-issuers?${selangor}&permit_type=1`, people('noraini hassan')],
  [`user-role-eligibility/eligible-PI-for-TP?${selangor}&permit_id=x`, people('noraini hassan')],
  [`user-role-eligibility/requester-eligible?${selangor}`, { eligible: false }],
  ['users/team-member-by-ic-passport?ic_passport=800101-14-5000', people('aminah')],
  ['users/field-team-members?full_name=DEVI%20a%2Fp', people('devi')],
  ['users/field-team-members?certificate_type_id=certificate-crane', people('chong grace')],
  ['users/person-siti', { full_name: 'Siti Nur Aisyah', contractor: { name: 'Kavrena Berhad' } }],
  ['divisions?permit_type=1', named('NET', 'PROJ', 'FIELD')],
  ['divisions/division-projects', { division_definision_order_obj: named('State', 'Zone') }],
  [`division-values?${projects}-state`, named('Selangor', 'Johor')],
  [`division-values?${projects}-zone&parent_division_value_id=value-johor`, named('Muar', 'Pasir Gudang')],
  [`division-values?${projects}-zone&parent_division_value_id=`, []],
  ['administrative-division/state-sabah', named('Sabah')],
  ['tenants/tenant-2', [{ contractor_registration_method: ['Rekto', 'Other'] }]],
  ['contractors/contractor-1', { contractor_dalvo: { vendor_number: '100200' } }],
  ['contractor-dalvo/?vendor_name=kavrena%20c', [{ vendor_name: 'KAVRENA CIVIL WORKS' }]],
  [
    `${dalvo}=lor&vendor_number=100400`,
    [{ order_number: 'LOR-2026-6102' }, { order_number: 'LOR-2026-6103' }],
  ],
  ['traffic-control-sign/sign-2', named('Rajah 2 - One lane closed')],
])('%s', async (path, answer) => {
  // The same path goes through both clients. The second expectation fails if a route is marked as
  // open by mistake.
  expect(await aminah(`GET ${path}`)).toMatchObject({ status: true, data: answer });
  expect(await signedOut(`GET ${path}`)).toMatchObject({ status: false, error: 'Please sign in again' });
});

test.each(['tenants', 'administrative-division', 'divisions', 'contractors'])(
  '%s are public, for every tenant',
  async (list) => {
    // Tenants have no tenant_id, so their own _id stands in for it. A size of 3 means that entries
    // of three tenants are in the list; one limited to a single tenant would give 1.
    const { data } = await signedOut<{ tenant_id?: string; _id: string }[]>(`GET ${list}/public`);
    expect(new Set(data.map(({ tenant_id, _id }) => tenant_id ?? _id)).size).toBe(3);
  },
);

test('finds objects on a photo, serves it and deletes it', async () => {
  const form = new FormData();
  form.append('objects', 'safety_boot,safety_helmet');
  form.append('myFile', new File(['photo'], 'name.jpg', { type: 'image/jpeg' }));
  // Has to be set before the upload, as the answer repeats this grade for both requested objects.
  // It stays set for the tests that follow.
  server.world.photoGrade = 'Probably';
  const { data } = await aminah<{ url: string; objDetection: object[] }>('POST attachment/permit', form);
  expect(data.objDetection).toMatchObject([
    { object: 'safety_boot', label_confidence: 'Probably' },
    { object: 'safety_helmet', label_confidence: 'Probably' },
  ]);
  // Plain fetch sends no token, so the photo's URL must work by itself, as it would in an image
  // element.
  expect(await (await fetch(data.url)).text()).toBe('photo');
  await aminah('DELETE attachment/by-url', { url: data.url });
  expect((await fetch(data.url)).status).toBe(404);
  // A second deletion is refused with a message instead of passing silently.
  expect(await aminah('DELETE attachment/by-url', { url: data.url })).toMatchObject({
    error: 'Photo not found',
  });
});

// The first two types are kept. HTML and XHTML are documents that a browser would render along
// with their scripts, so they must come back as a neutral binary type.
test.each([
  ['image/jpeg', 'image/jpeg'],
  ['application/pdf', 'application/pdf'],
  ['text/html', 'application/octet-stream'],
  ['application/xhtml+xml', 'application/octet-stream'],
])('serves an uploaded file of type %s as %s, and lets no script in it run', async (uploaded, served) => {
  // The content is the same script in every row, so the declared type alone makes the difference.
  const form = new FormData();
  form.append('myFile', new File(['<script>alert()</script>'], 'name', { type: uploaded }));
  const { data } = await aminah<{ url: string }>('POST attachment', form);
  const { headers } = await fetch(data.url);
  // Headers become a plain object with lower-case names, which lets toMatchObject skip unrelated
  // ones. 'nosniff' matters for the replaced types: without it, a browser could guess HTML from
  // the bytes.
  expect(Object.fromEntries(headers)).toMatchObject({
    'content-type': served,
    'x-content-type-options': 'nosniff',
    'content-security-policy': "script-src 'none'",
  });
});

test('gives other websites no access', async () => {
  const { headers } = await fetch(`${server.address}/api/v1/version`, {
    headers: { origin: 'https://zuvo.example' },
  });
  // Without this header, a browser keeps the response from a page of another origin.
  expect(headers.has('access-control-allow-origin')).toBe(false);
});

test('a new user enrols a face, chooses a password and signs in', async () => {
  // The name of the file part is a parameter because recognition expects 'face_to_recognize' and
  // enrolment 'myFile'.
  const face = (part: string) => {
    const form = new FormData();
    form.append(part, new File(['face'], 'name.jpg'));
    form.append('username', 'nurul');
    return form;
  };
  // A function, like the next one, because the answer is compared before and after enrolment.
  const seen = async () =>
    (await signedOut('POST face-recognition/validate-face-public', face('face_to_recognize'))).data;
  const existence = async () => (await signedOut('GET users/check-user-existence?username=nurul')).data;
  const signIn = { username: 'nurul', password: 'Abc123', login_role: 'ES', permit_type: 1 };

  // The state before enrolment: the user exists but needs a password, the face is unknown, and
  // signing in fails.
  expect(await existence()).toEqual({ is_existed: true, is_reset_password_required: true });
  expect(await seen()).toEqual({ faceRecognitionResult: false });
  expect(await signedOut('POST authenticate', signIn)).toMatchObject({ data: { errorcode: '2052' } });

  // Both calls use the signed-out client, since the user can't have a token yet.
  await signedOut('POST users/enrol', face('myFile'));
  await signedOut('POST users/reset-ft-password', { username: 'nurul', new_password: 'Abc123' });

  // The same three questions again, with the same sign-in data, so the changed answers come from
  // the two calls above.
  expect(await existence()).toEqual({ is_existed: true, is_reset_password_required: false });
  expect(await seen()).toEqual({ faceRecognitionResult: true });
  expect(await signedOut('POST authenticate', signIn)).toMatchObject({ status: true });
});
