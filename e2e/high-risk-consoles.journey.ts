/*
 * Checks the permit lists of the Requestor, the Supervisor and the Permit Issuer: what they show,
 * in which order, and what can be done from them while the server is slow, refuses or can't be
 * reached. The tests add permits to server.world, and the phone learns of them when its list is
 * loaded, pulled down or reloaded. Between those moments a list may be outdated, and several tests
 * depend on that gap.
 */
import { changeRequest, highRiskPermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import { expect, expectRequest, received, test } from './journey.ts';

const CANCEL = 'POST permit/cancel-permit-request';
/**
 * The lists are loaded with this request. Holding it keeps a refresh unfinished, and refusing it
 * makes loading fail.
 */
const LIST = 'GET permit/role-assignment/get-active-permit-list';

test('shows why a permit was rejected, cancels it from the list, and starts a new one', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'returned');
  permit.review_comment = ['The harness photo shows another site'];
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  const card = phone.permitCard(permit.number);
  await expect(card).toContainText('Created');
  await expect(card).toContainText('The harness photo shows another site');
  // A returned permit still counts as current, so no new one can be started until it is cancelled.
  // The button appears further down, once the card is gone.
  await expect(phone.button('New Permit')).toHaveCount(0);

  await phone.tap('Cancel Permit');
  // Answering "No" must send nothing. The count of 1 below is therefore the refused attempt alone.
  await phone.tap('No');
  server.rehearsal.refuse(CANCEL, 'Ask the supervisor');
  await phone.tap('Cancel Permit');
  await phone.tap('Confirm');
  await phone.expectToast('Ask the supervisor');
  await expect(card).toBeVisible();
  expect(received(server, CANCEL)).toHaveLength(1);

  // The user can go on while a refresh is still loading.
  const release = server.rehearsal.hold(LIST);
  await phone.pullDown();
  await phone.tap('Cancel Permit');
  await phone.tap('Confirm');
  await phone.expectToast('Permit cancelled');
  await expectRequest(server, CANCEL, { _id: permit._id });
  await expect(card).toHaveCount(0);
  await expect(phone.button('New Permit')).toBeVisible();
  // Released only now, so that the cancellation and the checks after it all ran while the refresh
  // was waiting.
  release();

  // This permit is approved while the dialog is open: people may be at work.
  const running = highRiskPermit(server.world, 'requested');
  await phone.pullDown();
  await phone.tap('Cancel Permit');
  // Each call applies one event, and the order matters: the permit goes from requested to
  // submitted to approved. The phone still shows it as requested when "Confirm" is tapped.
  for (const event of ['submitted', 'approved']) decideAsUsual(server.world, running, event);
  await phone.tap('Confirm');
  await phone.expectToast(`${running.number} has changed, and nothing was sent`);
  await expect(phone.permitCard(running.number)).toContainText('Approved');
  // The server's record is checked too, because a message on the screen alone wouldn't prove that
  // the permit is still running.
  expect(running.status).toBe('APPROVED');

  // A list that can't be loaded doesn't count as empty.
  server.rehearsal.refuse(LIST, 'Too busy');
  await page.reload();
  await phone.expectToast('Too busy');
  await expect(phone.button('New Permit')).toHaveCount(0);
});

test('keeps running work in reach while a request in the list hangs', async ({ phone, server }) => {
  const running = highRiskPermit(server.world, 'approved');
  const rejected = highRiskPermit(server.world, 'rejected');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  // "Edit Permit" belongs to the rejected permit and now waits for its data. The user must still
  // be able to open the running permit and terminate it.
  const release = server.rehearsal.hold(`GET permit/${rejected._id}`);
  await phone.tap('Edit Permit');
  await phone.openPermit(running.number);
  await phone.tap('Terminate Permit');
  await phone.takePhoto();
  await phone.fill('Please enter text', 'Lightning');
  // The late answer arrives in the middle of the termination. It must not carry the user off to
  // the edit form or discard the text already entered.
  release();
  await expect(phone.page.getByText('Please wait...')).toHaveCount(0);
  await phone.tap('Confirm');
  await phone.expectPath('/supervisor');
  expect(running.status).toBe('TERMINATED');

  const other = highRiskPermit(server.world, 'approved');
  await phone.page.reload();
  await expect(phone.permitCard(other.number)).toBeVisible();
  // Set up after the card is visible; held any earlier, the list itself wouldn't have loaded.
  const answerAtLast = server.rehearsal.hold(LIST);
  await phone.tap('Cancel Permit');
  await phone.tap('Confirm');
  await phone.openPermit(other.number);
  await expect(phone.button('Terminate Permit')).toBeEnabled();
  answerAtLast();
  // By now the user is looking at another permit, so the message names the one that was cancelled.
  await phone.expectToast(`Permit cancelled: ${rejected.number}`);
});

