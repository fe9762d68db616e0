/*
 * Follows actions that are still waiting for an answer when their session ends, through Exit or on
 * the server. They must neither take effect for the next user nor stand in the way of the next
 * sign-in. Each test holds the answer its action waits for, ends the session, signs in again and
 * releases that answer last.
 */
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, received, test } from './journey.ts';

test('aborts a pending decision with its session, and never sends it for the next user', async ({
  phone,
  page,
  server,
}) => {
  const { rehearsal, world } = server;
  const running = highRiskPermit(world, 'approved');
  const rejected = highRiskPermit(world, 'rejected');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await expect(phone.button('Cancel Permit')).toBeVisible();
  // The confirmed cancellation waits for this list, so holding it stops the action before its own
  // request goes out.
  const release = rehearsal.hold('GET permit/role-assignment/get-active-permit-list');
  await phone.tap('Cancel Permit');
  await phone.tap('Confirm');
  await phone.openPermit(running.number);
  await phone.expectPath('/modalpopup');
  await phone.tap('Exit');
  await phone.tap('OK');
  await phone.enterSignIn('noraini', 'Permit Issuer');
  await phone.takePhoto();
  await phone.expectPath('/permitissuer');

  // Starts listening before the release. The checks below prove something only once the late
  // answer has arrived.
  const answered = page.waitForEvent('requestfinished', (request) =>
    request.url().includes('active-permit-list'),
  );
  release();
  await answered;
  await expect(phone.permitCard(running.number)).toBeVisible();
  expect(received(server, 'POST permit/cancel-permit-request')).toEqual([]);
  expect(rejected.status).toBe('REJECTED');
  await expect(page.locator('ion-toast')).toHaveCount(0);
});

test("allows a new sign-in while an action hangs, and keeps its user's draft", async ({
  phone,
  page,
  server,
}) => {
  const { rehearsal, world } = server;
  confinedSpacePermit(world, 'acknowledged');
  const release = rehearsal.hold('GET voc-config/tenant-voc-status');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.copy();
  await phone.tap('Locate');
  await phone.expectText(/Jalan Kavrena/);
  await phone.fill('Supervisor Mobile Number', '012345');
  const permit = world.permits.at(-1)!;
  // Next reads the permit again before it moves on. Holding that answer keeps the loading sign on
  // screen.
  const answerCheck = rehearsal.hold(`GET permit/${permit._id}`);
  await phone.tap('Next');
  await expect(page.locator('ion-loading')).toBeVisible();
  world.sessions.clear();
  release();
  await phone.tap('Sign in');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.takePhoto();
  await phone.expectPath('/tabs/es-workitem');
  // The answer from the old session arrives late and must not replace the number that was typed
  // before.
  answerCheck();
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('012345');
  await phone.tap('Next');
  await expect(phone.field('Select Number of AE')).toBeVisible();
});
