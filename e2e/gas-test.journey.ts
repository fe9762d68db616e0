/*
 * Checks the gas test of a permit from the detector's details to the saved part, and above all the
 * rules about time. The second reading opens 270 seconds after the first, and readings over an
 * hour old must be taken again. Most waits run on the page's fake clock: runFor lets timers fire
 * on the way, fastForward jumps ahead, and setSystemTime changes only the time of day. Tests start
 * from a demo permit, work through the phone, then compare the request the server received. Some
 * change the server's record directly, as another phone would.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import {
  MORNING,
  SAVE_PART,
  aPhoto,
  expect,
  expectRequest,
  received,
  sentPart,
  storedPart,
  submitAndLoseResponse,
  test,
} from './journey.ts';
import type { Phone } from './phone.ts';

const UNSAFE = 'Input out of safe range';

/**
 * Both readings have the same labels, so the group tells them apart. A label matches on a part of
 * it, which is why "Toxic Gas (Hydrogen" is enough.
 */
const field = (phone: Phone, reading: string, gas: string) =>
  phone.page.getByRole('group', { name: reading }).getByLabel(gas);

/**
 * Completes the detector step except for the calibration date. Next stays disabled without that
 * date, so it has to be entered before this is called.
 */
async function showDetector(phone: Phone): Promise<void> {
  await phone.photograph('Photo Calibration Sticker');
  await phone.photograph('Photo PGD Accessory');
  await phone.tap('Next');
}

