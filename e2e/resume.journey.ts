/*
 * Drives the app in a browser while the demo server's world is changed behind its back, and checks
 * what the screen claims about work it may not have heard of lately. The usual path is to sign in,
 * open a permit, put the phone away, change the world or cut the network, take the phone out and
 * read the texts. Time is simulated: the first data is stamped 10:00 on 23-12-2026, and takeOut()
 * lets three hours pass unless it gets a number of minutes. A change the phone is meant to miss
 * comes after putAway(), or after its requests have been blocked.
 */
import { siteChecklist } from '../permit-server/demo/checklists.ts';
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import { actingAs, decideAsUsual } from '../permit-server/demo/replay.ts';
import { enter } from '../permit-server/permits/decisions.ts';
import { capturedConfinedSpace } from '../src/testing/offline-permits.ts';
import { MORNING, expect, received, test } from './journey.ts';

test('shows who has gone in while the phone was in a pocket, or says that people may have', async ({
  phone,
  server,
}) => {
  // With 17% oxygen in the second intake, the gas warning has to show up together with the
  // entrants further down.
  const ae = ['person-kumar', 'person-jamal'];
  const gasTest = { second_intake_oxygen: 17 };
  const permit = confinedSpacePermit(server.world, 'accepted', { ae, gasTest });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectText('Declare Entry And Start Work');
  await phone.putAway();
  // The entrants go in directly in the server's world, after putAway(), so the phone can learn of
  // them only by a refresh.
  for (const entrant of ae) enter(server.world, permit, actingAs(server.world, permit, 'AE', entrant));

  // The network is cut before the phone is taken out, so the refresh on resume fails. The screen
  // must keep the stamp of 10:00 and admit that it may have missed entries.
  await phone.page.context().setOffline(true);
  await phone.takeOut();
  await phone.expectText('Updated 10:00. People may have gone in');
  await phone.pullDown();
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.expectText('Kumar a/l Rajan');

  // In such a small window, toBeInViewport() fails for anything that needs scrolling. Nobody pulls
  // down after the network returns, so the refresh that leads to "Updated 13:00" has to start by
  // itself.
  await phone.page.setViewportSize({ width: 360, height: 568 });
  await phone.page.context().setOffline(false);
  await expect(phone.button('AE Exited').first()).toBeInViewport();
  await expect(phone.page.getByText('Gas reading out of safe range!').first()).toBeInViewport();
  await phone.expectText('Updated 13:00');
});

