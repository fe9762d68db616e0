/*
 * Plays sign-ins through the client's screens and checks where they lead, what the server receives
 * and what the user reads when one fails. The tests act through `phone`, which taps and types, and
 * mostly also through `server`, whose `world` holds the data and whose `rehearsal` holds, replaces
 * or refuses answers. A rehearsed answer has to be set up before the tap that triggers its call.
 * The later tests look at what outlives a sign-in: the session, the page to return to and the
 * record of the user.
 */
import { expect, received, test } from './journey.ts';
import { Phone } from './phone.ts';

/**
 * A row holds the module's path, the login ID, the role as the list shows it, and the path
 * expected after sign-in. The module alone doesn't decide the landing: five rows share
 * `landing-cs` and end on five different paths.
 */
const LANDINGS = [
  ['landing-cs', 'aminah', 'Entry Supervisor', '/tabs/es-landing'],
  ['landing-cs', 'farid', 'Authorised Gas Tester', '/tabs/agt-landing'],
  ['landing-cs', 'siti', 'Stand-by Person', '/tabs/sp-landing'],
  ['landing-cs', 'kumar', 'Authorised Entrant', '/tabs/ae-landing'],
  ['landing-cs', 'noraini', 'Permit Issuer', '/tabs/pi-main'],
  ['landing-hr', 'hafiz', 'Requestor', '/requester'],
  ['landing-ss', 'ismail', 'Supervisor', '/tabs-ss/supervisor-ss-landing'],
  ['landing-cm', 'bala', 'Rework', '/tabs-cm/rework-cm-landing'],
];

for (const [module, loginId, role, landing] of LANDINGS) {
  test(`${loginId} signs in as ${role} and lands on ${landing}`, async ({ phone }) => {
    await phone.signInAs(loginId, role, module);
    await phone.expectPath(landing);
  });
}

test("sends the user and the phone's details at sign-in, and its token with later requests", async ({
  phone,
  server,
}) => {
  await phone.open('landing-cs');
  await phone.choose('Role', 'Entry Supervisor');
  await phone.fill('Password', 'Zuvo123');
  // The spaces around the ID must not reach the server: the body below has `aminah` without them.
  await phone.field('Login ID').fill('  aminah ');
  // Role, password and ID are all given by now, so nothing but the client's own handling keeps the
  // next Enter from signing in.
  await expect(phone.button('Login')).toBeEnabled();
  // Enter moves on to the next field, and doesn't sign in.
  await phone.page.keyboard.press('Enter');
  await expect(phone.field('Password')).toBeFocused();
  await phone.page.keyboard.press('Enter');
  await phone.tap('Login');
  await phone.takePhoto();
  await phone.expectPath('/tabs/es-landing');

  const [signIn] = received(server, 'POST authenticate');
  // `toEqual` compares the whole body, so an unexpected field with a value fails the test too. The
  // role chosen as "Entry Supervisor" travels as `ES`. Brand, version and `meta` depend on the
  // browser, so just their type is checked.
  expect(signIn.body).toEqual({
    username: 'aminah',
    password: 'Zuvo123',
    login_role: 'ES',
    permit_type: 1,
    mobile_brand: expect.any(String),
    os_version: expect.any(String),
    meta: expect.any(String),
  });
  const [token] = server.world.sessions.keys();
  const { requests } = server.rehearsal;
  // Photos are loaded without the token.
  const authorised = () =>
    requests.findLast(({ call }) => !call.startsWith('GET files'))?.headers['authorization-zuvo'];
  // Requests go out in their own time after the landing is shown, so the newest header is read
  // again until it matches.
  await expect.poll(authorised).toBe(`Bearer ${token}`);

  // Empties the list in place, because `authorised` reads this same array. Otherwise a request
  // from before the reload would satisfy the second poll at once.
  requests.length = 0;
  await phone.page.reload();
  await expect.poll(authorised).toBe(`Bearer ${token}`);
});

