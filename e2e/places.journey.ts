/*
 * Checks how a user states where work takes place and who issues its permit: by choosing through
 * the levels of a division, and by locating the site. The division tests run in the workbench, the
 * site tests in the full client after a sign-in. Several hold back a response, so that the screen
 * can be checked while old and new data could get mixed up. The last group repeats the location
 * test for Android and iOS, with a simulated position.
 */
import { expect, received, test } from './journey.ts';

test.use({ client: 'workbench' });

test("lists a division's issuers after its last level, and calls them on a tap", async ({
  phone,
  server,
}) => {
  // An init script runs again at each page load. A replacement made by `evaluate` would be lost
  // when the second round opens the page anew.
  await phone.page.addInitScript(() => {
    window.open = (address) => ((document.title = `${address}`), null);
  });
  for (const [who, number] of [
    ['Hassan bin Ibrahim', '0377001100'],
    ['the office', '0300000000'],
  ]) {
    await phone.open('division-cascade');
    await phone.choose('Division', 'Network Operations');
    await phone.choose('Region', 'North');
    await phone.choose('Permit Issuer', 'Hassan bin Ibrahim');
    await phone.expectText(number);
    await phone.tap(`Call ${who}`);
    await expect(phone.page).toHaveTitle(`tel:${number}`);
    // Leaves everybody without a usable number, as "-" and a blank don't count as one. The second
    // round therefore finds the same issuer but has to offer the office's number.
    for (const person of server.world.people) Object.assign(person, { contact_num: '-', user_number: ' ' });
  }

  const [{ query }] = received(server, 'GET user-role-eligibility/eligible-permit-issuers');
  expect(query).toMatchObject({ division_value_id: 'value-north', permit_type: '1' });
});

test('clears the levels below a new choice; copies an earlier choice completely', async ({ phone }) => {
  // Listed from the top level down, and chosen in this order, because a level stays disabled until
  // the one above it has a value.
  const choices = {
    Region: 'West Coast',
    State: 'Kuala Lumpur',
    Zone: 'Bangsar',
    Team: 'Bangsar 2',
    'Permit Issuer': 'Noraini binti Zakaria',
  };
  await phone.open('division-cascade');
  await phone.choose('Division', 'Field Services');
  for (const [level, value] of Object.entries(choices)) await phone.choose(level, value);
  await phone.expectText('Contact No.');
  await phone.tap('Keep');

  // A change in the middle: Region above it stays, Zone directly below is emptied, and the levels
  // further down are locked until Zone is chosen again.
  await phone.choose('State', 'Perak');
  await expect(phone.field('Region')).toHaveValue('value-west-coast');
  await expect(phone.field('Zone')).toHaveValue('');
  for (const below of ['Team', 'Permit Issuer']) await expect(phone.field(below)).toBeDisabled();
  await expect(phone.page.getByText('Contact No.')).toHaveCount(0);

  // Another division first, so that "Copy" has to bring back the division as well as all the
  // levels below it.
  await phone.choose('Division', 'Major Projects');
  await phone.tap('Copy');
  for (const [level, value] of Object.entries(choices))
    await expect(phone.field(level).locator('option:checked')).toHaveText(value);
  await phone.expectText('Contact No.');
});

test('drops the response for a division that is no longer chosen', async ({ phone, server }) => {
  await phone.open('division-cascade');
  const release = server.rehearsal.hold('GET divisions/division-field');
  await phone.choose('Division', 'Field Services');
  await phone.choose('Division', 'Major Projects');
  await phone.choose('State', 'Johor');
  // Starts to wait before the release, or the response could arrive unnoticed. Only once it is in
  // can the remaining steps show that it has changed nothing.
  const late = phone.page.waitForResponse('**/divisions/division-field');
  release();
  await late;
  await phone.choose('Zone', 'Muar');
  await phone.choose('Permit Issuer', 'Noraini binti Zakaria');
  await expect(phone.field('State')).toHaveValue('value-johor');
});

test('lets the user retry a failed list', async ({ phone, server }) => {
  server.rehearsal.refuse('GET divisions/division-net', 'Divisions are being reorganised');
  await phone.open('division-cascade');
  await phone.choose('Division', 'Network Operations');
  await phone.expectToast('Divisions are being reorganised');
  // Nothing lifts the refusal here, so the test counts on it applying to the first request only.
  await phone.tap('Not loaded. Try again');
  await phone.choose('Region', 'South');
});

test.describe('the site', () => {
  test.use({ client: 'journeys' });
  test.beforeEach(async ({ phone }) => {
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.tap('New Permit');
  });

  test('is located, and loses its old address when it moves', async ({ phone, server, context }) => {
    await phone.tap('Locate');
    await phone.expectText('N 3.139 / E 101.6869');
    await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
    await expect(phone.page.getByAltText('Site')).toBeVisible();
    await phone.expectText('Demo map');

    // Held so that the new position is on the screen before its address. The server gives the same
    // street for both places, so only this gap can show that the old address was removed.
    const release = server.rehearsal.hold('GET geocoder/reverse');
    await context.setGeolocation({ latitude: 5.4141, longitude: 100.32875 });
    await phone.tap('Locate');
    await phone.expectText('N 5.4141 / E 100.32875');
    await expect(phone.page.getByText(/Jalan Kavrena/)).toHaveCount(0);
    release();
    await phone.expectText(/Jalan Kavrena/);
  });

  test('stays unchanged if the phone refuses its position', async ({ phone, context }) => {
    await phone.tap('Locate');
    await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
    // Withdrawn only after a successful attempt, so that there are a position and an address to
    // preserve.
    await context.clearPermissions();
    await phone.tap('Locate');
    await phone.expectToast(/Allow Zuvo to see/);
    await phone.expectText('N 3.139 / E 101.6869');
    await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
  });
});

for (const platform of ['android', 'ios'] as const) {
  test.describe(`a site on ${platform}`, () => {
    test.use({ client: 'journeys' });

    test('shows how accurate a position is, or why there is none', async ({ nativePhone }) => {
      const phone = await nativePhone(platform);
      await phone.signInAs('aminah', 'Entry Supervisor');
      await phone.tap('New Permit');

      phone.location = 'off';
      await phone.tap('Locate');
      await phone.expectToast(/Location is switched off/);
      phone.location = 'forbidden';
      await phone.tap('Locate');
      await phone.expectToast(/Allow Zuvo to see/);

      phone.location = 'on';
      // A position as rough as this is still shown, but with a hint to allow the precise location.
      phone.position.accuracy = 1900;
      await phone.tap('Locate');
      await phone.expectText(/Accurate to 1900 m only. Allow Zuvo the precise location/);
      // Rounded up: 7.4 is shown as 8 m, since 7 m would promise more than the phone has reported.
      phone.position.accuracy = 7.4;
      await phone.tap('Locate');
      await phone.expectText('Accurate to 8 m');
      await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
    });
  });
}
