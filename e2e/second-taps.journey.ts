/*
 * Playwright journeys that check which taps the client ignores, and which it accepts, when the
 * screen changes under the user's finger. `tapAt` is installed in the browser page as the global
 * `tap`, and code inside `page.evaluate` calls it with coordinates that `middleOf` or a bounding
 * box supplied. It returns the text of the control that got the click, so an empty string means
 * that the tap had no effect. The coordinates stay fixed while the screen changes, which is what
 * makes a later tap land on something else. Records are prepared in `server.world` before the
 * screen that shows them is opened.
 */
import type { Locator } from '@playwright/test';
import { complianceChecklist, siteChecklist } from '../permit-server/demo/checklists.ts';
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import type { World } from '../permit-server/world.ts';
import { expect, expectRequest, test } from './journey.ts';

/** Taps a point of the screen, and returns the text of the control that receives the tap. */
function tapAt(x: number, y: number): string {
  // The topmost element at this moment gets the tap, so a dialog that has opened since the point
  // was measured receives it instead of the control below.
  const target = document.elementFromPoint(x, y)!;
  let pressed: Element | null = null;
  // Looks up the control while the click is on its way down, before handlers on the target can
  // remove it from the document. A click that is stopped at the window never gets here, and
  // `pressed` stays null.
  const notice = () => (pressed = target.closest('button, a, label, ion-backdrop'));
  document.addEventListener('click', notice, { capture: true, once: true });
  const finger = { clientX: x, clientY: y, pointerId: 17, bubbles: true, cancelable: true, composed: true };
  // A disabled button gets no click.
  const types = ['pointerdown', 'pointerup', ...(target.matches(':disabled') ? [] : ['click'])];
  for (const type of types) target.dispatchEvent(new PointerEvent(type, finger));
  // `once` removes the listener only after a click has arrived. Without this line, an ignored tap
  // would leave its listener behind.
  document.removeEventListener('click', notice, { capture: true });
  // TypeScript doesn't see the assignment inside `notice` and would take `pressed` for null here,
  // hence the cast.
  const control = pressed as Element | null;
  // A control without text, such as a backdrop, gives its tag name, so that an empty string stays
  // reserved for "no control was clicked".
  return control ? control.textContent.trim() || control.localName : '';
}

/**
 * Only `var` adds a property to the type of `globalThis`. This declares the type alone; the hook
 * below supplies the function in the page.
 */
declare global {
  var tap: typeof tapAt;
}

// The page gets the source text of `tapAt`, and runs it again in each new document. The function
// therefore can't use imports or other variables of this module.
test.beforeEach(({ context }) => context.addInitScript(`globalThis.tap = ${tapAt}`));

/** The point at which a tap hits the control. */
async function middleOf(control: Locator): Promise<[x: number, y: number]> {
  await expect(control).toBeEnabled();
  // A trial click scrolls the control into view and waits until it is still and uncovered, but
  // doesn't press it. The box has to be read afterwards, or it could describe a place that the
  // control then leaves.
  await control.click({ trial: true });
  const { x, y, width, height } = (await control.boundingBox())!;
  // A box at 20, 100 with a size of 120 by 40 gives the point 80, 120.
  return [x + width / 2, y + height / 2];
}

interface Screen {
  user: string;
  role: string;
  module: string;
  /** Prepares the record, and returns the screen's path. */
  path: (world: World) => string;
  /**
   * Texts of the controls to test. They are tried one at a time, each on a freshly opened screen.
   */
  taps: string[];
}

