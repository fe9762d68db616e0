/*
 * Takes screenshots of the theme page at two text sizes and of its messages, for someone to look
 * at: nothing is compared, so a test fails only when a step can't be carried out.
 */
import { test } from './journey.ts';
test.use({ client: 'workbench' });
for (const [name, size] of [['100', '100%'], ['130', '130%']]) {
  test('shot ' + name, async ({ phone }) => {
    // Tall enough for the four strips below, 4 × 1150 = 4600. If the height logged at the end is
    // larger, the strips miss the bottom.
    await phone.page.setViewportSize({ width: 360, height: 4600 });
    await phone.open('theme');
    await phone.page.addStyleTag({ content: `html{font-size:${size} !important}` });
    await phone.page.waitForTimeout(500);
    const h = await phone.page.locator('main').evaluate((m) => m.getBoundingClientRect().height);
    const box = (y: number, height: number) => ({ clip: { x: 0, y, width: 360, height } });
    await phone.page.screenshot({ path: `/tmp/ground-t${name}a.png`, ...box(0, 1150) });
    await phone.page.screenshot({ path: `/tmp/ground-t${name}b.png`, ...box(1150, 1150) });
    await phone.page.screenshot({ path: `/tmp/ground-t${name}c.png`, ...box(2300, 1150) });
    await phone.page.screenshot({ path: `/tmp/ground-t${name}d.png`, ...box(3450, 1150) });
    console.log(h);
  });
}
test('messages', async ({ phone }) => {
  await phone.open('theme');
  for (const name of ['Failure', 'Success', 'Warning', 'Information', 'Question', 'Picture', 'Overlay']) {
    await phone.tap(name);
    await phone.page.waitForTimeout(500);
    await phone.page.screenshot({ path: `/tmp/ground-x${name}.png` });
    // These two stay open until answered, and would cover the next button.
    if (name === 'Question') await phone.tap('Cancel');
    if (name === 'Picture') await phone.tap('OK');
    await phone.page.waitForTimeout(700);
  }
});
