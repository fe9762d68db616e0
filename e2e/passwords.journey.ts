/*
 * Takes users through expired, forgotten, expiring and first passwords, where a face photo comes
 * before the page that sets the new one. The face step leads to `/confirm-password` with the
 * username in the query, and that page needs it to submit. The tests queue refusals, hold answers
 * and change the server's world to put the client into each state, then check its messages, its
 * path and the recorded requests. The last test covers the stored lists that the offline modules
 * need.
 */
import { expect, expectRequest, received, test } from './journey.ts';

/** Before sign-in, only a refusal's message is shown, not its details. */
const more = { non_field_errors: ['username: invalid'] };

test('renews an expired password after a face check, and signs the user in', async ({ phone, server }) => {
  await phone.open('landing-cs');
  // Stands in for the first sign-in attempt only. The second tap on 'Login' gets the server's own
  // answer, that the password has expired.
  server.rehearsal.refuse('POST authenticate', 'Account locked', more);
  await phone.enterSignIn('ali', 'Entry Supervisor');
  await phone.expectToast('Account locked');
  await phone.tap('Login');
  await phone.expectToast('Password expired');
  await phone.expectText('ALI');
  await phone.tap('Reset Password');
  await phone.takePhoto();
  await phone.expectPath('/confirm-password?username=ali');
  // Nobody is signed in yet, so this call has just the username to go by. The renewal after
  // sign-in, tested further down, uses another call and sends the user ID too.
  expect(received(server, 'POST face-recognition/validate-face-public')[0].body).toEqual({ username: 'ali' });

  const submit = phone.button('Submit');
  await phone.fill('Password', 'abc');
  await phone.expectText('**Password must contain at least one number.');
  await phone.fill('Confirm Password', 'abc');
  // Both entries are 'abc' here, so they match, but without a digit the password still can't be
  // submitted. Next, 'Abc123' against 'abc' shows the opposite case.
  await expect(submit).toBeDisabled();
  await phone.fill('Password', 'Abc123');
  await phone.expectText('**Password does not match.');
  await phone.fill('Confirm Password', 'Abc123');

  server.rehearsal.refuse('POST users/reset-ft-password', 'Used before');
  await submit.click();
  await phone.expectToast('Used before');
  // The refused password stays in the form, so a second click is enough to send it again.
  await submit.click();
  await phone.expectToast('Your password has been successfully reset');
  await phone.expectPath('/landing');
  await expectRequest(server, 'POST users/reset-ft-password', { username: 'ali', new_password: 'Abc123' });
});

test('resets a forgotten password only for its owner', async ({ phone, server }) => {
  await phone.open('landing-hr');
  await phone.tap('Forgot Password? Reset');
  await phone.fill('Your Login ID', 'nobody');
  server.rehearsal.refuse('GET users/check-user-existence', 'Account locked', more);
  await phone.tap('Reset password');
  await phone.expectToast('Account locked');
  await phone.tap('Reset password');
  await phone.expectToast('Username does not exist');
  await phone.fill('Your Login ID', ' aminah ');
  // With an unknown face the user stays on this page and can try again. The username alone doesn't
  // lead to the password page.
  server.world.knowsFaces = false;
  await phone.tap('Reset password');
  await phone.takePhoto();
  await phone.expectToast('Error: Authentication failed: Face recognition failed');
  server.world.knowsFaces = true;
  // Holding the answer keeps the waiting overlay open for as long as the test presses keys.
  const release = server.rehearsal.hold('GET users/check-user-existence');
  await phone.tap('Reset password');
  await expect(phone.page.getByRole('dialog', { name: 'Please wait...' })).toBeFocused();
  // The overlay keeps the keyboard away from the login ID below it.
  for (let steps = 0; steps < 3; steps++) {
    await phone.page.keyboard.press('Shift+Tab');
    await phone.page.keyboard.type('ali');
  }
  // If a key had got through, 'ali' would have changed this value. It also shows that the spaces
  // typed around the login ID are gone.
  await expect(phone.page.locator('[aria-label="Your Login ID"]')).toHaveValue('aminah');
  release();
  await phone.takePhoto();
  await phone.expectPath('/confirm-password?username=aminah');
});