const SCREENS: Record<string, Screen> = {
  'a list of permits': {
    user: 'ismail',
    role: 'Supervisor',
    module: 'landing-hr',
    path: (world) => {
      for (let permits = 0; permits < 4; permits++) highRiskPermit(world, 'requested');
      return 'supervisor';
    },
    taps: ['Cancel Permit', 'Exit'],
  },
  'a permit to decide on': {
    user: 'noraini',
    role: 'Permit Issuer',
    module: 'landing-hr',
    path: (world) => `modalpopup?permitId=${highRiskPermit(world, 'submitted')._id}`,
    taps: ['Approve', 'Back'],
  },
  'a checklist to decide on': {
    user: 'ismail',
    role: 'Supervisor',
    module: 'landing-ss',
    path: (world) => `tabs-ss/supervisor-ss-approved?checklistId=${siteChecklist(world, 'submitted')._id}`,
    taps: ['Checklist Approved', 'Close'],
  },
  'a health declaration': {
    user: 'kumar',
    role: 'Authorised Entrant',
    module: 'landing-cs',
    path: (world) => `tabs/ae-health?permitId=${confinedSpacePermit(world, 'requested')._id}`,
    taps: ['Healthy', 'Unhealthy'],
  },
  'running work': {
    user: 'aminah',
    role: 'Entry Supervisor',
    module: 'landing-cs',
    path: (world) => `tabs/es-main?permitId=${confinedSpacePermit(world, 'entered')._id}`,
    taps: ['AE Exited', 'Home'],
  },
};

// The key of a screen only serves as the end of the test's title.
for (const [name, { user, role, module, path, taps }] of Object.entries(SCREENS)) {
  test(`ignores further taps on the same spot: ${name}`, async ({ phone, server }) => {
    // On a small screen, the buttons of most questions are where the user has tapped.
    await phone.page.setViewportSize({ width: 320, height: 568 });
    await phone.signInAs(user, role, module);
    // The record is made once per test, so the second control is tapped on the same record as the
    // first.
    const address = path(server.world);
    for (const tapped of taps) {
      // Opening the address again clears away whatever the previous control's taps have brought
      // up.
      await phone.open(address);
      const control = phone
        .button(tapped)
        .or(phone.page.locator('label', { hasText: tapped }))
        .first();
      const pressed = await phone.page.evaluate(
        async ([x, y]) => {
          const first = tap(x, y);
          const others: string[] = [];
          // The further taps follow about 600, 1200 and 1800 ms after the first, at the same
          // point.
          for (let taps = 0; taps < 3; taps++) {
            await new Promise((resolve) => setTimeout(resolve, 600));
            others.push(tap(x, y));
          }
          // Ignored taps and repeats of the first control are dropped: "Approve", "", "Approve",
          // "" becomes just "Approve". The text of any other control stays in the list and fails
          // the test.
          return [first, ...others.filter((other) => other && other !== first)];
        },
        await middleOf(control),
      );
      expect(pressed).toEqual([expect.stringContaining(tapped)]);
    }
  });
}

test('ignores a third tap on "Next" if the second was on the disabled button', async ({ phone, server }) => {
  const { _id } = siteChecklist(server.world, 'described');
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.open(`tabs-ss/requester-ss-member?checklistId=${_id}`);
  await phone.choose('Division', 'Network Operations');
  await phone.choose('Region', 'North');
  await phone.find('Supervisor', 'Ismail', /^Ismail/);
  const pressed = await phone.page.evaluate(
    async ([x, y]) => {
      const button = document.elementFromPoint(x, y) as HTMLButtonElement;
      const first = tap(x, y);
      // The second tap has to meet the disabled button, for which `tap` sends no click and returns
      // an empty string.
      while (!button.disabled) await new Promise((resolve) => setTimeout(resolve));
      const second = tap(x, y);
      // The button leaves the document when the next screen replaces it. The third tap, 300 ms
      // later, hits what is now at that point.
      while (button.isConnected) await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve, 300));
      return [first, second, tap(x, y)];
    },
    await middleOf(phone.button('Next')),
  );
  expect(pressed).toEqual(['Next', '', '']);
  await phone.expectPath('/tabs-ss/requester-ss-add-member');
});