test('shows why a sign-in has failed, and keeps the input until the screen is left', async ({
  phone,
  server,
}) => {
  await phone.open('landing-cs');
  await expect(phone.button('Login')).toBeDisabled();
  await phone.tap('Role is missing');
  await expect(phone.field('Role')).toBeFocused();
  // No photo is taken here: a wrong password is turned down before the face is asked for.
  await phone.enterSignIn('aminah', 'Entry Supervisor', 'wrong');
  await phone.expectToast('Wrong Login ID or password');

  // This refusal comes with HTTP status 200, so the client has to find the failure in the body and
  // not in the status.
  const data = { errorcode: '2051' };
  server.rehearsal.refuse('POST authenticate', 'It has run out', { httpStatus: 200, data });
  await phone.tap('Login');
  await phone.expectToast('It has run out');
  await phone.expectText('AMINAH');
  await phone.page.keyboard.press('Escape');

  await phone.page.context().setOffline(true);
  await phone.tap('Login');
  await phone.expectToast('No connection to the server. Check your network, or use "Offline ZUVO"');
  // The input has outlived three failures by now. The role reads `ES` because `toHaveValue`
  // compares the value of the option and not its label.
  await expect(phone.field('Role')).toHaveValue('ES');
  await expect(phone.field('Login ID')).toHaveValue('aminah');
  await expect(phone.field('Password')).toHaveValue('wrong');

  await phone.tap('Back');
  await phone.page.goBack();
  await expect(phone.field('Password')).toHaveValue('');

  await phone.page.context().setOffline(false);
  // An empty answer brings neither a token nor a message, so the client has to fall back on a text
  // of its own.
  server.rehearsal.answer('POST authenticate', {});
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.expectToast('Error: Authentication Failed. Please try again...');

  // In other modules, this message doesn't start with "Error:".
  await phone.open('landing-hr');
  server.rehearsal.answer('POST authenticate', {});
  await phone.enterSignIn('hafiz', 'Requestor');
  await phone.expectToast(/^Authentication Failed. Please try again.../);
  // Plays a network that answers in the server's place, as Wi-Fi with a sign-in page does.
  server.rehearsal.intercept('POST authenticate');
  await phone.tap('Login');
  await phone.expectToast(
    "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
  );

  // Site checklists can't be filled in offline.
  await phone.open('landing-ss');
  // Here the browser counts as online and just this call fails, unlike with `setOffline` above.
  // The user still has to read that there is no connection.
  await phone.page.route('**/authenticate', (request) => request.abort());
  await phone.enterSignIn('hafiz', 'Requestor');
  await phone.expectToast('No connection to the server. Check your network, then try again.');
});

test('opens a late feedback prompt only when no dialog or form is open', async ({ phone, server }) => {
  server.world.feedbackAsked = true;
  const STATUS = 'GET voc-config/tenant-voc-status';
  const releaseFirst = server.rehearsal.hold(STATUS);
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  // The first answer arrives while the permit form is open. The next status call is held straight
  // away, so that its answer can be timed to arrive while the search dialog is open.
  releaseFirst();
  const release = server.rehearsal.hold(STATUS);
  const prompt = phone.page.getByText('Rate Your Experience');
  // Listening has to start before the release, since `waitForResponse` doesn't report a response
  // that has already passed.
  const answered = phone.page.waitForResponse(/tenant-voc-status$/);
  await phone.tap('Delete');
  await phone.tap('Search');
  await phone.field('Search').focus();
  release();
  await answered;
  // Moves the page's clock on by five seconds, so that a prompt opened by a timer would be there
  // by now. Without this, the count of 0 could pass simply because it was checked too early.
  await phone.page.clock.runFor('00:05');
  await expect(prompt).toHaveCount(0);
  // The prompt was postponed and not dropped: it opens once the dialog is gone.
  await phone.tap('Close');
  await expect(prompt).toBeVisible();
  await phone.tap('Skip');
  await expect(prompt).toHaveCount(0);
});

test('refuses a sign-in without a face', async ({ phone, server }) => {
  test.setTimeout(120_000);
  server.world.knowsFaces = false;
  await phone.open('landing-cs');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.takePhoto();
  await phone.expectToast(
    'Error: Authentication failed: Face recognition failed Not enrolled yet? Use "Enroll" on the home screen.',
  );
  await phone.tap('Login');
  await phone.closeCamera();
  await phone.expectToast(/^No photo taken. Take a photo of the face to continue./);
  server.rehearsal.intercept('POST face-recognition/validate-face');
  await phone.tap('Login');
  await phone.takePhoto();
  await phone.expectToast(
    "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
  );
  // The path carries the role's code and the login ID, but not the password.
  await phone.expectPath('/landing-cs?role=ES&username=aminah');
  // The password was accepted and just the face failed. That must not count as signed in, so a
  // landing opened directly leads back to the sign-in.
  await phone.open('tabs/es-landing');
  await phone.expectPath('/landing-cs');

  server.world.knowsFaces = true;
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.takePhoto();
  await phone.expectPath('/tabs/es-landing');
  // Being signed in to one module doesn't open another: this page asks for the sign-in of
  // `landing-hr`, while the landing of `landing-cs` still opens afterwards.
  await phone.open('requester');
  await phone.expectPath('/landing-hr');
  await phone.open('tabs/es-landing');
  await phone.tap('Exit');
  await phone.tap('OK');
  await phone.expectPath('/landing-cs');
  await phone.open('tabs/es-landing');
  await phone.expectPath('/landing-cs');
});

