import { test } from './journey.ts';

test.use({ client: 'workbench' });

test('shows a message although its screen is left at once', async ({ phone }) => {
  await phone.open();
  await phone.tap('theme');
  await phone.button('Success').evaluate((button: HTMLElement) => {
    button.click();
    history.back();
  });
  await phone.expectToast('Success');
});
