import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { actingAs } from '../permit-server/demo/replay.ts';
import { enter } from '../permit-server/permits/decisions.ts';
import { aPhoto, expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const ROWS = 'GET permit/role-assignment/get-permit-role-assignment-by-permit';

type Progress = Parameters<typeof confinedSpacePermit>[1];

/** The console's buttons by the last event of the permit. Disabled buttons are in brackets. */
const OFFERS: [Progress, string[]][] = [
  ['requested', ['(Submit Permit)', 'Edit Permit', 'Close']],
  ['filled in', ['Submit Permit', 'Edit Permit']],
  ['submitted', ['(Submitted)', 'Close']],
  ['rejected', ['Permit Rejected']],
  ['reopened', ['Submit Permit', 'Edit Permit']],
  ['accepted', ['(Closed (PTW Ditamatkan))', 'Terminated (PTW Dibatalkan)']],
];

async function offered(phone: Phone): Promise<string[]> {
  const controls = phone.page
    .locator('app-permit-screen .content')
    .locator('> button, > a, > .staying > :is(button, a), > app-permit-ending .pair > button');
  return controls.evaluateAll((found) =>
    found.map((control) => {
      const text = control.textContent!.trim();
      return (control as HTMLButtonElement).disabled ? `(${text})` : text;
    }),
  );
}

for (const [progress, offers] of OFFERS) {
  test(`offers ${offers.join(', ')} for a permit that was ${progress}`, async ({ phone, server }) => {
    const permit = confinedSpacePermit(server.world, progress);
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.openPermit(permit.number);
    await phone.expectPath(`/tabs/es-main?permitId=${permit._id}`);
    await expect.poll(() => offered(phone)).toEqual(offers);
  });
}

test('shows warnings and the next step for every permit in the list', async ({ phone, server }) => {
  const safe = confinedSpacePermit(server.world, 'approved');
  const unsafe = confinedSpacePermit(server.world, 'filled in', { gasTest: { second_intake_oxygen: 19.4 } });
  confinedSpacePermit(server.world, 'terminated');
  await phone.signInAs('aminah', 'Entry Supervisor');

  await expect(phone.permitCard(unsafe.number)).toContainText('Gas reading out of safe range!');
  await expect(phone.permitCard(safe.number)).not.toContainText('Gas reading');
  await phone.permitCard(safe.number).getByRole('button', { name: 'pending ES acceptance' }).click();
  await phone.expectPath(`/tabs/es-accept-approval?permitId=${safe._id}`);
});

test('accepts an approved permit; a refusal changes nothing', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'approved', {
    ago: 2,
    ae: ['person-kumar', 'person-jamal', 'person-osman', 'person-chong'],
    gasTest: { second_intake_oxygen: 17 },
  });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.expectText('5 h 59 min left to start');
  const accept = phone.button('Accept Permit and Start Work');
  await expect(accept).toBeDisabled();
  await expect(phone.button('Cancel')).toBeDisabled();
  await phone.tick('Saya memahami');
  // A day later, the confirmation has expired.
  await phone.page.clock.fastForward(86_400_000);
  await expect(accept).toBeDisabled();
  await phone.expectText(/^Too old: gas reading from 23-12-2026.*after the Entry Supervisor accepts/);
  await phone.tick('Saya memahami');
  // The warning is in view beside the button, however long the team's list is.
  await accept.scrollIntoViewIfNeeded();
  await expect(phone.page.getByText('Gas reading out of safe range!').last()).toBeInViewport();
  await expect(accept).toContainClass('danger-button');

  server.rehearsal.refuse('POST permit/accept-permit-request', 'Too late', { httpStatus: 200 });
  await accept.click();
  await phone.expectToast('Too late');
  await expect(phone.field('Saya memahami')).toBeChecked();
  // People may enter as soon as the permit is accepted. The request times out early, so that the user can stop work.
  const release = server.rehearsal.hold('POST permit/accept-permit-request');
  await accept.click();
  await expect.poll(() => received(server, 'POST permit/accept-permit-request').length).toBe(2);
  await phone.page.clock.fastForward(9000);
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  release();
  await expect.poll(() => permit.status).toBe('ACCEPTED');
  await accept.click();
  await phone.expectText('Please alert Authorized Entrant(AE) to get ready for manhole entry');
  await phone.tap('OK');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/accept-permit-request', { _id: permit._id });
  await phone.expectText('start work and close');
});