test('sends two readings, 270 seconds apart, despite interruptions', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  // An iPhone enters today's date as soon as the calendar opens.
  await phone.fill('Calibration Expiration Date', '2026-12-23');
  await phone.expectText('Calibration Expiration Date is missing');
  await phone.fill('Calibration Expiration Date', '2035-03-31');
  await showDetector(phone);

  const second = field(phone, '2nd Reading', 'Gas Oxygen');
  const submit = phone.button('Submit');
  // The step is also in view in landscape, on a small screen and in large type.
  for (const [width, height, type] of [
    [740, 360, '100%'],
    [320, 568, '100%'],
    [360, 740, '130%'],
    [360, 740, '100%'],
  ] as const) {
    await phone.page.setViewportSize({ width, height });
    // The last round restores normal type on a screen of 360 by 740, and the rest of the test runs
    // with that.
    await phone.page.evaluate((type) => (document.documentElement.style.fontSize = type), type);
    const first = field(phone, '1st Reading', 'Flammable Gas');
    for (const needed of [phone.page.getByText('FARID BIN HASSAN'), first, submit]) {
      await expect(needed).toBeInViewport({ ratio: 0.6 });
    }
  }
  // A decimal comma and spaces around a number are accepted: these arrive as 10.5 and 20.9. Only
  // 10.5 is outside the safe range, hence one warning.
  await phone.measure('1st', ['10,5', ' 20.9 ', '0', '3']);
  await expect(phone.page.getByRole('status').getByText(UNSAFE)).toHaveCount(1);
  await phone.tap('Take photo: 1st Gas Reading');
  await phone.closeCamera();
  // The wait doesn't start with the photo but before it. Of the 270 seconds 180 have passed when
  // the photo is taken, and the 90 that remain are shown as 1 minute.
  await phone.page.clock.runFor(180_000);
  await phone.photograph('1st Gas Reading');
  await phone.expectText('Countdown minutes: 1');
  await expect(second).toBeDisabled();
  // Android drops the page while the camera is open.
  await phone.tap('See photo: 1st Gas Reading');
  await phone.tap('Retake');
  await phone.page.reload();
  await phone.expectText('Countdown minutes: 1');
  await expect(second).toBeDisabled();
  // Changing the phone's clock doesn't shorten the wait.
  await phone.page.clock.setSystemTime(MORNING + 1_800_000);
  // Since the wait began, 180 + 12 = 192 seconds have run, so the field stays closed although the
  // clock shows half an hour more.
  await phone.page.clock.runFor(12_000);
  await expect(second).toBeDisabled();
  // 192 + 80 = 272 seconds, just past the 270 that are needed.
  await phone.page.clock.runFor(80_000);
  await expect(second).toBeEnabled();
  await phone.measure('2nd', ['1', '19,4', '25', '1,500']);
  // The count covers both readings: 10.5 from the first and one value of the second.
  await expect(phone.page.getByText(UNSAFE)).toHaveCount(2);
  await phone.photograph('2nd Gas Reading');
  // "1,500" could mean 1.5 or 1500.
  await phone.expectText('Enter a number, such as 0.125');
  await expect(submit).toBeDisabled();
  await field(phone, '2nd Reading', 'Toxic Gas (Hydrogen').fill('1,5');

  // The refusal comes with a status of success, so the client has to find it in the response
  // itself.
  server.rehearsal.refuse(SAVE_PART, 'The permit is locked', { httpStatus: 200 });
  await submit.click();
  await phone.expectToast('The permit is locked');
  await phone.page.context().setOffline(true);
  await submit.click();
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  // The session ends while the phone is offline, so the next request leads to the sign-in.
  server.world.sessions.clear();
  await phone.page.context().setOffline(false);
  await phone.tap('Sign in');
  await phone.enterSignIn('farid', 'Authorised Gas Tester');
  await phone.takePhoto();
  // Only this value is entered again. The others, such as 19.4 and 25, must have outlasted the
  // sign-in, as the request below contains them.
  await phone.measure('2nd', ['2']);
  // The server applies the request. The record shows that an hour later, even though the role assignments can't be loaded.
  await submitAndLoseResponse(phone, 'Submit', 'update-work-type-form');
  // 3,700,000 ms are 61 minutes and 40 seconds. Readings that were never saved would have expired
  // by now, but these are on the server, so Submit has to end on the landing page.
  await phone.page.clock.fastForward(3_700_000);
  const ROWS = 'GET permit/role-assignment/get-permit-role-assignment-by-permit';
  for (let look = 0; look < 2; look++) server.rehearsal.refuse(ROWS, 'Too busy');
  await phone.page.reload();
  await submit.click();
  await phone.expectPath('/tabs/agt-landing');
  // Typed text has become numbers, with 1,5 sent as 1.5, and the calibration date is midnight at
  // the start of the day at +08:00.
  await expectRequest(
    server,
    SAVE_PART,
    sentPart(permit, 'agt', {
      PGD_calibration_expiry_date: Date.parse('2035-03-31T00:00+08:00'),
      PGD_calibration_expiry_date_image_url: aPhoto,
      PGD_accessories_image_url: aPhoto,
      PGD_accessories_image_recognition: [
        { object: 'gas_detector', label_confidence: 'Recognised', confidence: 0.95 },
        { object: 'sampling_pump', label_confidence: 'Recognised', confidence: 0.95 },
      ],
      first_reading_datetime: expect.any(Number),
      first_intake_methane: 10.5,
      first_intake_oxygen: 20.9,
      first_carbon_monoxide: 0,
      first_hydrogen_sulfide: 3,
      first_reading_image_url: aPhoto,
      second_reading_datetime: expect.any(Number),
      second_intake_methane: 2,
      second_intake_oxygen: 19.4,
      second_carbon_monoxide: 25,
      second_hydrogen_sulfide: 1.5,
      second_reading_image_url: aPhoto,
    }),
  );
  await phone.expectText('Gas reading out of safe range!');
});