test("lists the issuer's decisions first, also if comments fail to load", async ({ phone, page, server }) => {
  const closed = highRiskPermit(server.world, 'closed');
  const tabs = page.locator('ion-segment-button');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await expect(phone.permitCard(closed.number)).toContainText('acknowledge completion');
  // Given an array, toHaveText checks the number, the order and the full text of the tabs, so
  // "Active" must be absent while nothing is running.
  await expect(tabs).toHaveText(['Endorse', 'History']);
  // This tab has only one list, so it has a heading in place of further tabs.
  await expect(page.getByRole('heading', { name: 'In Progress' })).toBeVisible();

  await phone.turnTo('History');
  await phone.expectText('Permit Not Available');
  await phone.turnTo('Endorse');
  const running = highRiskPermit(server.world, 'approved');
  await phone.pullDown();
  await phone.turnTo('Active');
  await expect(phone.permitCard(running.number)).toContainText('Approved');
  await expect(tabs).toHaveText(['Active', 'Endorse', 'History']);

  const change = changeRequest(server.world, running, 'submitted');
  const submitted = highRiskPermit(server.world, 'submitted');
  server.rehearsal.refuse(`GET permit/permit-summary/${submitted._id}`, 'Broken', { httpStatus: 500 });
  await page.reload();
  // The locator matches tabs on both levels: three main ones, then the two lists into which the
  // first is now divided.
  await expect(tabs).toHaveText(['Active', 'Endorse', 'History', 'Pending', 'Approved']);
  await expect(phone.permitCard(change.number)).toContainText(running.number);
  // A summary that fails to load costs just the comments. The card stays, and the permit can still
  // be opened from it.
  await expect(phone.permitCard(submitted.number)).toContainText('The comments could not be loaded');
  await phone.openPermit(submitted.number);
  // The closing $ makes sure that nothing follows the permit's number in the address, such as a
  // changeId.
  await expect(page).toHaveURL(
    new RegExp(`/modalpopup\\?permitId=${submitted._id}&permitNo=${submitted.number}$`),
  );
});

test('shows the issuer all active permits without a network, whichever list was shown first', async ({
  phone,
  server,
}) => {
  const [running, closed] = [
    highRiskPermit(server.world, 'approved'),
    highRiskPermit(server.world, 'closed'),
  ];
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(running.number);
  // The page has to be loaded before the network goes, or the test would be about opening a permit
  // offline.
  await expect(phone.button('Back')).toBeVisible();
  await phone.page.context().setOffline(true);
  await phone.tap('Back');
  await phone.expectText('Not updated since 10:00');
  await expect(phone.permitCard(running.number)).toBeVisible();
  // This list wasn't opened before the connection was lost, so its content must have been stored
  // along with the first.
  await phone.turnTo('Endorse');
  await expect(phone.permitCard(closed.number)).toBeVisible();
});

test('returns to the list from which an ended permit was opened; Home shows current work', async ({
  phone,
  server,
}) => {
  const ended = highRiskPermit(server.world, 'acknowledged');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.turnTo('History');
  await phone.expectText('List of Permit');
  await phone.openPermit(ended.number);
  await phone.tap('Back');
  await expect(phone.permitCard(ended.number)).toBeVisible();

  const submitted = highRiskPermit(server.world, 'submitted');
  // "Back" returned to the history, but "Home" has to leave it. The submitted permit was added
  // after the list was loaded, so it also shows that the list is up to date.
  await phone.tap('Home');
  await expect(phone.permitCard(submitted.number)).toBeVisible();
});
