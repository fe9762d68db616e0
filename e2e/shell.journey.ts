/*
 * Playwright journeys through what surrounds the roles' own screens: start and navigation, the
 * update screen, push messages, the feedback prompt and the upload of offline permits. The tests
 * act through `phone` or the browser page, while `server` plays the back end. Its `world` holds
 * the records and the current release, and its `rehearsal` delays or refuses a named request,
 * which has to be arranged before that request is answered. `received` and `expectRequest` then
 * show what the client has sent. The tests of the update screen share `ACCEPTED`, `APPROVED` and
 * `restartOutdated`.
 */
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { capturedConfinedSpace } from '../src/testing/offline-permits.ts';
import { MORNING, expect, expectRequest, received, test } from './journey.ts';
import { openWith } from './offline.ts';
import type { Phone } from './phone.ts';

test('shows the home screen first, and preloads the others', async ({ phone, page }) => {
  await phone.open();
  await phone.expectPath('/landing');
  await phone.haveAll();

  // From here on, screens can only come from what has been loaded already, so `haveAll` has to
  // come first.
  await page.context().setOffline(true);
  await phone.tap(/^Confined Space Limited/);
  await phone.expectText('Login ID');

  // Offline permits, the position and the camera also work.
  await phone.tap('Back');
  await phone.tap('High Risk offline');
  await phone.fill('Name', 'Hafiz');
  await phone.fill('Identity No.', 'ZV-17');
  await phone.tap('Enter');
  await phone.tap('New Permit');
  await phone.tap('PTW High Risk');
  await phone.tap('Locate');
  await phone.expectText('101.6869');
  await phone.photograph('Permission Letter');
});

test('opens the home screen for an unknown address', async ({ phone }) => {
  await phone.open('nowhere/at-all');
  await phone.expectPath('/landing');
});

test(`blocks the browser's "Back" while an action is running`, async ({ phone, page, server }) => {
  await phone.open();
  await phone.tap(/^Enroll/);
  await phone.tap('Close');
  await phone.tap(/^Confined Space Limited/);
  // Keeps the sign-in unanswered, so that the action is still running during both attempts to go
  // back.
  const release = server.rehearsal.hold('POST authenticate');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.expectText('Please wait...');
  for (let times = 0; times < 2; times++) {
    await page.evaluate(async () => {
      // `history.back()` takes effect later, so a listener added right after the call still
      // catches its event. The first event is the step back, the second the client's return; if
      // the client didn't return, the test would time out here.
      const moved = () => new Promise((done) => addEventListener('popstate', done, { once: true }));
      history.back();
      await moved();
      await moved();
    });
  }
  await expectRequest(server, 'POST authenticate');
  release();
  await phone.takePhoto();
  await phone.expectPath('/tabs/es-landing');

  // Once the action is over, the browser's own navigation works again in both directions.
  await page.goBack();
  await phone.expectPath('/landing');
  await page.goForward();
  await phone.expectPath('/tabs/es-landing');
});