test("offers to renew an expiring password each time the role's first screen opens", async ({
  phone,
  server,
}) => {
  await phone.signInAs('mei', 'Entry Supervisor');
  await expect(phone.page.getByRole('dialog', { name: /^Your password will expire on 15/ })).toBeVisible();
  await phone.tap('Skip');
  await expect(phone.page.getByText('15/01/2027')).toHaveCount(0);
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  // Skipping lasts for one visit. Coming back to the first screen has to show the offer again.
  await phone.goHome();
  await phone.expectText('15/01/2027');

  // The feedback prompt waits until the password is renewed. The client has requested its status at both earlier arrivals.
  const STATUS = 'GET voc-config/tenant-voc-status';
  // Both earlier requests must have arrived before `feedbackAsked` changes. Otherwise one of them
  // could be answered with the new value, and the prompt would appear too early.
  await expect.poll(() => received(server, STATUS).length).toBe(2);
  server.world.feedbackAsked = true;
  const release = server.rehearsal.hold(STATUS);
  await phone.page.reload();
  await phone.tap('Reset Password');
  // The camera has to be open before the held status is released, because the test is about a
  // feedback prompt that becomes due in the middle of a renewal.
  await expect(phone.page.locator('pwa-camera')).toHaveCount(1);
  release();
  await phone.takePhoto();
  await phone.expectPath('/confirm-password?username=mei');
  await expectRequest(server, 'POST face-recognition/validate-face', {
    user_id: 'person-mei',
    username: 'mei',
  });
  await expect(phone.page.locator('ion-modal')).toHaveCount(0);
});

test('changes no password without a login ID', async ({ phone }) => {
  // Without a username in the query, even a valid and matching pair of passwords leaves 'Submit'
  // disabled.
  await phone.open('confirm-password');
  await phone.fill('Password', 'Abc123');
  await phone.fill('Confirm Password', 'Abc123');
  await expect(phone.button('Submit')).toBeDisabled();
});

test("enrols a first-time user's face, and sets a password", async ({ phone, server }) => {
  await phone.open();
  await phone.tap(/^Enroll/);
  await expect(phone.field('Enter your Login ID')).toHaveValue('');
  await phone.fill('Enter your Login ID', 'nobody');
  await phone.tap('Enroll');
  await phone.expectToast('Username does not exist');
  await phone.field('Enter your Login ID').fill(' nurul ');
  await phone.page.keyboard.press('Enter');
  await phone.dropPage();
  // The login ID has to survive the loss of the page, so that the user can go on without typing it
  // again.
  await expect(phone.field('Enter your Login ID')).toHaveValue('nurul');
  await phone.tap('Enroll');
  await phone.takePhoto();
  await phone.tap('Re-take');
  await phone.takePhoto();
  expect(received(server, 'GET users/check-user-existence')).toHaveLength(4);

  await phone.page.context().setOffline(true);
  await phone.tap('Confirm');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.page.context().setOffline(false);
  await phone.tap('Enroll');
  await phone.takePhoto();
  // This refusal comes with HTTP status 200, so the client can't rely on the status and has to
  // find the failure in the answer itself.
  server.rehearsal.refuse('POST users/enrol', 'No face on the photo', { httpStatus: 200 });
  await phone.tap('Confirm');
  await phone.expectToast('No face on the photo');
  await phone.expectPath('/landing');

  await phone.tap(/^Enroll/);
  // Another user's enrolment is given up before it is confirmed. Nothing of it may end up in the
  // enrolment of 'nurul' that follows.
  await phone.fill('Enter your Login ID', 'aminah');
  await phone.tap('Enroll');
  await phone.takePhoto();
  await phone.expectText('aminah');
  await phone.tap('Close');
  await phone.tap(/^Enroll/);
  await phone.fill('Enter your Login ID', 'nurul');
  await phone.tap('Enroll');
  await phone.takePhoto();
  await phone.tap('Confirm');
  await phone.expectToast('Success');
  await phone.expectPath('/confirm-password?username=nurul');
  // Index 0 is the refused enrolment. The offline attempt never reached the server, and the one
  // for 'aminah' was closed, so the successful one is at index 1.
  expect(received(server, 'POST users/enrol')[1].parts).toEqual([
    { part: 'myFile', fileName: 'name.jpeg', type: 'image/jpeg', size: expect.any(Number) },
    { part: 'username', text: 'nurul' },
  ]);
});

test('opens offline modules once their lists are stored on the phone', async ({ phone, server }) => {
  // While this list is held back, the phone's stored lists are incomplete and the offline tile
  // must answer with a message.
  const release = server.rehearsal.hold('GET contractors/public');
  await phone.open();
  await phone.tapUntil('Confined Space offline', () =>
    phone.expectToast('Device needs to be online at least once to use the offline module'),
  );
  release();
  await phone.tapUntil('High Risk offline', () => phone.expectPath('/landing-offline?type=hr'));

  // An empty list from the server doesn't replace the stored one.
  server.world.tenants = [];
  await phone.open();
  // Waits for the empty list to arrive. A tap before that would succeed with the stored list and
  // prove nothing.
  await phone.page.waitForLoadState('networkidle');
  await phone.tap('High Risk offline');
  await phone.expectPath('/landing-offline?type=hr');
});