test('submits, and submits again after a rejection', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'rejected');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await expect(phone.permitCard(permit.number)).toContainText('needs a barrier');
  await phone.openPermit(permit.number);
  await phone.tap('Permit Rejected');
  await phone.expectText('Rejected by PI');
  await phone.tap('Edit');
  await expectRequest(server, 'POST permit/acknowledge-permit-reject', { _id: permit._id });
  await phone.tap('Edit Permit');
  const reason = phone.page.getByText('The manhole needs a barrier on the road side');
  await expect(reason).toBeVisible();
  await phone.open(`tabs/es-main?permitId=${permit._id}`);
  await expect(reason).toBeVisible();

  // An iPhone that is short of memory reloads the page.
  const submit = phone.button('Submit Permit');
  await expect(submit).toBeEnabled();
  await phone.page.reload();
  await expect(submit).toBeEnabled();
  // The client reloads the permit before it submits the decision, and afterwards. The second response is delayed.
  const [before, after] = [1, 2].map(() => server.rehearsal.hold(`GET permit/${permit._id}`));
  before();
  await submit.click();
  await expectRequest(server, 'POST permit/review-permit-request', {
    _id: permit._id,
    review_result: true,
    es_last_login_fr_image_url: aPhoto,
  });
  await expect(submit).toBeDisabled();
  after();
  await expect(phone.button('Submitted')).toBeDisabled();
  await expect(reason).toHaveCount(0);
  await phone.goHome();
  await phone.expectPath('/tabs/es-landing');
});

test('scrolls a long list of reasons together with the buttons below it', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'rejected');
  const reasons = Array.from({ length: 12 }, (_, index) => `${index + 1}. The manhole needs another barrier`);
  permit.evaluate_comment = [reasons.join('\n')];
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.page.setViewportSize({ width: 320, height: 480 });
  await phone.tap('Permit Rejected');
  const question = phone.page.getByRole('alertdialog');
  await question.getByText('1. The manhole').hover();
  await phone.page.mouse.wheel(0, 2000);
  await expect(question.getByRole('button').last()).toBeInViewport({ ratio: 1 });
});

test("offers no submission while the team's tasks aren't loaded", async ({ phone, server }) => {
  const again = phone.button('Not loaded. Try again');
  const rejected = confinedSpacePermit(server.world, 'rejected');
  const permit = confinedSpacePermit(server.world, 'filled in', { gasTest: { second_intake_oxygen: 17 } });
  await phone.signInAs('aminah', 'Entry Supervisor');
  const release = server.rehearsal.hold(ROWS);
  await phone.openPermit(permit.number);
  await expect(again).toBeVisible();
  await phone.expectText('Gas reading out of safe range!');
  expect(await offered(phone)).toEqual(['Edit Permit', 'Close']);
  release();
  await expect(phone.button('Submit Permit')).toBeEnabled();
  await expect(again).toHaveCount(0);

  server.rehearsal.refuse(ROWS, 'Too busy');
  await phone.open(`tabs/es-main?permitId=${rejected._id}`);
  await phone.expectText("The team's tasks couldn't be loaded");
  expect(await offered(phone)).toEqual(['Close']);
  await again.click();
  await expect(phone.button('Permit Rejected')).toBeVisible();
  await expect(again).toHaveCount(0);
});

