import { expect, test } from './journey.ts';

test.use({ client: 'workbench' });

test('a message is seen although the screen that raised it is left at once', async ({ phone }) => {
  await phone.open();
  await phone.tap('theme');
  await phone.page.getByRole('button', { name: 'Success' }).evaluate((button: HTMLElement) => {
    button.click();
    history.back();
  });
  await phone.expectToast('Success');
  await expect(phone.page.locator('ion-toast .toast-wrapper')).toBeInViewport();
});