test('ignores a second tap beside an enlarged photo', async ({ phone, server }) => {
  const { number } = highRiskPermit(server.world, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(number);
  await phone.tick('Approve');
  // Measured before the photo opens, because the viewer then covers the button and the trial click
  // would not get through.
  const [x, y] = await middleOf(phone.button('Submit'));
  await phone.tap('See photo: SSKA Confirmation');
  const viewer = phone.page.locator('ion-modal');
  await viewer.locator('ion-backdrop').click({ position: { x, y } });
  await expect(viewer).toHaveCount(0);
  // With the viewer gone, "Submit" is at this point again, and a tap there must not send the
  // decision.
  expect(await phone.page.evaluate(([x, y]) => tap(x, y), [x, y])).toBe('');
});

test('ignores a second tap beside the first on what a dialog has covered', async ({ phone, server }) => {
  const { _id } = complianceChecklist(server.world, 'described');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-stop?id=${_id}`);
  await phone.tap('Stop Work');
  const pressed = await phone.page.evaluate(
    async ([x, y]) => {
      const wait = (duration: number) => new Promise((resolve) => setTimeout(resolve, duration));
      // Taps 20 pixels above and 20 below the first point. Two ignored taps join to an empty
      // string.
      const around = () => [-20, 20].map((offset) => tap(x, y + offset)).join('');
      const first = tap(x, y);
      await wait(100);
      const soon = around();
      await wait(600);
      const later = around();
      await wait(1300);
      return [first, soon, later, around()];
    },
    await middleOf(phone.button('Cancel')),
  );
  // The pairs of taps come about 100, 700 and 2000 ms after the first tap. The first two pairs
  // must be ignored, whereas the last must reach a control again.
  expect(pressed).toEqual(['Cancel', '', '', expect.stringContaining('Excavation')]);
});

test('ignores taps for half a second on a row that has moved under the finger', async ({ phone, server }) => {
  // The permit created second is the one listed above the other, so its removal moves the other
  // one up.
  const [below, above] = [1, 2].map(() => highRiskPermit(server.world, 'submitted'));
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  const spot = await middleOf(phone.button(new RegExp(`^${above.number}: `)));
  decideAsUsual(server.world, above, 'rejected');
  await phone.putAway();
  // Not awaited yet: the page has to be watching the row before `takeOut` lets the client go on.
  const taps = phone.page.evaluate(async ([x, y]) => {
    const before = document.elementFromPoint(x, y)!;
    while (before.isConnected) await new Promise(requestAnimationFrame);
    const atOnce = tap(x, y);
    await new Promise((resolve) => setTimeout(resolve, 600));
    // 600 ms is just beyond the half second in which taps are ignored, so this one opens the
    // permit that has moved up.
    return { atOnce, later: tap(x, y) };
  }, spot);
  await phone.takeOut();
  expect(await taps).toEqual({ atOnce: '', later: expect.stringMatching(/\w/) });
  await phone.expectText(below.number);
  await phone.expectPath('/modalpopup');
});

test("accepts a second tap at once on a control that hasn't moved", async ({ phone, server }) => {
  const { number } = highRiskPermit(server.world, 'requested');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.openPermit(number);
  const answer = await middleOf(phone.page.locator('label', { hasText: 'Confirm' }));
  // Reads the box directly, since `middleOf` would wait until the button is enabled. Both places
  // are known before the first tap, so nothing delays the second.
  const { x, y } = (await phone.button('Submit').boundingBox())!;
  await phone.page.evaluate(
    async ([x, y, submitX, submitY]) => {
      tap(x, y);
      // Lets the page render one frame between the two taps, and no more.
      await new Promise((shown) => requestAnimationFrame(() => setTimeout(shown)));
      tap(submitX, submitY);
    },
    [...answer, x + 9, y + 9] as const,
  );
  await expectRequest(server, 'POST permit/review-permit-request');
  await phone.expectPath('/supervisor');
});

test('accepts taps on buttons that stop work, and on the confirmation, as soon as they appear', async ({
  phone,
  server,
}) => {
  const { number } = highRiskPermit(server.world, 'approved');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  const tapOnceThere = (selector: string) =>
    phone.page.evaluate(async (selector) => {
      const box = () => document.querySelector(selector)?.getBoundingClientRect();
      // A missing button gives undefined and one without a layout gives 0; both keep the loop
      // waiting for the next frame.
      while (!box()?.width) await new Promise(requestAnimationFrame);
      const { x, y } = box()!;
      return tap(x + 9, y + 9);
    }, selector);
  // The watch starts before the permit opens, so that the tap comes within a frame of the button's
  // appearance.
  const stopped = tapOnceThere('button.stops-work');
  await phone.openPermit(number);
  expect(await stopped).toBe('Terminate Permit');
  const confirmed = tapOnceThere('ion-alert .danger-button');
  await phone.closeCamera();
  expect(await confirmed).toBe('Confirm');
});
