import { expect } from './journey.ts';
import type { Phone } from './phone.ts';

/** Fills in what is missing in a form, by tapping the message about it, until the form can be submitted. */
export async function completeForm(phone: Phone): Promise<void> {
  const missing = phone.page.locator('app-missing button');
  for (let taps = 0; await missing.count(); taps++) {
    const text = await missing.innerText();
    expect(taps, text).toBeLessThan(20);
    await missing.click();
    await expect(missing).not.toBeFocused();
    // Some fields are hidden, and drawn by their labels.
    const place = phone.page.locator('label:has(:focus), :focus').first();
    await expect(place, text).toBeInViewport({ ratio: 1 });
    await answer(phone);
    await phone.settled();
    // Waits until the position is found or the photo is stored.
    await expect(phone.page.locator('.missing:disabled')).toHaveCount(0);
    await phone.settled();
  }
  await expect(phone.button(/^(Next|Submit)$/)).toBeEnabled();
}

/** Fills in the focused field, or takes its photo. */
async function answer(phone: Phone): Promise<void> {
  const focused = phone.page.locator(':focus');
  const type = await focused.evaluate((field: HTMLInputElement) => field.type);
  if (type === 'select-one')
    await focused.selectOption({ index: (await focused.locator('option').count()) - 1 });
  else if (type === 'radio' || type === 'checkbox') {
    // The message must not lead to a field that is already filled in.
    await expect(focused).not.toBeChecked();
    const hasChecklist = (await focused.getAttribute('id')) === 'towerChecklist-box';
    await focused.press('Space');
    if (!hasChecklist) return;
    await phone.tick('Certify by Requestor');
    await phone.tap('Comply');
  } else if (type === 'date') await focused.fill('2035-03-31');
  else if (type === 'text' || type === 'tel') await focused.fill('17');
  else {
    const isPhoto = /^Take photo/.test((await focused.getAttribute('aria-label')) ?? '');
    await focused.click();
    if (!isPhoto) return;
    const source = phone.button('Camera');
    await source.or(phone.page.locator('pwa-camera')).waitFor();
    if (await source.isVisible()) await source.click();
    await phone.takePhoto();
  }
}