test('cancels a rejected permit', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'rejected');
  permit.evaluate_comment = 'Too deep' as never; // Some records have a text where others have a list.
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.tap('Permit Rejected');
  await phone.expectText('Too deep');
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/cancel-permit-request', { _id: permit._id });
  await expect(phone.permitCard(permit.number)).toHaveCount(0);
});

test('records exits and closes with a photo of the site', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'entered', { ae: ['person-kumar', 'person-jamal'] });
  const { form_segment_ae } = permit.permit_forms.permit_form_work_type_confined_space!;
  form_segment_ae!.push({ ae_id: 'person-kumar', is_healthy: false }); // the entrant's later correction
  await phone.signInAs('aminah', 'Entry Supervisor');
  // The permit itself also shows who is inside, so the failed request doesn't matter.
  server.rehearsal.refuse(ROWS, 'Too busy');
  await phone.openPermit(permit.number);
  await expect(phone.button('AE Exited')).toHaveCount(2);
  await phone.photograph('Closing photo');
  const haveExited = phone.field('Authorised Entrant have exited');
  await expect(haveExited).not.toBeChecked();
  await phone.tap('Cancel');
  await phone.tap('Confirm');
  await phone.expectToast('Not cancelled');
  expect(permit.status).toBe('ACCEPTED');

  const close = phone.button('Closed (PTW Ditamatkan)');
  await expect(phone.button('Terminated (PTW Dibatalkan)')).toBeEnabled();
  await expect(close).toBeDisabled();
  await phone.tap(/^To close, every entrant must be out/);
  await expect(phone.button('AE Exited').first()).toBeFocused();

  // Recording an exit doesn't wait until the permit has been reloaded.
  const release = server.rehearsal.hold(`GET permit/${permit._id}`);
  for (const [name, ae_id] of [
    ['Jamal bin Idris', 'person-jamal'],
    ['Kumar a/l Rajan', 'person-kumar'],
  ]) {
    const exited = phone.page.locator('.row', { hasText: name }).getByRole('button', { name: 'AE Exited' });
    await exited.click();
    await expect(phone.page.getByRole('alertdialog')).toContainText(name);
    // Coming out isn't dangerous.
    await expect(phone.button('Submit')).toContainClass('primary');
    await phone.tap('Submit');
    await expectRequest(server, 'POST permit/update-ae-exit-time', { _id: permit._id, ae_id });
  }
  release();
  for (const exited of await phone.button('AE Exited').all()) await expect(exited).toBeDisabled();

  // The photo was taken while the entrants were still inside.
  await expect(close).toBeDisabled();
  await expect(haveExited).not.toBeChecked();
  await phone.expectText('Take a new photo: people have gone in or out since');
  await phone.tap('To close, photograph the site as it is left now');
  await expect(phone.button('See photo: Closing photo')).toBeFocused();
  await phone.tap('See photo: Closing photo');
  await phone.tap('Retake');
  await phone.takePhoto();
  await expect(haveExited).toBeChecked();
  const refusal = `Not yet: ${'the site has to be swept first. '.repeat(5)}`;
  server.rehearsal.refuse('POST permit/close-permit', refusal);
  await close.click();
  await phone.expectText(/^Not yet/);
  await close.click();
  await phone.expectPath('/tabs/es-landing');
  await phone.expectText('Success');
  await expect(phone.page.getByText(/^Not yet/)).toHaveCount(0, { timeout: 1000 });
  await expectRequest(server, 'POST permit/close-permit', {
    _id: permit._id,
    permit_site_image_url: aPhoto,
  });
  await phone.turnTo('Closed');
  await phone.expectText(permit.number);
  await phone.open(`tabs/es-main?permitId=${permit._id}`);
  await expect(phone.button('New Permit')).toBeVisible();
  await expect(phone.button('Cancel')).toHaveCount(0);
});