test('copies an earlier detector, and warns of its expired calibration', async ({ phone, server }) => {
  // A date without a time is parsed as midnight UTC. At +08:00 that is 8 in the morning, still on
  // 31 January.
  const gasTest = { PGD_calibration_expiry_date: Date.parse('2026-01-31') };
  const earlier = confinedSpacePermit(server.world, 'filled in', { gasTest });
  const permit = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  const next = phone.button('Next');
  const data = { message: 'You have no earlier permit to copy from' };
  // Only the first copy is refused. It must leave the step incomplete, and the same tap then
  // works.
  server.rehearsal.refuse('GET permit/duplicate-permit-record', data.message, { data });
  await phone.tap('Copy');
  await phone.expectToast(data.message);
  await expect(next).toBeDisabled();

  await phone.tap('Copy');
  await phone.expectText('PGD Calibration date is expired!');
  await expect(phone.field('Calibration Expiration Date')).toHaveValue('2026-01-31');
  // A new photo of the sticker may show another date. The one that is entered then stays.
  await phone.tap('See photo: Photo Calibration Sticker');
  await phone.tap('Retake');
  await phone.takePhoto();
  // Retaking the sticker's photo empties the date, so it has to be entered again.
  await phone.expectText('Calibration Expiration Date is missing');
  await phone.fill('Calibration Expiration Date', '2026-01-31');
  await phone.tap('Copy');
  await expect(phone.field('Calibration Expiration Date')).toHaveValue('2026-01-31');
  await phone.tap('See photo: Photo Calibration Sticker');
  await phone.tap('Remove');
  await expect(next).toBeDisabled();
  await phone.photograph('Photo PGD Accessory');
  // The accessory photo was stored last. Its name is kept here, before later photos follow it.
  const own = expect.stringContaining([...server.world.files.keys()].at(-1)!);
  // Copying fills the gap left by the removed sticker photo, but doesn't replace the user's own
  // accessory photo. The request at the end must contain that one.
  await phone.tap('Copy');
  // An expired calibration warns, but doesn't block the next step.
  await next.click();
  await phone.expectText('Please note that PGD calibration is expired!');

  // The page stays open for more than an hour.
  await phone.photograph('1st Gas Reading');
  // The page has to notice the expiry by itself, without a tap. As the first reading is gone, the
  // second is closed again.
  await phone.page.clock.fastForward(3_700_000);
  await phone.expectToast('The gas readings were over an hour old');
  await expect(field(phone, '2nd Reading', 'Gas Oxygen')).toBeDisabled();

  await phone.photograph('1st Gas Reading');
  // The photo alone has started the wait: the numbers of both readings follow only afterwards.
  await phone.page.clock.runFor(270_000);
  await phone.photograph('2nd Gas Reading');
  for (const reading of ['1st', '2nd']) await phone.measure(reading, ['2', '20.9', '3', '1']);
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
  const taken = { reading_datetime: expect.any(Number), reading_image_url: aPhoto };
  // Builds four expected entries, such as first_reading_datetime and second_reading_image_url.
  const readings = ['first', 'second'].flatMap((which) =>
    Object.entries(taken).map(([name, value]) => [`${which}_${name}`, value]),
  );
  // Later entries replace earlier ones, so the times, photos and accessories of this test win over
  // the copied record. The gas values are still those of the earlier permit, so the numbers typed
  // above must equal the demo data.
  await expectRequest(
    server,
    SAVE_PART,
    sentPart(permit, 'agt', {
      ...storedPart(earlier, 'agt'),
      ...Object.fromEntries(readings),
      PGD_accessories_image_url: own,
      PGD_accessories_image_recognition: expect.any(Array),
    }),
  );
});

test('corrects a submitted gas test without another wait', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  const before = storedPart(permit, 'agt');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  // Opens the submitted test for correction. Waiting for 20.9 makes sure that the saved values are
  // filled in before a test changes them.
  const correct = async () => {
    await phone.openPermit(permit.number);
    await phone.tap('Edit Permit');
    await phone.tap('Next');
    await expect(field(phone, '2nd Reading', 'Gas Oxygen')).toHaveValue('20.9');
  };
  await correct();
  await phone.measure('1st', ['3']);
  await phone.measure('2nd', ['4']);
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
  // The times and photos stay as they were: only the two typed values differ.
  const corrected = { ...before, first_intake_methane: 3, second_intake_methane: 4 };
  await expectRequest(server, SAVE_PART, sentPart(permit, 'agt', corrected));

  // A change to the second reading clears the rest of that reading, also if the permit has reloaded meanwhile.
  await correct();
  await phone.putAway();
  // Starts to listen before the phone is taken out, or the response could arrive unnoticed.
  const reloaded = phone.page.waitForResponse(`**/permit/${permit._id}`);
  await phone.takeOut(30);
  await reloaded;
  await phone.measure('2nd', ['5']);
  await phone.page.keyboard.press('Tab');
  await expect(phone.button('Take photo: 2nd Gas Reading')).toBeVisible();

  // The same if the user submits at once.
  await phone.goHome();
  // Finds 20.9 again, so the change abandoned above wasn't kept.
  await correct();
  await phone.tap('See photo: 2nd Gas Reading');
  await phone.tap('Retake');
  await phone.takePhoto();
  const submit = phone.button('Submit');
  await expect(submit).toBeEnabled();
  // The field still has the focus when Submit is tapped. The tap must not send the new oxygen
  // value together with old ones: it clears the old ones and keeps 21.
  await field(phone, '2nd Reading', 'Gas Oxygen').fill('21');
  await submit.tap();
  await phone.expectToast('The rest of the 2nd reading was cleared. Take the whole reading again.');
  await expect(submit).toBeDisabled();
  await expect(field(phone, '2nd Reading', 'Flammable Gas')).toHaveValue('');
  await expect(field(phone, '2nd Reading', 'Gas Oxygen')).toHaveValue('21');
  for (const gas of ['Flammable Gas', 'Toxic Gas (Carbon', 'Toxic Gas (Hydrogen']) {
    await field(phone, '2nd Reading', gas).fill('1');
  }
  // No further photo is needed, as the one retaken during this correction wasn't cleared.
  await submit.tap();
  await phone.expectPath('/tabs/agt-landing');
  await expectRequest(
    server,
    SAVE_PART,
    sentPart(permit, 'agt', {
      ...corrected,
      second_reading_datetime: expect.any(Number),
      second_intake_methane: 1,
      second_intake_oxygen: 21,
      second_carbon_monoxide: 1,
      second_hydrogen_sulfide: 1,
      second_reading_image_url: expect.stringContaining('http'),
    }),
  );
  // One request for each completed correction. The abandoned one and the stopped Submit have sent
  // nothing.
  expect(received(server, SAVE_PART)).toHaveLength(2);
});