test('keeps what the user reads in its place after a refresh and after a question', async ({
  phone,
  server,
}) => {
  // Gives the distance in pixels from the top of the viewport, so it changes both when the page
  // scrolls and when content above the text grows or shrinks.
  const topOf = async (text: string) => (await phone.page.getByText(text).last().boundingBox())!.y;
  const record = highRiskPermit(server.world, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(record.number);
  await phone.expectText('8 hours, Selangor'); // The names have loaded.
  for (const part of ['High Risk Work Category', 'Safety Measures']) await phone.tap(new RegExp(`^${part}`));
  const row = 'Qualified healthy worker(s)';
  await phone.page.getByText(row).last().scrollIntoViewIfNeeded();
  const place = await topOf(row);
  const photos = phone.page.locator('app-high-risk-record img');
  // The class marks the present image elements. An element that is created by the refresh lacks
  // it, which tells a new photo from one that merely got another source.
  await photos.evaluateAll((all) => all.forEach((photo) => photo.classList.add('earlier')));
  await phone.putAway();
  // One minute is enough for a new stamp, 10:01, which proves that the refresh is over before the
  // position is compared.
  await phone.takeOut(1);
  await phone.expectText('Updated 10:01');
  expect(await topOf(row)).toBe(place);
  // The photos are loaded anew. Otherwise, a replaced one would stay in sight until the new one has loaded.
  await expect(photos).not.toHaveCount(0);
  // This would also pass with no photos at all, which is why the line before demands at least one.
  await expect(photos.and(phone.page.locator('.earlier'))).toHaveCount(0);

  // Three entrants are needed here: after one has left, the pattern below must find exactly two
  // names. "Inside: A, B" matches, while "Inside: A, B, C" has a second comma and doesn't.
  const ae = ['person-kumar', 'person-jamal', 'person-osman'];
  const gasTest = { second_intake_oxygen: 16, PGD_calibration_expiry_date: MORNING - 1 };
  const permit = confinedSpacePermit(server.world, 'entered', { ae, gasTest });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  // The button is so low that the browser scrolls if it gets the focus in the usual way. Playwright's own tap would do so, too.
  const exit = phone.button('AE Exited').first();
  // The box is read anew on each try, because the button may still move while the page settles.
  // The tap lands 9 pixels inside its top left corner, and the short timeout lets a tap that
  // missed be repeated soon.
  await expect(async () => {
    const { x, y } = (await exit.boundingBox())!;
    await phone.page.touchscreen.tap(x + 9, y + 9);
    await expect(phone.button('Submit')).toBeVisible({ timeout: 2000 });
  }).toPass();
  await phone.tap('Submit');
  // The line must be in view without scrolling, so the page may not have jumped away from it when
  // the question closed.
  await expect(phone.page.getByText(/^Inside: [^,]+, [^,]+$/)).toBeInViewport();
});

test('shows a new danger above the message about uploads', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted', { gasTest: { second_intake_oxygen: 16 } });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectText('Declare Entry And Start Work');
  await phone.page.context().setOffline(true);
  // A permit captured offline waits in the phone's storage, so going online starts an upload along
  // with the refresh.
  await phone.keep({ 'offline-permits': [capturedConfinedSpace(MORNING, () => null)] });
  enter(server.world, permit, actingAs(server.world, permit, 'AE', 'person-kumar'));

  // Both answers are held before the network returns. That fixes the order: first the message
  // about uploads appears, then the permit with its new entrant arrives beneath it.
  const release = server.rehearsal.hold('POST offline-zuvo/permit');
  const answerPermit = server.rehearsal.hold(`GET permit/${permit._id}`);
  await phone.page.context().setOffline(false);
  await phone.expectText('Your offline permits are being uploaded');
  answerPermit();
  for (const text of ['Gas Oxygen 16%', /^Updated 10:00/]) {
    // The trial click fails if the message covers the text.
    await phone.page.getByText(text).first().click({ trial: true });
  }
  const boxOf = (part: string) => phone.page.locator(part).boundingBox();
  const inside = (await boxOf('app-inside p'))!;
  // The message may still be moving, so its top edge is polled until it lies below the bottom edge
  // of the text about who is inside. With a text at 100 that is 20 high, the message has to start
  // below 120.
  await expect
    .poll(async () => (await boxOf('ion-toast .toast-wrapper'))!.y)
    .toBeGreaterThan(inside.y + inside.height);
  // The upload is still held, so the message must still be there. Otherwise the comparison of
  // positions would say little.
  await phone.expectText('Your offline permits are being uploaded');
  release();
});

test('shows the last data of lists and permits that are opened without a network', async ({
  phone,
  server,
}) => {
  const gasTest = { second_intake_oxygen: 17 };
  // Only the first permit gets opened. The second one shows that a card in the list keeps its
  // names and gas readings even if nobody has looked at its details.
  const [opened, other] = [1, 2].map(() => confinedSpacePermit(server.world, 'entered', { gasTest }));
  await phone.signInAs('aminah', 'Entry Supervisor');
  const inside = phone.permitCard(other.number).getByText('Kumar a/l Rajan');
  await expect(inside).toBeVisible();
  await phone.openPermit(opened.number);
  // Waiting for the enabled button makes sure that the permit has loaded before the network goes
  // away.
  await expect(phone.button('AE Exited')).toBeEnabled();
  await phone.page.context().setOffline(true);

  await phone.goHome();
  await expect(inside).toBeVisible();
  await expect(phone.permitCard(other.number)).toContainText('Gas Oxygen 17%');
  await phone.expectText('Updated 10:00. People may have gone in since');
  await phone.openPermit(opened.number);
  await phone.expectText('Updated 10:00. People may have gone in');
  await phone.expectText('Kumar a/l Rajan');
  await phone.expectText('Gas Oxygen 17%');

  await phone.page.context().setOffline(false);
  // No reload or pull is made here: the return of the network alone has to remove the warning.
  await expect(phone.page.getByText('People may have gone in')).toHaveCount(0);
});

