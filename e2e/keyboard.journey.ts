import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';
import type { Phone } from './phone.ts';

test('lets a user sign in and open a permit with the keyboard alone, including the camera', async ({
  phone,
  page,
  server,
}) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  const { keyboard } = page;
  /** Moves the focus with the Tab key to the element with this role and name. */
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
  // After a refusal, the focus is where it was.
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

/** Presses a button with the keyboard. */
async function press(phone: Phone, name: string): Promise<void> {
  await phone.settled();
  await phone.button(name).first().press('Enter');
}

test('offers to choose an image with the keyboard if there is no camera', async ({ phone, page }) => {
  await page.addInitScript(() => (navigator.mediaDevices.enumerateDevices = async () => []));
  await phone.open('landing-cs');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await expect(phone.button('Choose image')).toBeFocused();
  const image = { name: 'face.png', mimeType: 'image/png', buffer: await page.screenshot() };
  await phone.chooseFile(() => press(phone, 'Choose image'), image);
  await phone.expectPath('/tabs/es-landing');
});

test('moves the focus to what replaces the button after a declaration or a photo', async ({
  phone,
  server,
}) => {
  const standBy = { SSKL_approve_date: undefined, personal_protective_image_url: '' };
  const { number } = confinedSpacePermit(server.world, 'filled in', { standBy });
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(number);
  await phone.tap('Edit Permit');
  await press(phone, 'SSKL Confirmation');
  await press(phone, 'Agree');
  await expect(phone.button('SSKL Confirmation Agreed')).toBeFocused();

  await press(phone, 'Take photo: Personal Protective Equipment (AE)');
  await phone.takePhoto();
  await expect(phone.button('See photo: Personal Protective Equipment (AE)')).toBeFocused();
});

test('moves the focus to the "Clear" button after a choice from a list', async ({ phone }) => {
  const order = 'LOR / REKTO / ZAV / ZIR / Order No';
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.choose('Project Category', 'Dalvo');
  await phone.fill(order, '4101');
  await press(phone, `Search ${order}`);
  await press(phone, 'LOR-2026-4101');
  await expect(phone.button(`Clear ${order}`)).toBeFocused();
});

test('moves the focus to the area around a button that is disabled after an exit or a conflict', async ({
  phone,
  server,
}) => {
  const around = phone.page.locator(':focus > button:disabled');
  const { number } = confinedSpacePermit(server.world, 'entered');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(number);
  await press(phone, 'AE Exited');
  await press(phone, 'Submit');
  await expect(around).toHaveText('AE Exited');

  const { _id, permit_forms } = highRiskPermit(server.world, 'requested');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.open(`modalpopup?permitId=${_id}`);
  await phone.tick('Confirm');
  const work = permit_forms.permit_form_work_type_high_risk!;
  work['form_segment_digging_trenching'] = { digging_more_one_and_half_meter_selected: true };
  await press(phone, 'Submit');
  await phone.expectToast('This has changed');
  await expect(around).toHaveText('Submit');
});