test('requires a new gas test if a permit is corrected on the next day', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'reopened', { ago: 17 });
  const before = storedPart(permit, 'agt');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await expect(phone.permitCard(permit.number)).toContainText('Measure again');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  await phone.expectToast('Take them again');
  for (const reading of ['1st', '2nd']) {
    await phone.measure(reading, ['2', '20.9', '3', '1']);
    await phone.photograph(`${reading} Gas Reading`);
    await phone.page.clock.runFor(270_000);
  }
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
  // Reads the record again after the save. The detector's photo is still the earlier one, while
  // the time of the first reading shows that the readings are new.
  const { PGD_accessories_image_url, first_reading_datetime } = storedPart(permit, 'agt');
  expect(PGD_accessories_image_url).toBe(before['PGD_accessories_image_url']);
  expect(first_reading_datetime).toBeGreaterThanOrEqual(MORNING);
  await expect(phone.permitCard(permit.number)).toContainText('Pending Resubmission', { ignoreCase: true });
  await expect(phone.permitCard(permit.number)).not.toContainText('Measure again');
});

test('never mixes a draft with a gas test that was submitted from another phone', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  const sent = storedPart(confinedSpacePermit(server.world, 'filled in'), 'agt');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.fill('Calibration Expiration Date', '2035-03-31');

  // Stands in for the other phone: the gas test is saved and the role's row is completed while a
  // draft exists here.
  permit.permit_forms.permit_form_work_type_confined_space!['form_segment_agt'] = sent;
  permit.rows.find(({ role }) => role === 'AGT')!.role_action = 'form completed';
  await phone.page.reload();
  await phone.expectToast('Your entries are kept');
  await expect(phone.field('Calibration Expiration Date')).toHaveValue('2035-03-31');
  // The saved test has photos of the detector, but the draft has none. Next would be enabled if
  // the two were merged.
  await expect(phone.button('Next')).toBeDisabled();

  // A new test has to wait for its second reading, whatever was measured on another phone.
  await showDetector(phone);
  await expect(field(phone, '2nd Reading', 'Gas Oxygen')).toBeDisabled();
});

test("shows a colleague's gas test before it is replaced", async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  await phone.measure('1st', ['3']);
  // storedPart gives the server's own object, so this changes the saved record while the
  // correction is open.
  Object.assign(storedPart(permit, 'agt'), { first_intake_oxygen: 17 });
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  await phone.expectText('This part has already been recorded');
  await phone.expectText('17%');
  expect(received(server, SAVE_PART)).toEqual([]);
  // The first tap sent nothing and showed the colleague's 17%. Only this second tap, with that
  // record in view, replaces it.
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
});