test('applies a tap to the control on which the finger went down, also if it is rendered again', async ({
  phone,
  page,
}) => {
  await phone.open('landing-cs');
  await phone.fill('Password', 'Zuvo123');
  // Touches sent through the DevTools protocol are real input, from which the browser itself
  // derives the clicks. They also allow a change of the page between finger down and finger up.
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[] = []) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  const placeOf = async (button: string) => {
    const { x, y, width, height } = (await phone.button(button).boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  // Both places are read before the page becomes busy, since it couldn't answer while its script
  // runs.
  const places = await Promise.all(['Show password', 'Forgot Password? Reset'].map(placeOf));
  await page.evaluate(() => {
    const work = (end: number) => {
      while (performance.now() < end);
    };
    // The timer lets `evaluate` return first. The page is then blocked for 500 ms, and the touches
    // below queue up meanwhile.
    setTimeout(() => work(performance.now() + 500));
  });
  // The four events are sent in order without waiting for one another: down and up on the first
  // place, then on the second. The second tap is thus made before the page can show the effect of
  // the first.
  await Promise.all(places.flatMap((place) => [touch('touchStart', [place]), touch('touchEnd')]));
  // Both taps have worked: the password is readable, and the form for a reset is open.
  await expect(phone.field('Password')).toHaveAttribute('type', 'text');
  await expect(phone.field('Your Login ID')).toBeVisible();

  const back = await placeOf('Back');
  // A message disappears while it is pressed: the button below it must not react.
  const message = await page.evaluateHandle(() => {
    // Covers the whole screen, so the finger goes down on this element although it is aimed at
    // "Back".
    const above = document.createElement('div');
    above.style.cssText = 'position: fixed; inset: 0; z-index: 9999';
    return document.body.appendChild(above);
  });
  await touch('touchStart', [back]);
  await message.evaluate((above) => above.remove());
  await touch('touchEnd');
  // The finger went up over "Back" but had not gone down on it, so the screen stays.
  await phone.expectPath('/landing-cs');

  await touch('touchStart', [back]);
  // A clone looks the same but is a new element without the listeners added to the old one, as
  // after a new rendering. The tap must count all the same.
  await phone.button('Back').evaluate((button) => button.replaceWith(button.cloneNode(true)));
  await touch('touchEnd');
  await phone.expectPath('/landing');
});

test('lets the user scroll through a long error message, with the tapped button in view', async ({
  phone,
  page,
  server,
}) => {
  // Gives "1. Somebody has to look into this" up to "20. …", which is more than the message can
  // show at once.
  const lines = Array.from({ length: 20 }, (_, line) => `${line + 1}. Somebody has to look into this`);
  server.rehearsal.refuse('POST authenticate', lines.join('\n'));
  await phone.open('landing-cs');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  const message = page.locator('ion-toast [part=content]');
  await expect(message).toBeInViewport();
  // Moves the page's clock on by 15 seconds: the message must still be there to be read.
  await page.clock.runFor('00:15');
  // Distance between an edge of the text and the same edge of the area that shows it. With the
  // text's top at 105 and the area's at 100, it is 5. `window` is the message element here, not
  // the browser's window.
  const distance = (edge: 'top' | 'bottom') =>
    message.evaluate((window, edge) => {
      const text = window.lastElementChild!.getBoundingClientRect();
      return Math.abs(text[edge] - window.getBoundingClientRect()[edge]);
    }, edge);
  expect(await distance('top')).toBeLessThan(20);
  // The wheel scrolls what is under the mouse, so the pointer has to be on the message first.
  await message.hover();
  await page.mouse.wheel(0, 2000);
  await expect.poll(() => distance('bottom')).toBeLessThan(20);

  // This fails if another element covers the button.
  await phone.button('Login').click({ trial: true });
  await message.click();
  await expect(message).toHaveCount(0);
});

test('offers only the update on an outdated client, and only from a web address', async ({
  phone,
  server,
}) => {
  const { address, world } = server;
  // Pairs of the release's address and the page that "Update" opens. A web address is opened as it
  // is, while any other scheme leads to the server's download page.
  for (const [url, opened] of [
    [`${address}/zuvo-1.0.1`, `${address}/zuvo-1.0.1`],
    ['intent://zuvo-1.0.1', `${address}/download`],
  ]) {
    world.release = { version: '1.0.1', url };
    await phone.open();
    await phone.expectPath('/version');
    await phone.expectText('Please update to the new version!');
    // Starts to wait before the tap, as the popup could otherwise open unnoticed.
    const store = phone.page.waitForEvent('popup');
    await phone.tap('Update');
    expect((await store).url()).toBe(opened);
  }
  // With this version the client counts as up to date, and a reload leads to the home screen
  // again.
  world.release.version = '1.0.0';
  await phone.page.reload();
  await phone.expectPath('/landing');
});

test('asks for an update only after offline work is finished', async ({ phone, page, server }) => {
  // Holds the answer back until the user has begun to type, so that the news of an update arrives
  // in the middle of offline work.
  const answerNow = server.rehearsal.hold('GET version');
  server.world.release = { version: '1.0.1', url: '' };
  await phone.open('landing-offline?type=cs');
  await phone.fill('Name', 'Hafiz');
  // The wait has to be set up before the answer is let go, or the response could be missed.
  const answered = page.waitForResponse(/version$/);
  answerNow();
  await answered;
  await phone.fill('Identity No.', 'ZV-17');
  await phone.tap('Enter');
  await phone.tap('New Permit');
  await phone.fill('LOR / REKTO', 'LOR 17');
  await phone.fill('Number of Confined Space', '2');
  // The answer is long in, yet the permit is still open with its input. Only leaving it, below,
  // brings up the update screen.
  await expect(phone.field('LOR / REKTO')).toHaveValue('LOR 17');
  await phone.tap('Exit');
  await phone.tap('OK');
  await phone.expectPath('/version');
  await phone.tap('Back to Confined Space Permit');
  await expect(phone.button('Close')).toHaveCount(0);
  await phone.tap('New Permit');
  // The unfinished permit is still stored, so a new one would replace it. "Cancel" keeps it, and
  // "Continue" then shows the value typed before.
  await phone.expectText('Starting a new permit deletes this one');
  await phone.tap('Cancel');
  // Waits until the dialog is gone, so that it can't catch the tap on "Continue".
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await phone.tap('Continue');
  await expect(phone.field('LOR / REKTO')).toHaveValue('LOR 17');
});

test("leads from the update screen to an open permit; doesn't ask for an update without a network", async ({
  phone,
  page,
  server,
}) => {
  const list = '/tabs-offline/offline-cs-main';
  await openWith(phone, server, { 'offline-permits': [capturedConfinedSpace(MORNING, () => null)] }, list);
  server.world.release = { version: '1.0.1', url: '' };
  // A refusal covers one request. Nine of them keep the permit on the phone through repeated
  // attempts to upload it.
  for (let times = 0; times < 9; times++) server.rehearsal.refuse('POST offline-zuvo/permit', 'Not now');
  await page.context().setOffline(false);
  const answered = page.waitForResponse(/version$/);
  await page.reload();
  await answered;
  await phone.expectText('Upload failed: Not now');
  // The client already knows of the update at this point, so leaving the permit leads to the
  // update screen even without a network.
  await page.context().setOffline(true);
  const exit = async () => {
    await phone.tap('Exit');
    await phone.tap('OK');
    await phone.expectPath('/version');
  };
  await exit();
  await phone.tap('Back to Confined Space Permit');
  await phone.expectPath(list);
  await exit();
  // After a restart without a network, the client can't learn of the update and opens the home
  // screen as usual.
  await page.reload();
  await phone.expectPath('/landing');
});

type World = PermitServer['world'];
/**
 * These are functions because a permit has to be created in the world of the server that the
 * running test uses.
 */
const ACCEPTED = (world: World) => confinedSpacePermit(world, 'accepted');
const APPROVED = (world: World) => highRiskPermit(world, 'approved');

/** Restarts the client when a new version is out. Role assignments can't be loaded from then on. */
async function restartOutdated(phone: Phone, { world }: PermitServer): Promise<void> {
  // Has to be set before `open`, as the client asks for the version when it starts.
  world.release = { version: '1.0.1', url: '' };
  // Aborted requests look like a network failure to the client. The block lasts until a test calls
  // `unroute`.
  await phone.page.route('**/role-assignment/**', (route) => route.abort());
  await phone.open();
  await phone.expectPath('/version');
  await phone.expectText('Please update to the new version!');
}

for (const [loginId, role, module, createPermit, console] of [
  ['aminah', 'Entry Supervisor', 'landing-cs', ACCEPTED, '/tabs/es-main'],
  ['ismail', 'Supervisor', 'landing-hr', APPROVED, '/modalpopup'],
] as const) {
  test(`leads the ${role} from the update screen to running work`, async ({ phone, server }) => {
    const permit = createPermit(server.world);
    await phone.signInAs(loginId, role, module);
    // The card shows that the client has loaded the permit. A restart before that could leave the
    // update screen without a permit to lead back to.
    await expect(phone.permitCard(permit.number)).toBeVisible();
    await restartOutdated(phone, server);
    await phone.tap(`Back to ${permit.number}`);
    // The running work opens without a new sign-in and without the role assignments, which are
    // blocked.
    await phone.expectPath(`${console}?permitId=${permit._id}`);
    await expect(phone.button(/^Terminate/)).toBeVisible();

    // The user can also sign in again.
    await phone.tap('Exit');
    await phone.tap('OK');
    await phone.expectPath(`/${module}`);
    // Lifted before the new sign-in, so that the client can load the user's roles again.
    await phone.page.unroute('**/role-assignment/**');
    await phone.enterSignIn(loginId, role);
    await phone.takePhoto();
    await expect(phone.permitCard(permit.number)).toBeVisible();
    // Signing in again doesn't lift the demand for an update: the next start asks for it once
    // more.
    await phone.open();
    await phone.expectPath('/version');
  });
}

test('leads a supervisor from the update screen to running work, although others have used the phone since', async ({
  phone,
  server,
}) => {
  const permit = ACCEPTED(server.world);
  await phone.signInAs('aminah', 'Entry Supervisor');
  await expect(phone.permitCard(permit.number)).toBeVisible();
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.expectPath('/supervisor');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await expect(phone.permitCard(permit.number)).toBeVisible();
  // Set without `restartOutdated`, so role assignments can still be loaded for the two sign-ins
  // below.
  server.world.release = { version: '1.0.1', url: '' };
  await phone.open();
  // The order matters. The gas tester was the last to use the phone but has no running work to go
  // to, so the first round ends on the update screen, where the button must still be offered. In
  // the second round, the Entry Supervisor gets to the permit.
  for (const [loginId, role, path] of [
    ['farid', 'Authorised Gas Tester', '/version'],
    ['aminah', 'Entry Supervisor', `/tabs/es-main?permitId=${permit._id}`],
  ]) {
    await phone.tap(`Back to ${permit.number}`);
    await phone.enterSignIn(loginId, role);
    await phone.takePhoto();
    await phone.expectPath(path);
  }
  await expect(phone.button(/^Terminate/)).toBeVisible();
});

test('leads a Supervisor of site checklists from the update screen to the own high-risk work', async ({
  phone,
  server,
}) => {
  const permit = APPROVED(server.world);
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await expect(phone.permitCard(permit.number)).toBeVisible();
  // The same person signs in again for another module, so the latest sign-in isn't the one that
  // belongs to the high-risk permit. That is why "Back to" asks for a sign-in here.
  await phone.signInAs('ismail', 'Supervisor', 'landing-ss');
  await restartOutdated(phone, server);
  await phone.tap(`Back to ${permit.number}`);
  await phone.enterSignIn('ismail', 'Supervisor');
  await phone.takePhoto();
  await phone.expectPath(`/modalpopup?permitId=${permit._id}`);
});

// Two of the rows have the right role but a permit on which work isn't running yet. The other two
// have running work, but a role that isn't led back to it.
for (const [loginId, role, module, createPermit] of [
  ['aminah', 'Entry Supervisor', 'landing-cs', (world: World) => confinedSpacePermit(world, 'approved')],
  ['farid', 'Authorised Gas Tester', 'landing-cs', ACCEPTED],
  ['ismail', 'Supervisor', 'landing-hr', (world: World) => highRiskPermit(world, 'requested')],
  ['hafiz', 'Requestor', 'landing-hr', APPROVED],
] as const) {
  test(`keeps a ${role} without running work on the update screen`, async ({ phone, server }) => {
    const permit = createPermit(server.world);
    await phone.signInAs(loginId, role, module);
    await expect(phone.permitCard(permit.number)).toBeVisible();
    await restartOutdated(phone, server);
    // With role assignments available again, the missing button can't be put down to a failed
    // request. Opening the module's own address must not get round the update screen either.
    await phone.page.unroute('**/role-assignment/**');
    await phone.open(module);
    await phone.expectPath('/version');
    await expect(phone.button(/^Back to/)).toHaveCount(0);
  });
}

/**
 * Each entry names an answer to the version request and arranges it on the server. None of the
 * three may lead to the update screen.
 */
const NOT_OUTDATED: [string, (server: PermitServer) => unknown][] = [
  ['the same version', () => undefined],
  ['no version', ({ world }) => Object.assign(world.release, { version: undefined })],
  ['an error', ({ rehearsal }) => rehearsal.refuse('GET version', 'Down', { httpStatus: 503 })],
];
for (const [answer, prepare] of NOT_OUTDATED) {
  test(`stays on the screen after ${answer} as a late response`, async ({ phone, page, server }) => {
    // The request is held before the client starts, and `prepare` settles the answer while it
    // waits.
    const release = server.rehearsal.hold('GET version');
    prepare(server);
    await phone.open();
    await phone.tap(/^High Risk Work/);
    await phone.fill('Login ID', 'hafiz');
    const answered = page.waitForResponse(/version$/);
    release();
    await answered;
    // Typing in a second field after the answer shows that the form still works. The login ID
    // typed before the answer must have survived.
    await phone.fill('Password', 'Zuvo123');
    await expect(phone.field('Login ID')).toHaveValue('hafiz');
  });
}

test.describe('push messages', () => {
  const UPDATE = 'POST users/device-token/update';

  // The count of update requests carries the test: 1 after the first user, 2 after another user,
  // still 2 when the first returns, and 3 once the phone has lost its registration.
  test("registers the phone at each sign-in of a new installation's first run", async ({ phone, server }) => {
    await phone.signInAs('aminah', 'Entry Supervisor');
    await expectRequest(server, UPDATE, {
      user_id: 'person-aminah',
      device_token: expect.stringMatching(/./),
      device_info: { manufacturer: expect.any(String), model: expect.any(String) },
      unique_device_id: expect.stringMatching(/./),
    });

    await phone.tap('Exit');
    await phone.tap('OK');
    await phone.enterSignIn('noraini', 'Permit Issuer');
    await phone.takePhoto();
    await expect.poll(() => received(server, UPDATE).length).toBe(2);
    expect(received(server, UPDATE)[1].body).toMatchObject({ user_id: 'person-noraini' });

    await phone.signInAs('aminah', 'Entry Supervisor');
    await expectRequest(server, 'GET voc-config/tenant-voc-status');
    expect(received(server, UPDATE)).toHaveLength(2);

    // A backup has restored the client's data on another phone, which has no registration yet.
    await phone.page.evaluate(() => localStorage.removeItem('_capuid'));
    await phone.signInAs('aminah', 'Entry Supervisor');
    await expect.poll(() => received(server, UPDATE).length).toBe(3);
  });

  test('retries a refused registration after the next start', async ({ phone, server }) => {
    // Only one registration is refused. The client must not count it as done, so the next sign-in
    // sends a second one.
    server.rehearsal.refuse(UPDATE, 'Not now');
    await phone.signInAs('aminah', 'Entry Supervisor');
    await expectRequest(server, UPDATE);
    await phone.signInAs('aminah', 'Entry Supervisor');
    await expect.poll(() => received(server, UPDATE).length).toBe(2);
  });

  test('registers the phone from the side menu, or says why that fails', async ({ phone, page, server }) => {
    await phone.signInAs('aminah', 'Entry Supervisor');
    // The side menu has to be opened again for each attempt, so both taps belong together.
    const register = async () => {
      await phone.tap('Settings');
      await phone.tap('Register Notification');
    };
    server.rehearsal.refuse('POST users/device-token', 'This phone is blocked');
    await register();
    await phone.expectToast('This phone is blocked');

    // The first attempt got a refusal with a reason from the server, which is shown as it is.
    // Without a network there is no such reason, so the client uses its own text.
    await page.context().setOffline(true);
    await register();
    await phone.expectToast('No response from the server. Check your connection, then try again.');
    await page.context().setOffline(false);

    await register();
    await phone.expectToast('Your notification registration is compeleted!');
    await phone.tap('Settings');
    await phone.expectText('Notification Activated');
  });

  test('shows messages one after the other while the client is in use', async ({ phone, page }) => {
    await phone.open();
    await phone.haveAll();
    await page.evaluate(() => {
      const messages = [
        {},
        { title: 'CS-2026-00412', body: 'Pending ES Acceptance' },
        { title: 'CS-2026-00413' },
      ];
      // All three events are sent in one go. The empty one must not show anything, and the other
      // two must queue.
      for (const detail of messages) dispatchEvent(new CustomEvent('push-message', { detail }));
    });
    const toasts = page.locator('ion-toast');
    await expect(toasts.filter({ hasText: 'CS-2026-00412' })).toBeVisible();
    // `count` doesn't wait. It is read while the first message is visible, so a second toast at
    // the same time would give 2.
    expect(await toasts.count()).toBe(1);
    await phone.expectToast(/CS-2026-00412.*Pending ES Acceptance/);
    await phone.expectToast('CS-2026-00413');
  });

  for (const platform of ['android', 'ios'] as const) {
    test(`${platform}: registers with the push token, and shows messages`, async ({
      nativePhone,
      server,
    }) => {
      const phone = await nativePhone(platform);
      await phone.signInAs('aminah', 'Entry Supervisor');
      await expectRequest(server, UPDATE);
      expect(received(server, UPDATE)[0].body).toMatchObject({ device_token: 'a-phones-token' });
      const message = { id: '1', title: 'CS-2026-00412', body: 'Pending ES Acceptance', data: {} };
      // Plays the part of the native plugin, which reports a message that arrives while the app is
      // open.
      await phone.report('PushNotifications', 'pushNotificationReceived', message);
      await phone.expectToast(/CS-2026-00412.*Pending ES Acceptance/);

      const register = async (isConnected: boolean) => {
        await phone.connect(isConnected);
        await phone.tap('Settings');
        await phone.tap('Register Notification');
      };
      await register(false);
      // Jumps 20 seconds ahead on the page's clock, so the client gives up waiting for the
      // registration without a real delay.
      await phone.page.clock.fastForward(20_000);
      await phone.expectToast('Try again with a good network');
      // The network is back in the next attempt, so the denied permission is the only obstacle
      // left.
      phone.notifications = 'denied';
      await register(true);
      await phone.expectToast("Allow Zuvo to send notifications, in the phone's settings, and try again");
      phone.notifications = 'granted';
      await register(true);
      await phone.expectToast('Your notification registration is compeleted!');
    });
  }
});

test('says what to update on a phone that is too old', async ({ browser, server }) => {
  // The "wv" marks an Android WebView, and Chrome/118 gives its engine's version. The client must
  // name the component to update, not the app.
  const userAgent = 'Mozilla/5.0 (Linux; Android 10; wv) AppleWebKit/537.36 Version/4.0 Chrome/118.0.0.0';
  // The user agent is fixed when a page's context is created, so this test makes its own page and
  // closes it at the end.
  const page = await browser.newPage({ userAgent, baseURL: server.address });
  await page.goto('/');
  await expect(page.getByRole('link', { name: 'Android System WebView' })).toBeVisible();
  await page.close();
});

test.describe("when a role's first screen opens", () => {
  const PROMPT = 'How satisfied are you with our product/services?';

  test('asks for feedback once per sign-in, until the prompt is closed', async ({ phone, page, server }) => {
    server.world.feedbackAsked = true;
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.expectText(PROMPT);
    // The prompt was left open, so a reload shows it again. Only closing it with "Skip" settles it
    // for this sign-in.
    await page.reload();
    await phone.expectText(PROMPT);
    await phone.tap('Skip');

    // Counted before the reload. Waiting for one more request makes sure that the client has asked
    // again before the prompt's absence is checked.
    const asked = received(server, 'GET voc-config/tenant-voc-status').length;
    await page.reload();
    await expect.poll(() => received(server, 'GET voc-config/tenant-voc-status').length).toBe(asked + 1);
    await expect(page.getByText(PROMPT)).toHaveCount(0);
    // Skipping sends no feedback, not even an empty one.
    expect(received(server, 'POST voc')).toEqual([]);

    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.expectText(PROMPT);
  });

  test('sends five stars by default, and keeps feedback that the server refused', async ({
    phone,
    server,
  }) => {
    server.world.feedbackAsked = true;
    await phone.signInAs('aminah', 'Entry Supervisor');
    const authorized = { device_id: expect.any(String), platform: 'Mobile', os: expect.any(String) };
    // Refuses the first attempt only. The prompt has to stay open with its controls usable, since
    // the test goes on in it.
    server.rehearsal.refuse('POST voc', 'Closed for today');
    await phone.tap('Submit');
    await phone.expectToast('Closed for today');
    await expectRequest(server, 'POST voc', { rating: 5, comment: '', authorized });

    await phone.tap('2 of 5 stars');
    // One character too many: the field keeps 200 of the 201, and the request below carries
    // exactly those.
    await phone.fill('How can we improve?', 'x'.repeat(201));
    await phone.expectText('200 / 200');
    await phone.tap('Submit');
    await phone.expectText('Thank You!');
    await expectRequest(server, 'POST voc', { rating: 2, comment: 'x'.repeat(200), authorized });
    await phone.tap('Close');
  });
});

test('uploads offline permits once the network is back, and retries refused ones later', async ({
  phone,
  page,
  server,
}) => {
  // Returns the stored text itself, so an empty list reads "[]", and a missing entry is null.
  const stored = () => page.evaluate(() => localStorage.getItem('CapacitorStorage.offline-permits'));
  const permits = ['first', 'second'].map((_id) => ({ _id, permit_type: 1, permit_status: 'submitted' }));
  await phone.open();
  await phone.haveAll();
  // The browser fails once to tell whether it is online.
  await page.evaluate(() => {
    // An own property hides the browser's `onLine` until it is read. The first read deletes it and
    // throws, so later reads give the real value again. `configurable` is needed for the deletion.
    Object.defineProperty(navigator, 'onLine', {
      configurable: true,
      get: () => {
        delete (navigator as { onLine?: boolean }).onLine;
        throw new Error('Unknown');
      },
    });
  });
  await page.context().setOffline(true);
  // The property is gone once the client has read it, so the failure has happened before the
  // permits are stored.
  await expect.poll(() => page.evaluate(() => Object.hasOwn(navigator, 'onLine'))).toBe(false);
  await page.evaluate(
    (permits) => localStorage.setItem('CapacitorStorage.offline-permits', permits),
    JSON.stringify(permits),
  );

  // Without the hold, the first permit could be through before the message with the full count of
  // 2 is seen.
  const release = server.rehearsal.hold('POST offline-zuvo/permit');
  await page.context().setOffline(false);
  await phone.expectToast('Your offline permits are being uploaded... 2 permits and 0 photos to go');
  // The first permit's request is already being held, so this refusal meets the second.
  server.rehearsal.refuse('POST offline-zuvo/permit', 'Number taken');
  release();
  await phone.expectToast('Unable to upload your offline permits!');
  // The uploaded permit has left the store. The refused one stays, together with the reason for
  // its failure.
  expect(JSON.parse((await stored())!)).toEqual([{ ...permits[1], upload: { failure: 'Number taken' } }]);

  // Going offline and online again starts the next attempt, which no refusal awaits any more.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await expect.poll(stored).toBe('[]');
  expect(server.world.offlinePermits).toHaveLength(2);
  // The status is stored in small letters and sent in capitals.
  await expectRequest(server, 'POST offline-zuvo/permit', { permit_type: 1, permit_status: 'SUBMITTED' });
});

test('shows the password on request, and trims the login ID', async ({ phone }) => {
  await phone.open('landing-cs');
  // Spaces may be part of a password, so those at both ends have to survive, unlike in the login
  // ID below.
  await phone.fill('Password', ' Zuvo 123 ');
  await expect(phone.field('Password')).toHaveAttribute('type', 'password');
  await phone.tap('Show password');
  await expect(phone.field('Password')).toHaveAttribute('type', 'text');
  await expect(phone.field('Password')).toHaveValue(' Zuvo 123 ');
  // Otherwise the phone's keyboard begins it with a capital letter.
  await expect(phone.field('Password')).toHaveAttribute('autocapitalize', 'none');
  await phone.tap('Hide password');
  await expect(phone.field('Password')).toHaveAttribute('type', 'password');

  await phone.fill('Login ID', '  aminah binti  yusof ');
  // Only the spaces at the ends are removed; the two between the last words stay.
  await expect(phone.field('Login ID')).toHaveValue('aminah binti  yusof');
});
