/*
 * Journeys of the permit issuer: approving, rejecting and acknowledging permits, and seeing who
 * may still be inside. Each test adds its own permit to some that are already in the lists, signs
 * the issuer in and takes the decision on the phone. It then checks where the page leads, what the
 * server was sent, or which lists still show the permit. Refusals, a lost connection and changes
 * made elsewhere test that entries are kept and that outdated decisions are not sent.
 */
import type { Route } from '@playwright/test';
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import { decide } from '../permit-server/permits/decisions.ts';
import { expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const BAD_AIR = 'Gas reading out of safe range!';

/**
 * The button exists only while nothing is missing. Until then a button that names the missing part
 * is shown, and tapping it moves the focus there.
 */
const submit = (phone: Phone) => phone.button('Submit');

/** Other permits, so that no list is empty. */
test.beforeEach(({ server }) => {
  // One permit for each next action that expectListWithout looks for: a decision, an acceptance
  // and an acknowledgement. Remove a moment, and the check of its list can't succeed any more.
  for (const moment of ['submitted', 'approved', 'closed'] as const)
    confinedSpacePermit(server.world, moment);
});

/** Expects the list to have loaded, with a permit that has this next action, but without the given permit. */
async function expectListWithout(phone: Phone, permitNumber: string, next: string): Promise<void> {
  const cards = phone.page.locator('app-permit-card');
  // This wait has to come first. On a list that is still loading, the count of zero below would
  // hold at once and prove nothing.
  await expect(cards.filter({ hasText: next }).first()).toBeVisible();
  await expect(cards.filter({ hasText: permitNumber })).toHaveCount(0);
}

test('approves a permit only with all five safety conditions', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'submitted', { gasTest: { second_intake_oxygen: 16.5 } });
  // Delivers the real list, but with an empty status in each submitted row. The permit must still
  // show its gas warning and open for a decision. The text is replaced as it stands, so different
  // spacing in the JSON would make this do nothing.
  const withoutStatus = async (route: Route) => {
    const rows = await (await route.fetch()).text();
    await route.fulfill({ body: rows.replaceAll('"permit_status":"SUBMITTED"', '"permit_status":null') });
  };
  await phone.page.route('**/get-active-permit-list*', withoutStatus, { times: 1 });
  await phone.signInAs('noraini', 'Permit Issuer');
  await expect(phone.permitCard(permit.number)).toContainText(BAD_AIR);
  await phone.openPermit(permit.number);
  await phone.tick('Permit to Work Approved');
  const found = phone.page.getByRole('checkbox');
  await expect(found).toHaveCount(5);
  // all() takes the boxes that exist at this moment and doesn't wait for more, which is why the
  // count of five is checked before it.
  const conditions = await found.all();
  for (const condition of conditions) {
    await expect(submit(phone)).toHaveCount(0);
    // The hint leads to the first condition that is still open. Since the loop ticks them in page
    // order, the focus has to move on by one each time.
    await phone.tap(/^To approve, tick /);
    await expect(condition).toBeFocused();
    await expect(condition).toBeInViewport();
    await condition.check();
  }
  // The warning is in view beside the decision, however far the user has scrolled.
  await expect(phone.page.locator('app-decision').getByText(BAD_AIR)).toBeInViewport();

  // The refusal comes with HTTP status 200, so the page can't rely on the status code. It has to
  // read the body, stay on the form and keep the five ticks.
  server.rehearsal.refuse('POST permit/evaluate-permit-request', 'Not yet', { httpStatus: 200 });
  await phone.tap('Submit');
  await phone.expectToast('Not yet');
  await phone.expectPath('/tabs/pi-approved');
  for (const condition of conditions) await expect(condition).toBeChecked();
  await phone.tap('Submit');
  await phone.expectPath('/tabs/pi-main');
  await expectRequest(server, 'POST permit/evaluate-permit-request', {
    _id: permit._id,
    evaluation_result: true,
    evaluate_comment: '',
  });

  await phone.turnTo('Approved');
  await phone.openPermit(permit.number);
  await phone.expectText('Pending Acceptance');
  await phone.tap('Close');
  await phone.expectPath('/tabs/pi-main');
  await expectListWithout(phone, permit.number, 'approve or reject');
});

test('requires a comment for a rejection, but no safety condition', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer');
  server.rehearsal.refuse('GET permit/role-assignment/get-permit-role-assignment-by-permit', 'Too busy');
  await phone.openPermit(permit.number);
  // The permit can be read even if the role assignments can't be loaded.
  await phone.tap('Authorised Gas Tester');
  await phone.expectText('First Reading');
  await phone.tap('Close');
  await phone.tick('Permit to Work Rejected');
  await expect(submit(phone)).toHaveCount(0);
  await phone.tap('A rejection needs a comment');
  await expect(phone.field('Comments')).toBeFocused();
  await phone.fill('Comments', 'The cones are missing');

  // Offline, the request never reaches the server, so the one expected below is that of the second
  // attempt. The comment must still be in its field for it.
  await phone.page.context().setOffline(true);
  await phone.tap('Submit');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.page.context().setOffline(false);
  await expect(phone.field('Comments')).toHaveValue('The cones are missing');
  await phone.tap('Submit');
  await phone.expectPath('/tabs/pi-main');
  await expectRequest(server, 'POST permit/evaluate-permit-request', {
    _id: permit._id,
    evaluation_result: false,
    evaluate_comment: 'The cones are missing',
  });
  await phone.turnTo('Approved');
  // A rejected permit needs nothing more from the issuer, so it belongs neither among those
  // awaiting acceptance nor among those to endorse.
  await expectListWithout(phone, permit.number, 'pending acceptance');
  await phone.turnTo('Endorse');
  await expectListWithout(phone, permit.number, 'acknowledge completion');
});

