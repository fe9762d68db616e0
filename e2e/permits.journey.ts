/*
 * Checks what an Entry Supervisor sees of confined-space permits, on the cards of the list and in
 * an opened permit, also when answers are slow, refused or incomplete. The tests put permits
 * straight into the server's world, sign in as aminah and read the screen. A permit's details come
 * in a request of their own, after the list, and many tests hold or refuse just that request. Such
 * a hold or refusal has to be in place before the step that sends the request. Counting the
 * received requests shows what the client loaded, and what it left alone.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { actingAs, decideAsUsual } from '../permit-server/demo/replay.ts';
import { leave } from '../permit-server/permits/decisions.ts';
import { expect, received, test } from './journey.ts';

const UNSAFE = 'Gas reading out of safe range!';
/**
 * This reading is enough to bring up `UNSAFE`, but a card can show that only after the permit's
 * details have arrived. The warning therefore doubles as a sign that they have loaded.
 */
const methane = { gasTest: { first_intake_methane: 12 } };

test('shows permits at once, loads their warnings a few at a time, and reacts to taps meanwhile', async ({
  phone,
  server,
}) => {
  const permits = Array.from({ length: 9 }, () => confinedSpacePermit(server.world, 'accepted', methane));
  // Maps each permit's id to the function that lets its answer go, so the test can answer one
  // permit at a time.
  const answers = new Map(permits.map(({ _id }) => [_id, server.rehearsal.hold(`GET permit/${_id}`)]));
  // Lists the permits that were asked for at least once, in the order of `permits` and not in the
  // order of the requests.
  const asked = () => permits.filter(({ _id }) => received(server, `GET permit/${_id}`).length);

  // The screen is tall enough for all nine cards, so it's the limit on simultaneous requests that
  // stops the client at four, and not cards being out of view.
  await phone.page.setViewportSize({ width: 360, height: 2400 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await expect(phone.page.locator('app-permit-card')).toHaveCount(9);
  await expect.poll(() => asked().length).toBe(4);
  await expect(phone.page.getByText(UNSAFE)).toHaveCount(0);

  const [first] = asked();
  answers.get(first._id)!();
  await expect(phone.permitCard(first.number)).toContainText(UNSAFE);
  // One answer makes room for one more request: four asked at first plus one is five, with four
  // still unanswered.
  await expect.poll(() => asked().length).toBe(5);

  const [, second] = asked();
  await phone.openPermit(second.number);
  await phone.expectText('Company:');
  await phone.goHome();
  // This also calls the first permit's function a second time, so a repeated release has to be
  // harmless.
  for (const answer of answers.values()) answer();
  await expect(phone.page.getByText(UNSAFE)).toHaveCount(9);
});

test('loads warnings only for permits in view; a refresh reloads them and hides none meanwhile', async ({
  phone,
  server,
}) => {
  // `ago` grows with the index, so the cards stand in the array's order and the first three
  // permits are the ones in view.
  const permits = Array.from({ length: 19 }, (_, ago) =>
    confinedSpacePermit(server.world, 'accepted', { ...methane, ago }),
  );
  // Counts the requests for each permit by its index, so a reload shows up as a 2.
  const requests = () => permits.map(({ _id }) => received(server, `GET permit/${_id}`).length);
  // Three cards are in view, even after the first one has grown.
  await phone.page.setViewportSize({ width: 360, height: 800 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  const warnings = phone.page.getByText(UNSAFE);
  await expect(warnings).toHaveCount(3);
  await expect(phone.permitCard(permits[3].number)).toContainText('Loading details...');

  // Set only after the first load, so that both hit the refresh: the first permit's reload fails,
  // and the second's stays unanswered.
  server.rehearsal.refuse(`GET permit/${permits[0]._id}`, 'Broken record', { httpStatus: 500 });
  const release = server.rehearsal.hold(`GET permit/${permits[1]._id}`);
  await phone.pullDown();
  await expect(phone.permitCard(permits[0].number)).toContainText('or what the gas test says');
  // Still three: the first card keeps its old warning beside the note about the failed reload, and
  // the second keeps its own while it waits.
  await expect(warnings).toHaveCount(3);
  // Two requests for each of the three visible permits, the first load and the refresh, and none
  // for the other 16.
  await expect.poll(requests).toEqual([2, 2, 2, ...Array(16).fill(0)]);

  // After scrolling down, the request for the second permit is aborted: its card is out of view.
  const aborted = phone.page.waitForEvent('requestfailed');
  await phone.permitCard(permits[18].number).scrollIntoViewIfNeeded();
  expect((await aborted).url()).toContain(permits[1]._id);
  await expect(phone.permitCard(permits[18].number)).toContainText(UNSAFE);
  // The nine cards after the first three were scrolled past without being loaded. The last seven
  // are left out of the check, as some of them are now in view.
  expect(requests().slice(0, 12)).toEqual([2, 2, 2, ...Array(9).fill(0)]);
  release();
});

test('keeps running work in reach while a new permit is slow to start', async ({ phone, server }) => {
  const { number, rows } = confinedSpacePermit(server.world, 'entered');
  // The Entry Supervisor's role assignment may have no next action.
  rows.find(({ role }) => role === 'ES')!.role_action = '';
  await phone.signInAs('aminah', 'Entry Supervisor');
  await expect(phone.permitCard(number)).toBeVisible();
  const release = server.rehearsal.hold('POST permit');
  await phone.tap('New Permit');
  await phone.openPermit(number);
  await phone.tap('AE Exited');
  await phone.tap('Submit');
  // The exit goes through while the request for the new permit is still held, so neither waits for
  // the other.
  await expect(phone.button('AE Exited')).toBeDisabled();
  release();
  await expect(phone.page.getByText('Please wait...')).toHaveCount(0);
  // The late answer to "New Permit" must not take the user away from the permit opened in the
  // meantime.
  await phone.expectPath('/tabs/es-main');
  await expect(phone.button('Terminated (PTW Dibatalkan)')).toBeEnabled();
});

test('renders only those of two hundred permits that are near the screen', async ({ phone, server }) => {
  const atWork = confinedSpacePermit(server.world, 'accepted', { ago: 1 });
  // Puts 100 permits with a smaller `ago` and 99 with a larger one around `atWork`, 200 in all, so
  // that it lies far from both ends of the list.
  for (let count = 1; count < 200; count++) {
    confinedSpacePermit(server.world, 'requested', { ago: count > 100 ? 2 : 0 });
  }
  await phone.signInAs('aminah', 'Entry Supervisor');
  const codes = phone.button(/^QR code of /);
  // `count()` doesn't wait, so the first code has to be visible before anything is counted.
  await expect(codes.first()).toBeVisible();
  expect(await codes.count()).toBeLessThan(10);
  expect(await phone.page.locator('app-permit-card').count()).toBeLessThan(30);

  // People may be at work under a permit further down the list: no overlay blocks the way to it.
  const release = server.rehearsal.hold('POST permit');
  await phone.tap('New Permit');
  // The heading must be in the page even while the card around it isn't rendered, or there would
  // be nothing to scroll to.
  await phone.page.getByRole('heading', { name: atWork.number }).scrollIntoViewIfNeeded();
  await expect(phone.button(`QR code of ${atWork.number}`)).toBeVisible();
  await phone.openPermit(atWork.number);
  await expect(phone.button('Terminated (PTW Dibatalkan)')).toBeEnabled();
  release();
});

test('keeps permit numbers and dates whole with large type on a narrow phone', async ({
  phone,
  page,
  server,
}) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await page.addStyleTag({ content: 'html { font-size: 130% }' });
  const code = await phone.button(`QR code of ${number}`).boundingBox();
  expect(code!.width).toBeGreaterThanOrEqual(44);
  const expectWhole = async () => {
    const lines = await page.locator('h2.title:has(+ .chip), time:not(:empty)').evaluateAll((texts) =>
      texts.map((text) => {
        // A range over the text yields rectangles for each line of it, whereas the element itself
        // may have just one box. Text on one line has a single distinct top; a number broken over
        // two lines has two, and the size becomes 2.
        const words = document.createRange();
        words.selectNodeContents(text);
        return new Set([...words.getClientRects()].map(({ top }) => top)).size;
      }),
    );
    // An empty set differs from the set of 1 too, so this also fails if the selector finds
    // nothing.
    expect(new Set(lines)).toEqual(new Set([1]));
    expect(await page.evaluate(() => document.body.scrollWidth)).toBe(360);
  };
  await expectWhole();
  await phone.openPermit(number);
  await phone.expectText('Company:');
  await expectWhole();
});

test("doesn't show an unreadable permit as safe, nor hide others", async ({ phone, server }) => {
  const [unsafe, unreadable] = [1, 2].map(() => confinedSpacePermit(server.world, 'accepted', methane));
  confinedSpacePermit(server.world, 'requested', methane);
  server.rehearsal.refuse(`GET permit/${unreadable._id}`, 'Broken record', { httpStatus: 500 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await expect(phone.permitCard(unsafe.number)).toContainText(UNSAFE);
  const unknown = "Can't tell whether everyone is out, or what the gas test says. Pull down to reload.";
  await expect(phone.permitCard(unreadable.number)).toContainText(unknown);
  // All three permits have the same unsafe reading, but only one may show this warning: the
  // unreadable one says that it can't tell, and the requested one shows none.
  await expect(phone.page.getByText(UNSAFE)).toHaveCount(1);
  await expect(phone.page.locator('app-permit-card')).toHaveCount(3);
});

test('names the people inside on cards and permits, and says if that is unknown', async ({
  phone,
  server,
}) => {
  const { world } = server;
  const ae = ['person-kumar', 'person-jamal', 'person-devi'];
  const [entered, gaps] = [1, 2].map(() => confinedSpacePermit(world, 'entered', { ae, ago: 1 }));
  leave(world, entered, 'person-jamal', actingAs(world, entered, 'ES'));
  // Empties the record of the people who entered, although the permit counts as entered. The
  // client must not read that as nobody being inside.
  gaps.permit_forms.permit_form_work_type_confined_space!.form_segment_ae = [];
  await phone.signInAs('aminah', 'Entry Supervisor');
  const inside = phone.page.locator('app-inside p');
  // A list of one text demands exactly one such element, so the permit with the emptied record
  // must not have an "Inside" line at all.
  await expect(inside).toHaveText(['Inside: Kumar a/l Rajan, Devi a/p Suresh']);
  const unknown = "Can't tell whether everyone is out";
  await expect(phone.permitCard(gaps.number)).toContainText(unknown);

  await phone.page.setViewportSize({ width: 320, height: 568 });
  await phone.openPermit(entered.number);
  await phone.expectText('Company:');
  await expect(inside).toHaveText('Inside: Kumar a/l Rajan, Devi a/p Suresh');
  await expect(inside).toBeInViewport({ ratio: 1 });
  server.rehearsal.refuse('GET permit/role-assignment/get-permit-role-assignment-by-permit', 'Too busy');
  await phone.open(`tabs/es-main?permitId=${gaps._id}`);
  await expect(phone.page.getByRole('alert').getByText(unknown)).toBeInViewport();
});

test('warns of missing exits after the end of work, but raises no alarm without a response', async ({
  phone,
  server,
}) => {
  const { world } = server;
  const [abandoned, unreadable] = [1, 2].map(() => confinedSpacePermit(world, 'entered', methane));
  // Ends the work without a call of `leave`, so Kumar's exit stays unrecorded.
  for (const permit of [abandoned, unreadable]) decideAsUsual(world, permit, 'terminated');
  const old = confinedSpacePermit(world, 'terminated', { ago: 8 * 24 });
  server.rehearsal.refuse(`GET permit/${unreadable._id}`, 'Broken record', { httpStatus: 500 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  const warningsOf = ({ number }: { number: string }) => phone.permitCard(number).locator('.warning');
  await expect(warningsOf(abandoned)).toHaveText([/^Kumar a\/l Rajan: No exit recorded/]);
  await expect(phone.permitCard(unreadable.number)).toContainText('The exits could not be loaded');
  await expect(warningsOf(unreadable)).toHaveCount(0);
  // Cards out of view aren't loaded anyway. Only with this card in view do zero requests show that
  // the client skips the details of such an old permit.
  await phone.permitCard(old.number).scrollIntoViewIfNeeded();
  await expect(phone.permitCard(old.number)).not.toContainText('Loading details...');
  expect(received(server, `GET permit/${old._id}`)).toHaveLength(0);
});

test('says who may still be inside ended work if its details fail to load, but not once it is closed', async ({
  phone,
  server,
}) => {
  const { world } = server;
  const [closed, terminated] = [1, 2].map(() => confinedSpacePermit(world, 'entered'));
  await phone.signInAs('aminah', 'Entry Supervisor');
  // Waits until both cards have loaded their details, so that the refusals below hit a later
  // request and not the first one.
  await expect(phone.page.getByText('Inside: Kumar a/l Rajan')).toHaveCount(2);
  leave(world, closed, 'person-kumar', actingAs(world, closed, 'ES'));
  decideAsUsual(world, closed, 'closed');
  decideAsUsual(world, terminated, 'terminated');
  for (const { _id } of [closed, terminated]) server.rehearsal.refuse(`GET permit/${_id}`, 'Too busy');
  await phone.turnTo('Terminated');
  const warning = "Can't tell whether Kumar a/l Rajan is out";
  await expect(phone.permitCard(terminated.number).locator('.warning')).toHaveText(warning);
  await phone.turnTo('Closed');
  await expect(phone.permitCard(closed.number)).toContainText('The exits could not be loaded');
  await expect(phone.permitCard(closed.number)).not.toContainText('Kumar');
});

test('shows a failed list differently from an empty one', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  server.rehearsal.refuse('GET permit/role-assignment/get-active-permit-list', '');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.expectToast('The server did not accept this');
  // A failed list must not count as an empty one: with no active permits the client would leave
  // out "Active" and turn to the finished ones.
  await expect(phone.page.locator('.segment-button-checked')).toHaveText('Active');
  await phone.tap('Not loaded. Try again');
  await phone.expectText(number);

  // Without a network, the stale list stays.
  await phone.page.context().setOffline(true);
  await phone.pullDown();
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.expectText(number);
});

test('shows finished permits if none is active, and loads new ones on a pull', async ({ phone, server }) => {
  const terminated = confinedSpacePermit(server.world, 'terminated');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.expectText(terminated.number);
  // There's no "Active" segment while no permit is active. It has to appear after the pull below,
  // which brings in a permit created after sign-in.
  await expect(phone.page.locator('ion-segment-button')).toHaveText(['Terminated', 'Closed']);
  await phone.turnTo('Closed');
  await phone.expectText('No closed permits');

  const { number } = confinedSpacePermit(server.world, 'requested');
  await phone.pullDown();
  await phone.turnTo('Active');
  await phone.expectText(number);
});

test('opens a finished permit with all its parts; enlarges its QR code', async ({ phone, server }) => {
  const ae = ['person-kumar', 'person-devi'];
  const permit = confinedSpacePermit(server.world, 'closed', { ae, ...methane });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.turnTo('Closed');
  await phone.tap(`QR code of ${permit.number}`);
  await phone.tap('OK');
  await expect(phone.page.locator('ion-modal')).toHaveCount(0);

  // The label starts with the permit number, which tells this button from the one for the QR code.
  await phone.tap(new RegExp(`^${permit.number}: Closed: `));
  await phone.expectText('Kavrena Berhad');
  const rows = phone.page.locator('app-role-rows .row');
  await expect(rows).toHaveText([/^ES/, /^AGT.*Gas reading out of safe range!/, /^SP/, /^AE/, /^AE/]);
  // Counting from 0, this is the fifth row: the second AE, which belongs to Devi as the second
  // person in `ae`.
  await rows.nth(4).getByRole('button').click();
  await expect(phone.page.locator('app-recorded-part')).toContainText('Devi a/p Suresh');
});

test('shows which gas reading was unsafe, and enlarges its photos', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'accepted', {
    gasTest: { second_intake_oxygen: '19.4' },
  });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(number);
  await phone.tap(/^AGT: /);
  const viewer = phone.page.locator('app-recorded-part');
  await expect(viewer).toContainText('Farid bin Hassan');
  await expect(viewer.locator('.card', { hasText: 'First Reading' })).not.toContainText('out of safe range');
  await expect(viewer.locator('app-evidence', { hasText: '19.4%' })).toContainText('Input out of safe range');

  const photo = viewer.getByRole('button', { name: 'See photo: Calibration Sticker Photo' });
  // An image that failed to load has a natural width of 0, so this waits for a real picture and
  // not just for its element.
  await expect(photo.getByRole('presentation')).not.toHaveJSProperty('naturalWidth', 0);
  await photo.click();
  await phone.tap('OK');
  await phone.tap('Close');
  await expect(viewer).toHaveCount(0);
});

test('opens one dialog on a double tap; opens the site on a map', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(number);
  await phone.button(/^ES: /).dblclick();
  // The wait starts before the tap, because the new page may open before the tap has returned.
  const map = phone.page.waitForEvent('popup');
  await phone.tap('Maps');
  expect((await map).url()).toMatch(/\/maps\/search\/3\.\d+,101\.\d+$/);
});

test('shows a traffic sign by its id, or as it was typed', async ({ phone, server }) => {
  await phone.signInAs('aminah', 'Entry Supervisor');
  // Maps what is stored in the permit to what the viewer shows: the id of a known sign gives its
  // text, free text stays as it is, and 24 hexadecimal characters that match no sign give a
  // message.
  const signs = {
    'sign-1': 'Both lanes stay open',
    'Rajah 3, left lane': 'Rajah 3, left lane',
    ['a0'.repeat(12)]: 'This traffic sign could not be found',
  };
  for (const [input_rajah, shown] of Object.entries(signs)) {
    const { _id } = confinedSpacePermit(server.world, 'accepted', { standBy: { input_rajah } });
    await phone.open(`tabs/es-main?permitId=${_id}`);
    await phone.tap(/^SP: /);
    await expect(phone.page.locator('app-recorded-part')).toContainText(shown);
  }
  // A sign that can't be found is explained in its place, and must not raise an error toast as
  // well.
  await expect(phone.page.locator('ion-toast')).toHaveCount(0);
});

test("doesn't open a part that hasn't been completed", async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(number);
  await expect(phone.button(/^SP: /)).toBeDisabled();
});

test('shows a countdown to the start of an approved permit', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'approved', { ago: 7 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(number);
  await phone.expectText(/^0 h 59 min left to start$/);
  // Moves the page's clock and fires the timers that fall due, without real waiting: 59 minutes
  // less 2 leaves 57. The further hour below goes past the start, and the text changes instead of
  // turning negative.
  await phone.page.clock.runFor('02:00');
  await phone.expectText(/^0 h 57 min left to start$/);
  await phone.page.clock.runFor('01:00:00');
  await phone.expectText('The time to start has passed');
});