test('never shows closed work as running, also without a network', async ({ phone, server }) => {
  const { world } = server;
  const [closed, running] = [1, 2].map(() => confinedSpacePermit(world, 'accepted'));
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(closed.number);
  await phone.photograph('Closing photo');
  // Only the request for the list of active permits fails, while closing still reaches the server.
  // The card must therefore say "Closed" from what the phone itself has just done, not from a new
  // list.
  await phone.page.route('**/role-assignment/*active-permit-list?*', (route) => route.abort());
  await phone.tap('Closed (PTW Ditamatkan)');
  await phone.expectText('Updated 10:00. People may have gone in since');
  await expect(phone.permitCard(closed.number)).toContainText('Closed');
  await expect(phone.permitCard(running.number)).toContainText('Accepted');
  world.release = { version: '1.0.1', url: '' };
  await phone.open();
  // An array makes toHaveText() check the number of buttons, too. One way back to the running
  // permit passes; a second one to the closed permit would fail.
  await expect(phone.button(/^Back to/)).toHaveText([`Back to ${running.number}`]);
});

test('shows cancelled work as cancelled, also without a network', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  const card = phone.permitCard(permit.number);
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  // The button has to be there first, or its absence after the cancellation would prove nothing.
  await expect(phone.button('Submit Permit')).toBeEnabled();
  await phone.page.route('**/role-assignment/*active-permit-list?*', (route) => route.abort());
  await phone.tap('Cancel');
  await phone.tap('Confirm');
  await expect(card).toContainText('Cancelled');
  await phone.page.context().setOffline(true);
  await phone.openPermit(permit.number);
  // Waits for the content of the permit. On a page that is still empty, the check for no "Submit
  // Permit" button would pass at once.
  await phone.expectText('Company:');
  await expect(phone.button('Submit Permit')).toHaveCount(0);
  await phone.goHome();
  await expect(card).toContainText('Cancelled');
  // The cancelled card has to be complete, neither waiting for details nor reporting an error,
  // although the list can't be loaded.
  await expect(card).not.toContainText(/Loading details|could not be loaded/);
});

test('never shows terminated work as running, whoever has ended it', async ({ phone, server }) => {
  const { world } = server;
  const [own, other] = [1, 2].map(() => highRiskPermit(world, 'approved'));
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  // The other permit must be in the list before the route is blocked, so that the phone really
  // holds an outdated entry to get rid of.
  await phone.expectText(other.number);
  await phone.page.route('**/role-assignment/*active-permit-list?*', (route) => route.abort());
  // Somebody else ends this permit, so the phone learns of it only by opening it. The list can't
  // be reloaded, yet after "Back" the single heading left must be that of the user's own permit.
  decideAsUsual(world, other, 'terminated');
  await phone.openPermit(other.number);
  await phone.expectText('Terminated Permit');
  await phone.tap('Back');
  await expect(phone.page.locator('app-permit-card h2')).toHaveText([own.number]);

  await phone.openPermit(own.number);
  await phone.tap('Terminate Permit');
  await phone.takePhoto();
  await phone.fill('Please enter text', 'Lightning');
  await phone.tap('Confirm');
  await phone.expectToast('Permit terminated');
  await phone.expectText('Permit Not Available');
  // The list is empty because the phone has dropped both permits itself. The stamp stays at 10:00,
  // since no newer list has arrived.
  await phone.expectText('Not updated since 10:00');
  world.release = { version: '1.0.1', url: '' };
  await phone.open();
  await phone.expectPath('/version');
  // Both permits have ended, so the page about the new version may not offer a way back to either.
  await expect(phone.button(/^Back to/)).toHaveCount(0);
});

test('updates open details with the permit, and says how old they are', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.tap(/^AGT: /);
  const details = phone.page.locator('app-recorded-part');
  await expect(details).toContainText('Updated 10:00');
  await phone.putAway();
  // Writes to the permit object in the server's world, so the next answer to the phone contains
  // the reading of 15.5.
  permit.permit_forms.permit_form_work_type_confined_space!['form_segment_agt'] = {
    second_intake_oxygen: 15.5,
  };
  const release = server.rehearsal.hold(`GET permit/${permit._id}`);
  // The wait has to begin before takeOut(), or a request sent during the resume could be missed.
  // It is awaited before the clock runs, so that the six seconds pass while the answer is held.
  const asked = phone.page.waitForRequest(`**/permit/${permit._id}`);
  await phone.takeOut();
  await asked;
  await phone.page.clock.runFor(6000);
  // An answer that takes too long counts as no update for now. Once it is released, the same open
  // details must still take over the new reading and stamp.
  await expect(details).toContainText('Not updated since 10:00');
  release();
  await expect(details).toContainText('15.5%');
  await expect(details).toContainText('Updated 13:00');

  await phone.page.context().setOffline(true);
  await phone.putAway();
  // A whole day passes after 13:00, so a time alone would mislead and the stamp has to include the
  // date of the last update.
  await phone.takeOut(24 * 60);
  await expect(details).toContainText('Not updated since 23-12-2026 13:00');
});