test('acknowledges the end of a permit, and shows it in the history', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'closed');
  await phone.signInAs('noraini', 'Permit Issuer');
  await phone.turnTo('Endorse');
  await phone.openPermit(permit.number);
  await phone.tap('See photo: Permit closing photo');
  await phone.tap('OK');

  const acknowledge = 'POST permit/acknowledge-permit-complete';
  await phone.tap('Acknowledge');
  await phone.tap('Cancel');
  // The cancelled dialog has to be gone completely before the next tap, or the following steps
  // could find the old one while it is closing.
  await expect(phone.page.locator('ion-alert')).toHaveCount(0);
  server.rehearsal.refuse(acknowledge, 'Not yet', { httpStatus: 200 });
  await phone.tap('Acknowledge');
  await phone.fill('Please enter message here', 'Well done');
  await phone.tap('Confirm');
  await phone.expectToast('Not yet');
  await expect(phone.field('Please enter message here')).toHaveValue('Well done');
  await phone.fill('Please enter message here', '');
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/pi-main?segment=endorse');
  // The whole list is compared: the cancelled dialog sent nothing, the refused attempt carried the
  // comment, and the repeated one carried an empty comment after the user had cleared it.
  expect(received(server, acknowledge).map(({ body }) => body)).toEqual([
    { _id: permit._id, acknowledge_permit_complete_comment: 'Well done' },
    { _id: permit._id, acknowledge_permit_complete_comment: '' },
  ]);
  await expectListWithout(phone, permit.number, 'acknowledge completion');

  await phone.turnTo('History');
  await phone.turnTo('Close');
  await phone.openPermit(permit.number);
  await phone.expectText('Work Completed');
  await phone.tap('Close');
  await phone.expectPath('/tabs/pi-main?segment=record&detailSegment=closed');
  await phone.expectText(permit.number);

  // This permit is created only now, so it can appear only if the lists are loaded again on the
  // way home.
  const { number } = confinedSpacePermit(server.world, 'submitted');
  await phone.goHome();
  await phone.openPermit(number);
  await phone.expectPath('/tabs/pi-approved');
});

test('shows who may still be inside after work was terminated', async ({ phone, server }) => {
  // The permit is terminated while Kumar has an entry but no exit, and with a second oxygen
  // reading of 17. Both dangers have to remain visible after the work has ended.
  const permit = confinedSpacePermit(server.world, 'entered', { gasTest: { second_intake_oxygen: 17 } });
  decideAsUsual(server.world, permit, 'terminated');
  const dangers = [
    'Kumar a/l Rajan: No exit recorded. Check that this person is out.',
    'Gas reading out of safe range! Gas Oxygen 17%',
  ];
  await phone.signInAs('noraini', 'Permit Issuer');
  await phone.turnTo('Endorse');
  await expect(phone.permitCard(permit.number)).toContainText(dangers[0]);
  await phone.openPermit(permit.number);
  for (const danger of dangers) await expect(phone.page.getByText(danger)).toBeInViewport();
  await phone.tap('Acknowledge');
  // The element's text runs its parts together without a separator, hence the empty join. This
  // also fixes the order: the missing exit first, then the gas reading.
  await expect(phone.page.getByRole('alertdialog')).toContainText(dangers.join(''));

  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.turnTo('Terminated');
  await phone.openPermit(permit.number);
  const roles = phone.page.locator('app-permit-roles');
  for (const danger of dangers) await expect(roles.getByText(danger)).toBeInViewport();
});

test('shows no permits of another list if one fails', async ({ phone, server }) => {
  confinedSpacePermit(server.world, 'acknowledged');
  await phone.signInAs('noraini', 'Permit Issuer');
  await phone.turnTo('History');
  await phone.turnTo('Close');
  // The closed permits must really be on screen first. Otherwise their absence after the failed
  // request would not show that the old list was cleared.
  await phone.expectText('CS-');
  server.rehearsal.refuse('GET permit/role-assignment/get-active-permit-list', 'Closed', { httpStatus: 503 });
  await phone.turnTo('Endorse');
  await phone.expectToast('Closed');
  await expect(phone.page.getByText('CS-')).toHaveCount(0);
  await phone.tap('Not loaded. Try again');
  await phone.expectText('Acknowledge Completion');
});

test('offers no decision on a permit that has been cancelled', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer');
  await phone.openPermit(permit.number);
  await phone.tick('Permit to Work Rejected');
  await phone.fill('Comments', 'The cones are missing');
  // The permit is cancelled on the server while the rejection is already filled in, so the page
  // still offers a decision that is no longer open.
  decide(server.world, permit, 'cancelled');
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  await phone.expectText('Cancelled');
  await expect(submit(phone)).toHaveCount(0);
  // The page has to look at the current state before it sends. With no evaluation received, the
  // toast comes from that look and not from a refused rejection.
  expect(received(server, 'POST permit/evaluate-permit-request')).toHaveLength(0);
});
