import { expect, received, test } from './journey.ts';

test.use({ client: 'workbench' });

const LEVELS = { one: 'Distribution Network', two: 'Grid Maintenance', four: 'Generation' };

test('a division with one level leads to its issuers, whom a tap calls', async ({ phone, server }) => {
  await phone.page.addInitScript(() => {
    window.open = (address) => ((document.title = `${address}`), null);
  });
  await phone.open('division-cascade');
  await phone.choose('Division', LEVELS.one);
  await phone.choose('Region', 'North Region');
  await phone.choose('Permit Issuer', 'Noraini binti Zakaria - noraini');
  await phone.expectText('0198765432');
  await phone.tap('Call Noraini binti Zakaria');
  await expect(phone.page).toHaveTitle('tel:0198765432');

  expect(
    received(server, 'GET user-role-eligibility/eligible-permit-issuers').map(({ query }) => query),
  ).toEqual([{ administrative_division_id: 'state-1', division_value_id: 'v1', permit_type: '1' }]);
});

test('a choice clears what lies below it, and its number', async ({ phone }) => {
  await phone.open('division-cascade');
  await phone.choose('Division', LEVELS.four);
  for (const [level, value] of [
    ['Zone', 'Zone A'],
    ['Area', 'A North'],
    ['Team', 'A North Team'],
    ['Crew', 'Crew 2'],
    ['Permit Issuer', 'Noraini binti Zakaria - noraini'],
  ])
    await phone.choose(level, value);
  await phone.expectText('Contact No.');
  await phone.tap('Keep');

  await phone.choose('Area', 'Select');
  await expect(phone.field('Zone')).toHaveValue('a1');
  for (const below of ['Team', 'Crew', 'Permit Issuer']) {
    await expect(phone.field(below)).toBeDisabled();
    await expect(phone.field(below)).toHaveValue('');
  }
  await expect(phone.page.getByText('Contact No.')).toHaveCount(0);

  await test.step('an earlier choice is taken over with all its levels', async () => {
    await phone.choose('Division', LEVELS.two);
    await phone.tap('Copy');
    await expect(phone.field('Crew')).toHaveValue('e2');
    await expect(phone.field('Permit Issuer')).toHaveValue('pi2');
    await phone.expectText('Contact No.');
  });
});

test('an answer for a division that was changed meanwhile is dropped', async ({ phone, server }) => {
  await phone.open('division-cascade');
  const answer = server.rehearsal.hold('GET divisions/d4');
  await phone.choose('Division', LEVELS.four);
  await phone.choose('Division', LEVELS.two);
  await phone.choose('State', 'Kedah');
  const late = phone.page.waitForResponse('**/divisions/d4');
  answer();
  await late;
  await phone.choose('Station', 'Kulim');
  await phone.choose('Permit Issuer', 'Noraini binti Zakaria - noraini');
  await expect(phone.field('State')).toHaveValue('w1');
});

test('a failed list can be asked for again', async ({ phone, server }) => {
  server.rehearsal.refuse('GET divisions/d1', 'Divisions are being reorganised');
  await phone.open('division-cascade');
  await phone.choose('Division', LEVELS.one);
  await phone.expectToast('Divisions are being reorganised');
  await phone.tap('Not loaded. Try again');
  await phone.choose('Region', 'South Region');
});

test.describe('the site', () => {
  test('is found, moves with the next fix, and then has no old address', async ({
    phone,
    server,
    context,
  }) => {
    await phone.open('site-location');
    await phone.tap('Locate');
    await expect(phone.field('Coordinate')).toHaveValue('N 3.139 / W 101.6869');
    await expect(phone.field('Address')).toHaveValue(/Kuala Lumpur/);
    await expect(phone.page.getByAltText('Site')).toBeVisible();
    await phone.expectText('Demo map');

    const answer = server.rehearsal.hold('GET geocoder/reverse');
    await context.setGeolocation({ latitude: 5.4141, longitude: 100.32875 });
    await phone.tap('Locate');
    await expect(phone.field('Coordinate')).toHaveValue('N 5.4141 / W 100.32875');
    await expect(phone.field('Address')).toHaveValue('');
    answer();
    await expect(phone.field('Address')).not.toHaveValue('');
  });

  test('stays as it was when the phone refuses its position', async ({ phone, context }) => {
    await phone.open('site-location');
    await phone.tap('Locate');
    await expect(phone.field('Address')).toHaveValue(/Kuala Lumpur/);
    await context.clearPermissions();
    await phone.tap('Locate');
    await phone.expectToast('User denied Geolocation');
    await expect(phone.field('Coordinate')).toHaveValue('N 3.139 / W 101.6869');
    await expect(phone.field('Address')).toHaveValue(/Kuala Lumpur/);
  });
});
