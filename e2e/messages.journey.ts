import { test } from './journey.ts';

test.use({ client: 'workbench' });

test('a message is seen although the screen that raised it is left at once', async ({ phone }) => {
  await phone.open();
  await phone.tap('theme');
  await phone.button('Success').evaluate((button: HTMLElement) => {
    button.click();
    history.back();
  });
  await phone.expectToast('Success');
});