test('shows the last data without a network, and loads the rest later', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'submitted');
  const approved = confinedSpacePermit(server.world, 'approved');
  await phone.signInAs('noraini', 'Permit Issuer');
  await expect(phone.permitCard(permit.number)).toBeVisible();
  // Every API request fails from here on. "Approved" has never been turned to but still shows its
  // card, so its data must have been fetched ahead; "Endorse" has nothing to fall back on and must
  // say so.
  await phone.page.route('**/api/**', (route) => route.abort());
  await phone.turnTo('Approved');
  await expect(phone.permitCard(approved.number)).toBeVisible();
  await phone.turnTo('Endorse');
  await phone.expectText('The list could not be loaded');
  await phone.turnTo('Active');
  await phone.expectText('Not updated since 10:00');
  await phone.openPermit(permit.number);
  await phone.expectText('The permit could not be loaded');
  // The phone doesn't notice when the connection works again.
  await phone.page.unroute('**/api/**');
  // No event announces the recovery, so the app has to try again by its own timer within 20
  // seconds of simulated time.
  await phone.page.clock.runFor(20_000);
  await phone.expectText('Permit to Work Approved');
});

test('counts the time to start on while the phone is in a pocket', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'approved', { ago: 2 });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectText('5 h 59 min left to start');
  await phone.putAway();
  await phone.page.context().setOffline(true);
  // At 10:00 there are 359 minutes left, and 420 go by in the pocket. Without a network, the phone
  // has to find out from its own clock that the time is over.
  await phone.takeOut(7 * 60);
  await phone.expectText('The time to start has passed');
});

test('an entrant never declares health for the day before', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(number);
  await phone.expectText(/^23\/12\/2026 10:0/);
  await phone.putAway();
  // 21 hours after 10:00 it is 07:00 on the next day, so both date and time must move on. The
  // patterns leave the last digit of the minutes open, as some time passes during the steps.
  await phone.takeOut(21 * 60);
  await phone.expectText(/^24\/12\/2026 07:0/);
});

test('offers to stop work after the permit was accepted on another phone', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'approved');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectPath('/tabs/es-accept-approval');
  await phone.putAway();
  // Acceptance and entry happen in the world while the phone shows the page for accepting. On
  // resume it has to leave that stage and offer the way to stop the work.
  decideAsUsual(server.world, permit, 'accepted');
  enter(server.world, permit, actingAs(server.world, permit, 'AE'));
  await phone.takeOut();
  await expect(phone.button('Close or Terminate')).toBeInViewport();
  await phone.tap('Close or Terminate');
  await expect(phone.button('Terminated (PTW Dibatalkan)')).toBeInViewport();
});

test('reloads lists and records when the app resumes', async ({ phone, server }) => {
  const { world } = server;
  const [rejected, closed] = [highRiskPermit(world, 'submitted'), highRiskPermit(world, 'approved')];
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await expect(phone.permitCard(rejected.number)).toContainText('Submitted');
  await phone.putAway();
  decideAsUsual(world, rejected, 'rejected');
  await phone.takeOut();
  await expect(phone.permitCard(rejected.number)).toContainText('Rejected');
  // The reason for the rejection must arrive on the card, not just the new status.
  await expect(phone.permitCard(rejected.number)).toContainText('The manhole needs a barrier');

  await phone.openPermit(closed.number);
  await phone.expectText('Approved');
  await phone.putAway();
  decideAsUsual(world, closed, 'closed');
  await phone.takeOut();
  await expect(phone.page.locator('app-permit-header')).toContainText('Closed');
});

