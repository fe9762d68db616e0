import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';
import type { Phone } from './phone.ts';

const SCREENS = [
  [360, 740, '200%'],
  [360, 640, '130%'],
  [320, 568, '200%'],
] as const;

const ENTRANTS = ['person-kumar', 'person-jamal', 'person-devi'];
const BAD_AIR = 'Gas reading out of safe range!';

/** Five dangers. */
const DANGERS = {
  ae: ENTRANTS,
  gasTest: { first_intake_oxygen: 16.5, second_carbon_monoxide: 40, PGD_calibration_expiry_date: 0 },
};

async function resize(phone: Phone, [width, height, type]: (typeof SCREENS)[number]): Promise<void> {
  await phone.page.setViewportSize({ width, height });
  await phone.page.evaluate((type) => (document.documentElement.style.fontSize = type), type);
}

for (const [loginId, role, progress, field] of [
  ['noraini', 'Permit Issuer', 'submitted', 'Comments'],
  ['aminah', 'Entry Supervisor', 'approved', 'Saya memahami'],
] as const) {
  test(`shows the dangers and the buttons to the ${role} at once, and leaves room for the fields`, async ({
    phone,
    server,
  }) => {
    const permit = confinedSpacePermit(server.world, progress, DANGERS);
    for (const entrant of permit.permit_forms.permit_form_work_type_confined_space!.form_segment_ae!) {
      entrant.is_healthy = false;
    }
    await phone.signInAs(loginId, role);
    await phone.openPermit(permit.number);
    const bar = phone.page.locator('.staying');
    await expect(bar).toBeVisible();
    for (const screen of SCREENS) {
      await resize(phone, screen);
      await expect(bar).toBeInViewport({ ratio: 1 });
      await expect(bar.getByText(BAD_AIR)).toBeInViewport();
      const { height } = (await bar.boundingBox())!;
      const content = (await phone.page.locator('ion-content').boundingBox())!;
      expect(height / content.height).toBeLessThan(0.75);
      // All dangers can be read.
      const last = bar.getByText('Devi a/p Suresh: Unhealthy');
      await last.scrollIntoViewIfNeeded();
      await expect(last).toBeInViewport();
      await phone.field(field).click();
    }
  });
}

test('shows the dangers, the question and its buttons at once, and where the focus is', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'entered', DANGERS);
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.button('AE Exited').first().click();
  const question = phone.page.getByRole('alertdialog');
  // Once it is open, it has the focus.
  await expect(question.or(question.locator('*')).and(phone.page.locator(':focus'))).toHaveCount(1);
  for (const screen of SCREENS) {
    await resize(phone, screen);
    await expect(question.getByText(BAD_AIR)).toBeInViewport();
    await expect(question.getByText('Kumar a/l Rajan')).toBeInViewport({ ratio: 1 });
    for (const name of ['Submit', 'Cancel']) {
      await phone.page.keyboard.press('Tab');
      const button = question.getByRole('button', { name });
      await expect(button).toBeInViewport({ ratio: 1 });
      await expect(button).toHaveCSS('outline-style', 'solid');
    }
  }
});

test('lets an entrant declare to be unhealthy in large type', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  for (const screen of SCREENS) {
    await resize(phone, screen);
    const { x, width } = (await phone.button('Unhealthy').boundingBox())!;
    expect(x + width).toBeLessThan(screen[0]);
  }
});