test('sends no readings that have expired or were replaced by a newer test', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in', { ago: 3 });
  await phone.signInAs('farid', 'Authorised Gas Tester');
  const correct = async () => {
    await phone.openPermit(permit.number);
    await phone.tap('Edit Permit');
    await phone.tap('Next');
    await phone.measure('1st', ['3']);
  };
  await correct();
  await phone.tap('See photo: 2nd Gas Reading');
  await phone.tap('Retake');
  await phone.takePhoto();
  await expect(phone.button('Submit')).toBeEnabled();
  // 59 minutes and 30 seconds: the retaken reading is still valid when Submit is tapped.
  await phone.page.clock.fastForward(3_570_000);
  const release = server.rehearsal.hold(`GET permit/${permit._id}`);
  await phone.tap('Submit');
  // Before it sends, the client loads the permit, and that response is held back. The 40 seconds
  // bring the reading to 60 minutes and 10 seconds, so its age has to be checked again after the
  // load.
  await phone.page.clock.runFor(40_000);
  release();
  await phone.expectToast('Not sent: the gas readings are over an hour old');
  await phone.expectText('This part has already been recorded');

  await phone.goHome();
  await correct();
  const now = server.world.now();
  // A complete newer test, with 300 seconds between its readings. The open correction is based on
  // the one before it and can't be sent any more.
  const newer = { first_reading_datetime: now - 300_000, second_reading_datetime: now };
  Object.assign(storedPart(permit, 'agt'), newer);
  await phone.tap('Submit');
  await phone.expectToast('The gas readings were over an hour old');
  await expect(phone.button('Submit')).toBeDisabled();
  expect(received(server, SAVE_PART)).toEqual([]);
});

test("keeps the field in sight above an iPhone's keyboard", async ({ nativePhone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  const phone = await nativePhone('ios');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  const last = field(phone, '1st Reading', 'Toxic Gas (Hydrogen');
  await last.click();
  await phone.report('Keyboard', 'keyboardWillShow', { keyboardHeight: 336 });
  // The keyboard takes 336 of 740 pixels, which leaves 404.
  await phone.page.setViewportSize({ width: 360, height: 404 });
  await expect(last).toBeInViewport({ ratio: 0.9 });
  // "Next" on the keyboard moves the focus, without scrolling.
  const next = field(phone, '2nd Reading', 'Gas Oxygen');
  // With preventScroll the browser leaves the page where it is, so the client has to bring the
  // field into view.
  await next.evaluate((field) => field.focus({ preventScroll: true }));
  await expect(next).toBeInViewport({ ratio: 0.9 });
});

test("keeps readings when the phone's clock is corrected", async ({ nativePhone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  const phone = await nativePhone('android');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.fill('Calibration Expiration Date', '2035-03-31');
  await showDetector(phone);
  await phone.photograph('1st Gas Reading');
  await phone.measure('1st', ['2', '20.9', '3', '1']);
  const wait = phone.page.getByText('2nd reading in');
  const before = await wait.innerText();
  await phone.page.clock.setSystemTime(MORNING + 7_200_000);
  // The changed text shows that the page has taken in the new time. Without this wait, the checks
  // below could pass too early.
  await expect(wait).not.toHaveText(before);
  await expect(field(phone, '1st Reading', 'Gas Oxygen')).toHaveValue('20.9');
  await expect(phone.page.locator('ion-toast')).toHaveCount(0);
  // The phone ends the client, and its clock is set back. Old readings must not count as new ones.
  await phone.page.reload();
  await expect(field(phone, '1st Reading', 'Gas Oxygen')).toHaveValue('20.9');
  const step = phone.page.url();
  // Leaving for an empty page ends the client, so it can't follow the change of the clock. Its
  // address was kept to return to the same step.
  await phone.page.goto('about:blank');
  await phone.page.clock.setSystemTime(MORNING);
  // The clock now shows 61 minutes after MORNING, 59 minutes earlier than before the client ended.
  // Judged by the corrected clock alone, the readings could seem to lie in the future, yet they
  // have to expire.
  await phone.page.clock.fastForward('01:01:00');
  await phone.page.goto(step);
  await phone.expectToast('The gas readings were over an hour old');
  await expect(field(phone, '1st Reading', 'Gas Oxygen')).toHaveValue('');
});
