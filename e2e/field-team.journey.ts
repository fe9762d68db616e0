/*
 * Drives the field team page by itself in the workbench client, opened again before each test. It
 * covers two ways into the team: finding a registered user by identity number and photographing
 * them, and registering a person on site with an identity photo, certificates and a selfie.
 * Failures are staged on server.rehearsal just before the step that meets them, and stored photos
 * are found by name in server.world.files.
 */
import { expect, expectRequest, test } from './journey.ts';
import type { Phone } from './phone.ts';

test.use({ client: 'workbench' });
test.beforeEach(({ phone }) => phone.open('field-team'));

const KUMAR = '803101-14-5003';

/**
 * Returns as soon as the button is tapped. Callers have to wait for a result on the page
 * themselves.
 */
async function search(phone: Phone, identityNumber: string): Promise<void> {
  await phone.fill('Search NRIC/Passport No.', identityNumber);
  await phone.tap('Search members');
}

test('adds a user to the field team with a photo, once', async ({ phone }) => {
  await search(phone, KUMAR);
  await phone.expectText('Please select a member by taking a photo of their face.');
  await phone.photograph('Kumar a/l Rajan');
  await expect(phone.page.getByText('Selected Member(s)')).toBeVisible();
  await search(phone, KUMAR);
  await phone.expectText('Already in the team');

  await phone.tap('Remove Kumar a/l Rajan');
  await phone.tap('Cancel');
  // Cancelling must leave the member in the team, or there would be nothing to remove here.
  await phone.tap('Remove Kumar a/l Rajan');
  await phone.tap('Confirm');
  await expect(phone.page.getByText('Selected Member(s)')).toHaveCount(0);
  await phone.expectText('1. Kumar');
});

test("doesn't add the signed-in user or a role holder again", async ({ phone }) => {
  for (const identityNumber of ['800101-14-5000', '802101-14-5002']) {
    await search(phone, identityNumber);
    // The role text of the first round may still be on the page in the second, so the number is
    // awaited before it.
    await phone.expectText(identityNumber);
    await phone.expectText('Has another role in this work');
    await expect(phone.button(/^Take photo/)).toHaveCount(0);
  }
  await search(phone, 'X');
  await phone.expectText('No results found');
  // An empty search isn't reported as one without results: the message of the previous search has
  // to go.
  await search(phone, '');
  await expect(phone.page.getByText('No results found')).toHaveCount(0);
});

test('clears earlier results after a failed search', async ({ phone, server }) => {
  // The space at the end must not stop the number from matching.
  await search(phone, `${KUMAR} `);
  await phone.expectText('1. Kumar');
  server.rehearsal.refuse('GET users/team-member-by-ic-passport', 'The directory is closed');
  await search(phone, '801101-14-5001');
  await phone.expectToast('The directory is closed');
  await expect(phone.page.getByText('Kumar')).toHaveCount(0);
  // A failure isn't an answer, so the page may neither keep Kumar nor claim that nobody was found.
  await expect(phone.page.getByText('No results found')).toHaveCount(0);
});

test('adds no member without a stored photo', async ({ phone, server }) => {
  await search(phone, KUMAR);
  await phone.tap('Take photo: Kumar a/l Rajan');
  // A closed camera and a refused upload both leave the member unselected, and the photo can be
  // tried again after each.
  await phone.closeCamera();
  server.rehearsal.refuse('POST attachment', 'The photo store is full');
  await phone.photograph('Kumar a/l Rajan');
  await phone.expectToast('The photo store is full');
  await expect(phone.page.getByText('Selected Member(s)')).toHaveCount(0);
  await phone.photograph('Kumar a/l Rajan');
  await phone.expectText('Selected Member(s)');
});

