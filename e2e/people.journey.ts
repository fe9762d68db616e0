/*
 * Drives the workbench client through the screens that pick, check and show people, and compares
 * what appears with what the permit server knows. Each test opens a screen by name and then acts
 * through `phone`. Where a test needs a special person, a failed face check, or a slow or refused
 * answer, it sets that on `server` before the step that sends the request. The search test also
 * reads back the requests that the server received, so it checks what was asked as well as what is
 * shown.
 */
import type { PermitServer } from '../permit-server/server.ts';
import { expect, received, test } from './journey.ts';

test.use({ client: 'workbench' });

test('selects one person with one tap, or several with a tap each', async ({ phone }) => {
  await phone.open('pi-modal');
  await phone.tap('One');
  await phone.expectText('Select Team Member');
  await phone.tap(/^Chong/);
  await phone.expectText('Chosen: chong');

  await phone.tap('Three');
  await phone.expectText('Select 3 Team Member');
  // Five taps for three places: Aminah, Bala and Chong fill them, Devi is the fourth, and the
  // second tap on Bala deselects him. The expected "devi, chong" means that a tap on a full list
  // isn't refused but pushes out Aminah, the earliest choice.
  for (const name of [/^Aminah/, /^Bala/, /^Chong/, /^Devi/, /^Bala/]) await phone.tap(name);
  await phone.tap('Done');
  await phone.expectText('Chosen: devi, chong');
});

test("checks a contractor's member by face; takes a selfie of a member who is registered by hand", async ({
  phone,
  server,
}) => {
  await phone.open('member-picker');
  const pick = async () => {
    await phone.fill('Member', 'kumar');
    await phone.tap('Search Member');
    await phone.tap(/^Kumar/);
    await phone.tap('Open camera');
    await phone.takePhoto();
  };
  server.world.knowsFaces = false;
  await pick();
  await phone.expectToast('Authentication failed: Face recognition failed');
  await phone.expectText('Nobody');
  server.world.knowsFaces = true;
  await pick();
  await phone.expectText('person-kumar');
  await phone.tap('Clear Member');

  await phone.tap('Manually register member');
  await expect(phone.button('Take photo: Selfie')).toBeDisabled();
  await phone.fill('NRIC/Passport No.', 'p-77 a');
  await phone.photograph('Selfie');
  // The typed "p-77 a" must arrive as "P77A": capitals, without the hyphen and the space.
  await phone.expectText(/"_id":"P77A","image_url":"http/);
});

test("doesn't offer exempt people, and keeps them in the screen's list", async ({ phone }) => {
  await phone.open('pi-modal');
  await phone.tap('Nobody left');
  await phone.expectText('Everyone found already has a role in this work');
  await phone.tap('Done');
  await phone.tap('One, without Aminah');
  await phone.expectText('Devi');
  // Counting comes after Devi is visible, because a count of 0 would also pass while the list is
  // still empty.
  await expect(phone.page.getByText('Aminah binti Yusof')).toHaveCount(0);
  await phone.tap('Done');
  await phone.tap('One');
  await phone.tap(/^Aminah/);
  await phone.expectText('Chosen: aminah');
});

test('shows on the profile card who is working, or who holds a role in a permit', async ({ phone }) => {
  // On a low screen, the card takes less room.
  await phone.page.setViewportSize({ width: 360, height: 600 });
  await phone.open('profile');
  await phone.expectText('Entry Supervisor');
  const name = phone.page.getByText('AMINAH BINTI YUSOF', { exact: true });
  expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  await phone.tap('Certificates');
  await phone.expectText('Field Team Profile');
  await phone.expectText('Expiry Date: 01-02-2024');
  await phone.expectText('Status: Not Valid');
  await phone.tap('Close');
});

test('shortens a long name, but never the role and the login ID', async ({ phone, server }) => {
  const aminah = server.world.people.find(({ username }) => username === 'aminah')!;
  aminah.full_name = 'Aminah Nur Syahirah binti Muhammad Yusof Shah';
  await phone.open('profile');
  for (const [width, type] of [
    [360, '100%'],
    [320, '130%'],
  ] as const) {
    await phone.page.setViewportSize({ width, height: 740 });
    await phone.page.evaluate((type) => (document.documentElement.style.fontSize = type), type);
    for (const text of ['Entry Supervisor', 'aminah']) {
      // A ratio of 1 demands the whole text on screen, so a clipped one fails. The exact match
      // keeps "aminah" from also finding the full name.
      await expect(phone.page.getByText(text, { exact: true }).first()).toBeInViewport({ ratio: 1 });
    }
  }
});

test("shows an icon if a face can't be loaded", async ({ phone }) => {
  await phone.page.route('**/assets/icon.svg', (photo) => photo.abort());
  await phone.open('profile');
  const farid = phone.page.locator('app-profile', { hasText: 'Farid' });
  await expect(farid.locator('app-face ion-icon')).toBeVisible();
  await expect(farid.locator('img')).toHaveCount(0);
});

test('shows the results of the latest field-team search', async ({ phone, server }) => {
  await phone.open('profile');
  await phone.tap('Search');
  await phone.expectText('Authorised Gas Tester: Valid');

  const release = server.rehearsal.hold('GET users/field-team-members');
  // Typing letter by letter must still send a single search, for "kumar". The `undefined` before
  // it is the search without a name.
  await phone.field('Search by name').pressSequentially('kumar');
  await expect.poll(() => searches(server)).toEqual([undefined, 'kumar']);
  await phone.fill('Search by name', 'devi ');
  await phone.expectText('Devi a/p Suresh');
  // Listening starts before the release, or the response could slip by. Only once Kumar's late
  // answer has arrived does his absence show that it didn't replace Devi's.
  const late = phone.page.waitForResponse(/full_name=kumar/);
  release();
  await late;
  await expect(phone.page.getByText('Kumar')).toHaveCount(0);
  await phone.fill('Search by name', 'nobody');
  await phone.expectText('No results found');

  server.rehearsal.refuse('GET users/field-team-members', 'The directory is closed');
  await phone.fill('Search by name', 'siti');
  await phone.expectToast('The directory is closed');
  await phone.tap('Not loaded. Try again');
  await phone.expectText('Siti Nur Aisyah');
  await expect(phone.page.getByText('Devi')).toHaveCount(0);
  expect(searches(server)).toEqual([undefined, 'kumar', 'devi', 'nobody', 'siti', 'siti']);
});

const searches = (server: PermitServer) =>
  received(server, 'GET users/field-team-members').map(({ query }) => query['full_name']);