test('keeps showing who is inside if the connection breaks after an exit', async ({ phone, server }) => {
  const ae = ['person-kumar', 'person-jamal'];
  const permit = confinedSpacePermit(server.world, 'entered', { ae, gasTest: { second_intake_oxygen: 17 } });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  const exited = phone.button('AE Exited');
  await exited.first().click();
  const { page } = phone;
  await page.route('**/update-ae-exit-time', async (route) => {
    const response = await route.fetch();
    await page.route('**/api/**', (request) => request.abort());
    await route.fulfill({ response });
  });
  await phone.tap('Submit');
  await phone.expectText('Updated 10:00. People may have gone in');
  await phone.expectText('Jamal bin Idris');
  await phone.expectText('Gas reading out of safe range!');

  // The recorded exit needs no second tap, until the entrant goes in again.
  const enabled = exited.and(page.locator(':enabled'));
  await expect(enabled).toHaveCount(1);
  await expect(page.locator('.row', { hasText: 'Jamal bin Idris' }).locator(exited)).toBeEnabled();
  await page.unrouteAll();
  const entrant = permit.rows.find(({ role_user_id }) => role_user_id === 'person-kumar')!;
  Object.assign(entrant, { entry_time: server.world.now(), exit_time: null });
  await phone.putAway();
  await phone.takeOut(1);
  await expect(enabled).toHaveCount(2);
});

test('names who is inside when work is terminated: not who has just left, but who has just gone in', async ({
  phone,
  server,
}) => {
  const { world } = server;
  const permit = confinedSpacePermit(world, 'accepted', {
    ae: ['person-kumar', 'person-jamal', 'person-osman'],
  });
  const goIn = (entrant: string) => enter(world, permit, actingAs(world, permit, 'AE', entrant));
  for (const entrant of ['person-kumar', 'person-jamal']) goIn(entrant);
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  const exited = phone.page.locator('.row', { hasText: 'Kumar a/l Rajan' }).getByText('AE Exited');
  await expect(exited).toBeEnabled();
  // The exit is recorded, but the permit reloads slowly.
  const release = server.rehearsal.hold(`GET permit/${permit._id}`);
  await exited.click();
  await phone.tap('Submit');
  await phone.expectText('Inside: Jamal bin Idris');
  await expect(exited).toBeDisabled();
  release();
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.takePhoto();
  await expect(phone.page.getByRole('alertdialog')).toContainText('Inside: Jamal bin Idris');
  goIn('person-osman');
  await phone.tap('Confirm');
  const message = phone.page.getByRole('alertdialog', { name: 'Check that everyone is out' });
  for (const text of [permit.number, 'Jamal bin Idris', 'Osman bin Daud']) {
    await expect(message).toContainText(text);
  }
  await expect(message).not.toContainText('Kumar');
});

test("terminates work that can't be closed, with a reason", async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  // The button is also in view on a small screen.
  await phone.page.setViewportSize({ width: 360, height: 568 });
  const terminate = phone.button('Terminated (PTW Dibatalkan)');
  await expect(terminate).toBeInViewport();
  await phone.photograph('Closing photo');

  // An entrant goes in meanwhile, and only the entrant's role assignment shows it.
  enter(server.world, permit, actingAs(server.world, permit, 'AE'));
  delete permit.permit_forms.permit_form_work_type_confined_space!.form_segment_ae![0].entry_time;
  const close = phone.button('Closed (PTW Ditamatkan)');
  await close.click();
  await phone.expectToast('To close, every entrant must be out');
  await expect(close).toBeDisabled();
  expect(permit.status).toBe('ACCEPTED');

  await terminate.click();
  await phone.fill('Please enter text', 'Flooded');
  server.world.sessions.clear();
  await phone.page.reload();
  await phone.tap('Sign in');
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.takePhoto();
  await terminate.click();
  await expect(phone.field('Please enter text')).toHaveValue('Flooded');
  await expect(phone.page.getByRole('alertdialog')).toContainText('Inside: Kumar a/l Rajan');
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/terminate-permit', {
    _id: permit._id,
    terminate_comment: 'Flooded',
    permit_site_image_url: aPhoto,
  });
  // This stays until the user confirms it.
  await phone.expectText('No exit recorded: Kumar a/l Rajan');
  await expect(phone.page.getByText('Please wait...')).toHaveCount(0);
  await phone.page.keyboard.press('Escape');
  await phone.tap('OK');
});