test('registers a member on site, with certificates', async ({ phone, server }) => {
  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');

  // Fills in the certificate and takes its photo, but leaves the tap on Ok to the caller. A number
  // and a date aren't enough: Ok stays disabled until the photo is there.
  const register = async (number: string, expiry: string) => {
    await phone.choose('Register Certificate', 'Authorised Entrant');
    await phone.fill('Certificate No.', number);
    await phone.fill('Certificate Expiry Date', expiry);
    await expect(phone.button('Ok')).toBeDisabled();
    await phone.photograph('Take Certificate Photo');
  };
  // The user registers two certificates of the same type.
  await register('AE-1', '2020-12-31');
  await phone.expectText('The selected date has expired!');
  // An expired date only warns. Ok still accepts the certificate, and its date appears in the list
  // as 31/12/2020.
  await phone.tap('Ok');
  await phone.choose('Register Certificate', 'Authorised Entrant');
  await phone.tap('Cancel');
  await register('AE-2', '2030-02-01');
  await phone.tap('Ok');
  await phone.expectText('31/12/2020');

  // The certificate is removed even if its photo can't be deleted.
  server.rehearsal.refuse('DELETE attachment/by-url', 'The photo is locked');
  // Both certificates have a button of this name. The first belongs to AE-1, the one entered
  // first.
  await phone.button('Remove Authorised Entrant').first().click();
  await phone.tap('Confirm');
  await expect(phone.page.getByText('AE-1')).toHaveCount(0);
  // Relies on the files being listed in the order they were stored: the first .jpg is the photo of
  // AE-1.
  const photo = [...server.world.files.keys()].find((name) => name.endsWith('.jpg'));
  await expectRequest(server, 'DELETE attachment/by-url', { url: expect.stringContaining(photo!) });

  await phone.fill('Name', 'raj kumar');
  await phone.fill('NRIC/Passport', 'p-77');
  await phone.tap('Selfie');
  await phone.expectToast(
    'The onsite registration failed. Please complete the following data entry -, , no identity image.',
  );
  // The failed attempt moves the focus to the one entry that is missing.
  await expect(phone.button('Take photo: NRIC/Passport Photo')).toBeFocused();
  await phone.photograph('NRIC/Passport Photo');
  await phone.tap('Selfie');
  await phone.closeCamera();
  await phone.expectToast('The onsite registration failed. No photo captured...');
  // Closing the camera registers nobody but keeps the entries, so another tap on Selfie is enough.
  await phone.tap('Selfie');
  await phone.takePhoto();

  await phone.expectText('01/02/2030');
  await expect(phone.button('Add New Member')).toBeVisible();

  // Read before the next registration stores its own photos, as at(-1) would then give another
  // file.
  const selfie = [...server.world.files.keys()].at(-1)!;

  // Numbers are unique within the team. After a member was removed, the number can be registered again.
  await phone.tap('Add New Member');
  await phone.fill('Name', 'lim');
  // Counts as the same number as p-77 above: neither the case nor the hyphen makes it different.
  await phone.fill('NRIC/Passport', 'P77');
  await phone.photograph('NRIC/Passport Photo');
  await phone.tap('Selfie');
  await phone.expectToast('A person with the number P77 is already in the team');
  await phone.tap(/^Remove raj kumar$/i);
  await phone.tap('Confirm');
  await expectRequest(server, 'DELETE attachment/by-url', { url: expect.stringContaining(selfie) });
  // The refused registration is still filled in, so only the selfie has to be taken again.
  await phone.tap('Selfie');
  await phone.takePhoto();
  await expect(phone.button('Remove LIM')).toBeVisible();
});

test('keeps an unfinished registration while the other kind is shown, and after a cancelled question', async ({
  phone,
}) => {
  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');
  await phone.fill('Name', 'Raj');
  await phone.turnTo('Registered');
  await search(phone, KUMAR);
  await phone.photograph('Kumar a/l Rajan');
  await phone.turnTo('On-Site');
  await phone.tap('Cancel New Member');
  await phone.expectText('you will lose your data entry');
  // A button name matches on a part of it, so "Cancel" would also find "Cancel New Member" behind
  // the alert. The search is therefore limited to the alert.
  await phone.page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).click();
  await expect(phone.field('Name')).toHaveValue('Raj');
  await phone.tap('Cancel New Member');
  await phone.tap('Confirm');
  await phone.tap('Add New Member');
  await expect(phone.field('Name')).toHaveValue('');
});

test('fits long names on the screen', async ({ phone }) => {
  await phone.tap('Copy');
  await phone.expectText('No photo');
  // The scroll width exceeds the client width as soon as something sticks out sideways, so equal
  // numbers mean that everything fits.
  const width = await phone.page
    .locator('ion-content .content')
    .evaluate((main) => [main.scrollWidth, main.clientWidth]);
  expect(width[0]).toBe(width[1]);
});