test("keeps a record's names if only the record itself can be refreshed", async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(permit.number);
  await phone.expectText('8 hours, Selangor');
  // Blocks the lookups for names and places but not the record. "Updated 13:00" then proves that
  // the record was refreshed, while "8 hours, Selangor" must survive from the first load.
  await phone.page.route(/\/(users|divisions|administrative-division)\//, (route) => route.abort());
  await phone.putAway();
  await phone.takeOut();
  await phone.expectText('Updated 13:00');
  await phone.expectText('8 hours, Selangor');
  await expect(phone.button('Not loaded. Try again')).toHaveCount(0);
});

test("asks once for a new sign-in after the session has ended, then says why the screen isn't updated", async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectText('Declare Entry And Start Work');
  // Status 401 makes the app ask for a new sign-in. The test declines with "Cancel", after which
  // the old data has to stay on screen with its age.
  server.rehearsal.refuse(`GET permit/${permit._id}`, 'Session expired', { httpStatus: 401 });
  await phone.putAway();
  await phone.takeOut();
  await phone.expectText('Session expired');
  await phone.tap('Cancel');
  await phone.expectText('Updated 10:00. People may have gone in');
  const count = () => received(server, `GET permit/${permit._id}`).length;
  // Counted after the question was declined. Another resume and a minute of simulated time may not
  // add a single request for the permit, or the user would be asked again and again.
  const before = count();
  await phone.putAway();
  await phone.takeOut();
  await phone.page.clock.runFor(60_000);
  expect(count()).toBe(before);
});

test('shows how old a record is after hours in a pocket, and what has changed', async ({ phone, server }) => {
  const { number } = siteChecklist(server.world, 'submitted');
  await phone.signInAs('ismail', 'Supervisor', 'landing-ss');
  await phone.openPermit(number);
  await phone.expectText('I hereby confirm the following');
  await phone.page.context().setOffline(true);
  await phone.expectText('Not updated since 10:00');
  await phone.page.context().setOffline(false);

  const permit = highRiskPermit(server.world, 'requested');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.openPermit(permit.number);
  await phone.tick('Confirm');
  await phone.putAway();
  await phone.takeOut();
  await phone.expectText('Updated 13:00');
  // Three hours have passed but the record is the same, so the tick stays.
  await expect(phone.field('Confirm')).toBeChecked();
  await phone.putAway();
  const work = permit.permit_forms.permit_form_work_type_high_risk!;
  // This time the record changes while the phone is away. The user confirmed something else, so
  // the tick has to go and the message has to name the difference.
  work['form_segment_digging_trenching'] = { digging_more_one_and_half_meter_selected: true };
  await phone.takeOut();
  await phone.expectToast('This has changed: Digging > 1.5 meters. Check it before you go on.');
  await expect(phone.field('Confirm')).not.toBeChecked();
});

test('warns once what it shows about running work is ten minutes old', async ({ phone, server }) => {
  const { number } = confinedSpacePermit(server.world, 'accepted');
  const age = phone.page.locator('app-updated');
  const { clock } = phone.page;
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.expectText(number);
  // The clock takes minutes and seconds. At 10:08 the data is 8 minutes old and gets no warning;
  // four minutes later it is 12 minutes old and must get one.
  await clock.runFor('08:00');
  await expect(age).toHaveText('Updated 10:00 · Pull down to refresh...');
  await clock.runFor('04:00');
  await expect(age).toHaveText('Updated 10:00. People may have gone in since · Pull down to refresh...');
  await phone.openPermit(number);
  // Opening the permit loads it at 10:12, so its age counts from there and not from that of the
  // list.
  await expect(age).toHaveText('Updated 10:12');
  await clock.runFor('12:00');
  await expect(age).toHaveText('Updated 10:12. People may have gone in since');
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(number);
  await expect(phone.button('Declare Entry')).toBeVisible();
  await clock.runFor('12:00');
  await phone.expectText('Updated 10:24. People may have gone in since');

  const highRisk = highRiskPermit(server.world, 'approved');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.openPermit(highRisk.number);
  await expect(age).toHaveText('Updated 10:36');
  await clock.runFor('12:00');
  // The expected text is already on screen, so the check would pass before a late warning could
  // appear. The app has to settle first. High-risk permits have no entrants to warn about here,
  // even after 12 minutes.
  await phone.settled();
  await expect(age).toHaveText('Updated 10:36');
});
