import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';

test('a user signs in and opens a permit by keyboard alone, camera included', async ({
  phone,
  page,
  server,
}) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  const { keyboard } = page;
  /** Goes on to what has this name, as a screen reader says it. */
  const goTo = async (role: 'button' | 'link' | 'textbox' | 'combobox', name: string | RegExp) => {
    const named = page.getByRole(role, { name });
    await expect(named.first()).toBeVisible();
    const wanted = named.and(page.locator(':focus'));
    for (let steps = 0; !(await wanted.count()); steps++) {
      expect(steps, `${name} can't be reached`).toBeLessThan(30);
      await keyboard.press('Tab');
    }
  };

  await phone.open();
  await goTo('link', /^Confined Space/);
  await keyboard.press('Enter');
  await expect(page).toHaveTitle('Confined Space');
  await expect(page.getByRole('heading', { name: 'Confined Space' })).toBeFocused();

  await goTo('combobox', 'Role');
  await keyboard.type('Entry S');
  await goTo('textbox', 'Login ID');
  await keyboard.type('aminah');
  await goTo('textbox', 'Password');
  await keyboard.type('wrong');
  await goTo('button', 'Login');
  await keyboard.press('Enter');
  // Whoever was refused goes on where he was.
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(phone.button('Login')).toBeFocused();
  await keyboard.press('Shift+Tab');
  await keyboard.press('Shift+Tab');
  await keyboard.type('Zuvo123');
  await goTo('button', 'Login');
  await keyboard.press('Enter');

  await expect(phone.button('Take photo')).toBeFocused();
  await goTo('button', 'Close camera');
  await goTo('button', 'Take photo');
  await expect(page.locator('pwa-camera video')).toHaveJSProperty('readyState', 4);
  await keyboard.press('Enter');
  await expect(phone.button('Use photo')).toBeFocused();
  await keyboard.press('Enter');

  await expect(page).toHaveTitle('Entry Supervisor');
  await expect(page.getByRole('heading', { name: 'Entry Supervisor' })).toBeFocused();
  await goTo('button', new RegExp(`^${number}`));
  await keyboard.press('Enter');
  await goTo('button', /^ES: /);
  await keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'ES Details' })).toBeFocused();
  await goTo('button', 'Close');
  await keyboard.press('Enter');
  await expect(phone.button(/^ES: /)).toBeFocused();
});