test('stops work at once, and aborts pending requests', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.photograph('Closing photo');
  const release = server.rehearsal.hold(`GET permit/${permit._id}`);
  await phone.tap('Closed (PTW Ditamatkan)');
  await phone.expectText('Please wait...');
  // Until the response arrives, the overlay blocks everything except terminating the permit.
  await phone.button('Home').click();
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  release();
  await phone.settled();
  expect(permit.status).toBe('TERMINATED');
  expect(received(server, 'POST permit/close-permit')).toHaveLength(0);

  const flooded = confinedSpacePermit(server.world, 'entered');
  await phone.page.reload();
  await phone.openPermit(flooded.number);
  server.rehearsal.hold('POST permit/update-ae-exit-time');
  await phone.tap('AE Exited');
  await phone.tap('Submit');
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.takePhoto();
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  expect(flooded.status).toBe('TERMINATED');

  const other = confinedSpacePermit(server.world, 'accepted');
  await phone.page.reload();
  await phone.openPermit(other.number);
  server.rehearsal.hold('POST attachment');
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.takePhoto();
  await phone.expectText('Uploading...');
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  expect(other.status).toBe('TERMINATED');

  const done = confinedSpacePermit(server.world, 'left');
  await phone.page.reload();
  await phone.openPermit(done.number);
  await phone.photograph('Closing photo');
  const answer = server.rehearsal.hold('POST permit/close-permit');
  await phone.tap('Closed (PTW Ditamatkan)');
  await expectRequest(server, 'POST permit/close-permit');
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.fill('Please enter text', 'Flooded');
  answer();
  await phone.expectPath('/tabs/es-landing');
  await expect(phone.page.locator('ion-alert')).toHaveCount(0);
  expect(done.status).toBe('CLOSED');
});

for (const why of ['the server stores none', 'the phone drops the page at its camera']) {
  test(`terminates work without a photo where ${why}`, async ({ phone, server }) => {
    const { _id, number } = confinedSpacePermit(server.world, 'accepted');
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.openPermit(number);
    const terminate = phone.button('Terminated (PTW Dibatalkan)');
    if (why.startsWith('the server')) {
      server.rehearsal.refuse('POST attachment', 'The storage is full');
      await phone.photograph('Closing photo');
      await phone.page.reload();
    } else {
      await phone.tap('Take photo: Closing photo');
      await phone.dropPage();
    }
    await phone.expectText('Without a photo, you can only terminate the work');
    await expect(phone.button('Closed (PTW Ditamatkan)')).toBeDisabled();
    await terminate.click();
    await phone.tap('Confirm');
    await phone.expectPath('/tabs/es-landing');
    await expectRequest(server, 'POST permit/terminate-permit', { _id, terminate_comment: '' });
  });
}

test('cancels the permit on screen, never the previous one', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'submitted');
  await phone.signInAs('aminah', 'Entry Supervisor');
  const cancel = phone.button('Cancel');
  await expect(cancel).toHaveCount(0);
  await phone.openPermit(permit.number);
  await cancel.click();
  await phone.tap('No');
  await phone.goHome();
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  await expect(cancel).toHaveCount(0);
  await phone.tap('Delete');
  await phone.openPermit(permit.number);
  await cancel.click();
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/cancel-permit-request', { _id: permit._id });
  expect(received(server, 'POST permit/cancel-permit-request')).toHaveLength(1);
  await expect(phone.page.getByText(permit.number)).toHaveCount(0);
});