// The same user returns to the form that was open when the session ended. A different user starts
// at the role's landing and doesn't get to see that form.
for (const [loginId, place] of [
  ['aminah', '/tabs/es-workitem'],
  ['halim', '/tabs/es-landing'],
]) {
  test(`after aminah's session has ended, ${loginId} lands on ${place}`, async ({ phone, server }) => {
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.tap('New Permit');
    await phone.expectPath('/tabs/es-workitem');
    await phone.tap('Search');
    await phone.expectText('Team Members');
    await phone.expectText('Farid');
    // Ends the session on the server alone. The client finds out through its next call, which the
    // search below triggers.
    server.world.sessions.clear();
    await phone.fill('Search', 'farid');
    await phone.tap('Sign in');

    // The user closes the camera, and the page is reloaded.
    await phone.enterSignIn(loginId, 'Entry Supervisor');
    await phone.closeCamera();
    // A reload clears the page's memory, so the place to return to has to be kept somewhere that
    // survives it, and the sign-in that was broken off must not use it up.
    await phone.page.reload();
    await phone.enterSignIn(loginId, 'Entry Supervisor');
    await phone.takePhoto();
    await phone.expectPath(place);
  });
}

test('signs users in on a full phone until the app is closed', async ({ phone, page, server }) => {
  await phone.signInAs('aminah', 'Entry Supervisor');
  // The script runs at each later page load, before the page's own code, so it takes effect with
  // the next sign-in. `localStorage` and `sessionStorage` share this prototype, so writing fails
  // in both. Reading still works, which leaves the data from aminah's sign-in within reach.
  await page.addInitScript(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('The quota has been exceeded', 'QuotaExceededError');
    };
  });
  server.world.feedbackAsked = true;
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.expectText('FARID BIN HASSAN');
  await phone.tap('Skip');
  await expect(page.getByText('Rate Your Experience')).toHaveCount(0);
  await phone.tap('Settings');
  await phone.tap('Register Notification');
  await phone.expectToast('Your notification registration is compeleted!');

  // After a restart, the client doesn't show the user who was signed in before.
  await page.reload();
  await phone.expectPath('/landing-cs');
  await expect(page.getByText('AMINAH BINTI YUSOF')).toHaveCount(0);
});

test('never uses the face of the user who was signed in before', async ({ phone }) => {
  await phone.signInAs('mei', 'Entry Supervisor');
  await phone.tap('Reset Password');
  await phone.takePhoto();
  await phone.tap('Back');
  await phone.tapUntil(/^Compliance/, () => phone.expectPath('/landing-cm'));
  await phone.enterSignIn('zainab', 'Quality Assessment');
  // This sign-in takes no photo, so a face in the record below could come only from mei.
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  // Without a record, `getItem` gives null, which parses to null and fails the match below.
  const record = await phone.page.evaluate(() => JSON.parse(sessionStorage.getItem('hruser')!));
  expect(record).toMatchObject({ login_role: 'QA' });
  expect(record.face_image_url).toBeUndefined();
});

test('keeps two users apart in two windows of one browser', async ({ context, phone, server }) => {
  await phone.signInAs('aminah', 'Entry Supervisor');
  // A second page in the same context shares cookies and `localStorage` with the first, but has a
  // `sessionStorage` of its own.
  await new Phone(await context.newPage()).signInAs('farid', 'Authorised Gas Tester');
  await phone.page.reload();
  await phone.expectText('AMINAH BINTI YUSOF');
  // The keys come in the order of the sign-ins, so the first one is aminah's token. A client that
  // shared one token between windows would send farid's, the later one.
  const [aminahs] = server.world.sessions.keys();
  const lists = () => received(server, 'GET permit/role-assignment/get-active-permit-list');
  await expect.poll(() => lists().at(-1)!.headers['authorization-zuvo']).toBe(`Bearer ${aminahs}`);
});
