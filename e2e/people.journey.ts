import { expect, test } from './journey.ts';

test.use({ client: 'workbench' });

test('one person is chosen with one tap, several with a tap each', async ({ phone }) => {
  await phone.open('pi-modal');
  await phone.tap('One');
  await phone.expectText('Select Team Member');
  await phone.tap('Chong Wei');
  await phone.expectText('Chosen: chong');

  await phone.tap('Three');
  await phone.expectText('Select 3 Team Member');
  for (const name of ['Aminah', 'Bala', 'Chong', 'Devi', 'Bala']) await phone.tap(new RegExp(name));
  await phone.page.screenshot({ path: '/tmp/people-picker.png' });
  await phone.tap('Done');
  await phone.expectText('Chosen: devi, chong');
});

test('exempt people are not offered, and stay in the list of the screen', async ({ phone }) => {
  await phone.open('pi-modal');
  await phone.tap('Nobody left');
  await phone.expectText('No items found');
  await phone.tap('Done');
  await phone.tap('One, without Aminah');
  await phone.expectText('Devi');
  await expect(phone.page.getByText('Aminah binti Yusof')).toHaveCount(0);
  await phone.tap('Done');
  await phone.tap('One');
  await phone.tap(/Aminah/);
  await phone.expectText('Chosen: aminah');
});
