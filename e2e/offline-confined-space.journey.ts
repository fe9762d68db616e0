/*
 * Walks the offline confined-space permit through a phone's browser page, from filling in the
 * steps to what the server receives. A test either enters the data by hand or starts from a
 * prepared permit placed in the phone's storage. It then acts on the page and compares the permits
 * and photos kept on the phone with those in the server's world. Time is moved by the page's fake
 * clock, because readings and declarations expire. Going online can start the upload, which
 * empties the phone's list of permits, so checks of stored permits come before it.
 */
import { capturedConfinedSpace } from '../src/testing/offline-permits.ts';
import { MORNING, expect, received, test } from './journey.ts';
import { addPerson, enterOffline, inPreparation, openWith } from './offline.ts';
import type { Phone } from './phone.ts';

/**
 * The leading slash is what expectPath compares with. phone.open takes the same path without it,
 * hence the slice(1) at its calls.
 */
const LIST = '/tabs-offline/offline-cs-main';
const REVIEW = '/tabs-offline/offline-cs-pi-approve';
/**
 * The tests don't fix file names, so this accepts any JPEG path under /DATA/. It shows that a
 * photo is referenced, not that it is the right one; the first test compares the bytes separately.
 */
const aFile = expect.stringMatching(/^\/DATA\/.+\.jpg$/);

/** The card with this heading. */
const card = (phone: Phone, heading: string) =>
  phone.page.locator('.card', { has: phone.page.getByRole('heading', { name: heading, exact: true }) });

/** Expects the step with this heading. */
const isOn = (phone: Phone, heading: string) =>
  expect(phone.page.getByRole('heading', { level: 1, name: heading, exact: true })).toBeVisible();

/** Taps "Next" on steps without changing them. */
async function pass(phone: Phone, ...headings: string[]): Promise<void> {
  // Checking the heading before the tap means that a step which refuses to advance fails at the
  // next heading, instead of taking a second tap. Nothing is checked after the last tap, so a
  // caller that cares where it arrived has to check that itself.
  for (const heading of headings) {
    await isOn(phone, heading);
    await phone.tap('Next');
  }
}

/** The content of the phone's files, by their paths. */
const files = (phone: Phone) =>
  phone.page.evaluate(async () => {
    // Without a version number, an existing database opens as it is and no upgrade runs.
    const disc = indexedDB.open('Disc');
    await new Promise((opened) => (disc.onsuccess = opened));
    // Everything is fetched in one request, because the transaction would end while the code below
    // waits for a blob's bytes.
    const all = disc.result.transaction('FileStorage').objectStore('FileStorage').getAll();
    await new Promise((read) => (all.onsuccess = read));
    // A blob can't be returned from the page to the test, so the bytes travel as hex text. The
    // padding keeps two digits for each byte: 255 and 10 become "ff0a", not "ffa". An entry
    // without content gives an empty string.
    const read = async ({ path, content }: { path: string; content?: Blob }) => {
      const bytes = new Uint8Array(content ? await content.arrayBuffer() : []);
      return [path, Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')] as const;
    };
    return Object.fromEntries(await Promise.all(all.result.map(read)));
  });

test('records a permit without a network, and later uploads exactly that', async ({
  phone,
  page,
  server,
}) => {
  // The waits for the second gas reading run on the fake clock and hardly count towards this
  // limit. The many form steps and photos do.
  test.setTimeout(180_000);
  await enterOffline(phone, server, 'Confined Space');
  await phone.expectText('No active permits on this phone');
  await phone.tap('New Permit');

  await test.step('the Entry Supervisor', async () => {
    await phone.choose('Working Company', 'Sabar Elektrik');
    await phone.fill('LOR / REKTO', 'LOR 17');
    await phone.choose('Contract Type', 'TP (VO Duz)');
    await phone.fill('Number of Confined Space', '2');
    await phone.choose('Working State', 'Selangor');
    // The anchors keep the pattern from matching "Supervisor Mobile Number", which contains the
    // same word.
    await phone.fill(/^\s*Supervisor\s*$/, 'Ismail');
    // Typed key by key, so that the field handles the input as it does for a user. The record
    // later holds 0123456789: the +60 prefix has become a leading 0, and the space and hyphen are
    // gone.
    await phone.field('Supervisor Mobile Number').pressSequentially('+60 12-345 6789');
    await phone.tap('Locate');
    await expect(phone.button('Next')).toBeEnabled();
    // "Next" is disabled while the client looks for a better position.
    const find = await page.evaluateHandle(() => {
      // Holds back every position request until the test resolves this promise, which keeps the
      // search running long enough to see "Next" disabled. The real method is bound, since it
      // fails when called without its geolocation object.
      const { promise, resolve } = Promise.withResolvers<void>();
      const found = navigator.geolocation.getCurrentPosition.bind(navigator.geolocation);
      navigator.geolocation.getCurrentPosition = (...args) => void promise.then(() => found(...args));
      // A function can't be copied out of the page, so the test gets a handle to it and calls it
      // through find.evaluate.
      return resolve;
    });
    await phone.tap('Locate');
    await expect(phone.button('Next')).toBeDisabled();
    await find.evaluate((resolve) => resolve());
    await phone.tap('Next');

    await phone.choose('Division', 'NET');
    await phone.choose('Region', 'Central');
    await addPerson(phone, 'Noraini', 'the Permit Issuer');
    await phone.tap('Next');

    await phone.choose('Select Number of AE', '1');
    await addPerson(phone, 'Kumar', 'Authorised Entrant');
    await addPerson(phone, 'Siti', 'Stand-by Person');
    await phone.tap('Take photo: Photo of Authorised Gas Tester');
    await phone.dropPage();
    // Photos that were taken before are still shown.
    const face = phone.button('See photo: Photo of Stand-by Person').getByRole('presentation');
    // naturalWidth is 0 until the image has loaded, and stays 0 if loading fails. A visible
    // element alone wouldn't prove that the photo survived the dropped page.
    await expect
      .poll(() => face.evaluate((photo: HTMLImageElement) => photo.naturalWidth))
      .toBeGreaterThan(0);
    await addPerson(phone, 'Farid', 'Authorised Gas Tester');
    await addPerson(phone, 'Aminah', 'Entry Supervisor');
    await phone.tap('Next');

    // Unticking hot work also removes its evidence.
    await phone.tick('Welding');
    await phone.photograph('Portable Fire Extinguisher');
    await phone.tap('Agree');
    await phone.field('Welding').uncheck();
    await phone.tick('Heat Shrink Closure');
    // The first photo of the extinguisher went when Welding was unticked, so it has to be taken
    // again. The check of the upload expects a single fire_extinguisher photo.
    await phone.photograph('Portable Fire Extinguisher');
    await phone.photograph('Half Face Respirator With Cartridge');
    await phone.photograph('Team Photo');
    // The Agree given for Welding doesn't carry over to the new choice of hot work.
    await phone.expectText('Confirm the hot work');
    await phone.tap('Agree');
    await phone.expectText('Next, pass the phone to the Authorised Gas Tester: Farid');
    await phone.tap('Next');
  });

  await test.step('the gas tester', async () => {
    await expect(page.locator('app-offline-profile')).toHaveText(/Authorised Gas Tester\s*Farid/);
    await phone.photograph('Photo Calibration Sticker');
    await phone.photograph('Photo PGD Accessory');
    await phone.expectText('Calibration Expiration Date is missing');
    // The record holds this date as midnight at UTC+8, which is 16:00 UTC on 30 March. A
    // conversion based on UTC would be eight hours off.
    await phone.fill('Calibration Expiration Date', '2035-03-31');
    await phone.tap('Next');

    // The values go in as methane, oxygen, carbon monoxide and hydrogen sulfide. The decimal comma
    // is deliberate input: "10,5" has to arrive in the record as the number 10.5. That methane
    // value also causes the warning expected next.
    await phone.measure('1st', ['10,5', '20.9', '0', '3']);
    await phone.expectText('Input out of safe range');
    // The tap opens the camera, and the page is dropped before a picture is taken. The values must
    // survive this, while the photo is taken afresh after the return from the list.
    await phone.tap('Take photo: 1st Gas Reading');
    await phone.dropPage();
    // The countdown goes on while the user is in the list.
    await phone.goHome();
    await page.clock.runFor(170_000);
    await phone.tap('Continue');
    await phone.photograph('1st Gas Reading');
    await expect(card(phone, '2nd Reading - 5 minutes interval').getByRole('textbox').first()).toBeDisabled();
    await phone.expectText(/^2nd reading in 1 min/);
    // With the 170 seconds spent in the list, this makes 270 seconds since the values were
    // entered, and the second reading opens. The countdown therefore runs from the values and not
    // from the photo, which was taken just before this line.
    await page.clock.runFor(100_000);
    await phone.measure('2nd', ['1', '19.5', '25', '1.5']);
    await phone.photograph('2nd Gas Reading');
    await phone.tap('Next');
  });

  await test.step('the stand-by person', async () => {
    await phone.tap('SSKL Confirmation');
    await phone.tap('Agree');
    await phone.photograph('Work Tools');
    await phone.photograph('Peralatan Hygiene');
    await phone.photograph('Peralatan Keselamatan');
    await phone.photograph('Personal Protective Equipment (AE)');
    // The spaces around the text are there to be trimmed: the record is expected to hold "Rajah
    // A".
    await phone.fill('Input Rajah AKS', ' Rajah A ');
    for (const place of ['Front', 'Middle', 'End']) await phone.photograph(`Traffic Control (${place})`);
    await phone.expectText('Confirmation the traffic control layout');
    await phone.tap('Next');
  });

  await phone.expectText('Kumar: Healthy or Unhealthy?');
  // The two answers exclude each other and the last one counts, so the record has is_healthy set
  // to true.
  await phone.tick('Unhealthy');
  await phone.tick('Healthy');
  await phone.tap('Submit');
  await phone.expectPath(REVIEW);
  await phone.tick('Permit to Work Approved');
  // The first write fails because the phone is full. After that there is space again.
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      // Restoring the real method before throwing limits the failure to exactly one write. The
      // next attempt stores normally.
      Storage.prototype.setItem = setItem;
      throw new DOMException('Full', 'QuotaExceededError');
    };
  });
  await phone.tap('Submit');
  await phone.expectToast("This phone's storage is full");
  // The approval is still ticked after the failed write, so Submit can simply be repeated. Two
  // quick clicks must still create one permit, which the empty "others" below confirms.
  await phone.button('Submit').dblclick();
  await phone.expectPath(LIST);
  await expect(card(phone, 'Permit No: 1')).toContainText('Approved');
  // The 10.5 from the first reading is reported on the card, but it didn't prevent the approval.
  await expect(card(phone, 'Permit No: 1')).toContainText('Gas reading out of safe range!');
  expect(received(server, 'POST offline-zuvo/permit')).toEqual([]);

  // Read before the network returns, so that the comparison uses the bytes as they were before the
  // upload, whatever the upload does to the files.
  const onPhone = await files(phone);
  await page.context().setOffline(false);
  // The emptied list is the sign that the upload is done. Reading the server's permits earlier
  // could find none.
  await expect.poll(() => phone.kept('offline-permits')).toEqual([]);
  await phone.expectText('No active permits on this phone');
  const person = (name: string) => ({ full_name: name, ic: `${name}-1`, face_image_url: aFile });
  const evidence = ['work_tools', 'hygine_tools', 'safety_tools', 'personal_protective'];
  // The place labelled "End" on the form is called "back" in the record. These names, like those
  // in evidence, build the keys of the record and also give the expected order of the photo
  // groups.
  const traffic = ['front', 'middle', 'back'].map((place) => `traffic_control_${place}`);
  const [{ record, photos }, ...others] = server.world.offlinePermits;
  expect(others).toEqual([]);
  // toEqual also fails on additional fields that have a value, so data left behind by the unticked
  // choices or the dropped pages would show up here.
  expect(record).toEqual({
    permit_type: 1,
    permit_type_name: 'Confined Space Permit',
    permit_status: 'APPROVED',
    created_at: expect.any(Number),
    updated_at: expect.any(Number),
    tenant_id: 'tenant-1',
    contractor_id: 'contractor-3',
    permit_is_TP: true,
    permit_forms: {
      review_comment: [],
      evaluate_comment: [],
      permit_form_project_details: {
        project_title: 'LOR 17',
        project_number: '2',
        confined_space_number: '2',
        kq_supervisor: 'Ismail',
        kq_contact_number: '0123456789',
        project_coordinates: { lat: 3.139, long: 101.6869 },
        project_location: 'Selangor',
        administrative_division_type: 'STATE',
        administrative_division_id: 'state-selangor',
      },
      permit_form_permit_issuer: {
        division_id: 'division-net',
        division_values: [{ division_value_id: 'value-central', division_value_name: 'Central' }],
        permit_issuer: person('Noraini'),
      },
      permit_form_team_members: {
        ae_team_members: [person('Kumar')],
        sp: person('Siti'),
        agt: person('Farid'),
        es: person('Aminah'),
      },
      permit_form_work_type_confined_space: {
        form_segment_es: {
          welding_selected: false,
          heat_shrink_selected: true,
          fire_extinguisher_selected: true,
          fire_extinguisher_image_url: aFile,
          face_respirator_selected: true,
          face_respirator_image_url: aFile,
          team_image_url: aFile,
        },
        form_segment_agt: {
          PGD_calibration_expiry_date: Date.parse('2035-03-31T00:00+08:00'),
          PGD_calibration_expiry_date_image_url: aFile,
          PGD_accessories_image_url: aFile,
          first_intake_methane: 10.5,
          first_intake_oxygen: 20.9,
          first_carbon_monoxide: 0,
          first_hydrogen_sulfide: 3,
          first_reading_image_url: aFile,
          first_reading_datetime: expect.any(Number),
          second_intake_methane: 1,
          second_intake_oxygen: 19.5,
          second_carbon_monoxide: 25,
          second_hydrogen_sulfide: 1.5,
          second_reading_image_url: aFile,
          second_reading_datetime: expect.any(Number),
        },
        form_segment_sp: {
          SSKL_approve_date: expect.any(Number),
          input_rajah: 'Rajah A',
          ...Object.fromEntries([...evidence, ...traffic].map((name) => [`${name}_image_url`, aFile])),
          ...Object.fromEntries([...evidence, ...traffic].map((name) => [`${name}_image_recognition`, []])),
        },
        form_segment_ae: [{ is_healthy: true, ae_full_name: 'Kumar' }],
      },
    },
  });
  // The order counts. The faces come first, starting with the issuer, followed by the photos of
  // the hot work, the gas tester and the stand-by person.
  expect(photos.map(({ group }) => group)).toEqual([
    'pi_face',
    'es_face',
    'agt_face',
    'sp_face',
    'ae_team_members_face_1',
    'fire_extinguisher',
    'face_respirator',
    'team',
    'PGD_calibration_expiry_date',
    'PGD_accessories',
    'first_reading',
    'second_reading',
    ...evidence,
    ...traffic,
  ]);
  // The server gets each photo in the record unchanged, as a JPEG.
  const named = JSON.stringify(record).match(/\/DATA\/[^"]+/g)!;
  // The record names its files in another order than the photos are sent, so both sides are
  // sorted. A path that has no file on the phone gives undefined and fails the comparison, as does
  // a photo sent twice.
  expect(photos.map(({ bytes }) => bytes.toString('hex')).toSorted()).toEqual(
    named.map((file) => onPhone[file]).toSorted(),
  );
  // JPEG data starts with the bytes ff d8 ff. The .jpg ending of the path wouldn't prove the
  // format.
  expect(photos[0].bytes.subarray(0, 3).toString('hex')).toBe('ffd8ff');
});

/** A permit as the phone stores it, with an icon in place of each photo. */
const captured = (id: number) => capturedConfinedSpace(id, (group) => `/assets/icon.svg#${group}`);

test('corrects a section from the review, and asks for later confirmations again', async ({
  phone,
  page,
  server,
}) => {
  test.setTimeout(120_000);
  const draft = Object.assign(captured(MORNING), { contractor_id: 'contractor-1', permit_is_TP: true });
  const work = draft.permit_forms.permit_form_work_type_confined_space;
  // The keys aren't built alike: methane and oxygen have "intake" in their names, the other two
  // gases don't.
  for (const reading of ['first', 'second'] as const) {
    const [carbon, hydrogen] = [`${reading}_carbon_monoxide`, `${reading}_hydrogen_sulfide`];
    const [methane, oxygen] = [`${reading}_intake_methane`, `${reading}_intake_oxygen`];
    Object.assign(work.form_segment_agt, { [methane]: 1, [oxygen]: 20, [carbon]: 2, [hydrogen]: 3 });
  }
  // This is the one value out of range, so the warning has to name methane with 10.1 and no other
  // gas.
  work.form_segment_agt.first_intake_methane = 10.1;
  // The phone was full when Android dropped the page, so one step is missing.
  delete work.form_segment_es;
  await openWith(phone, server, inPreparation(draft), REVIEW);
  // A function, because the draft changes during the test and each check needs its current state.
  const stored = async () => (await phone.kept('offline-drafts')).cs.permit_forms;

  const badAir = page.getByText('Gas reading out of safe range! Flammable Gas (Methane) 10.1% LEL');
  await expect(badAir.first()).toBeInViewport();
  await expect(phone.button('Submit')).toContainClass('danger-button');
  // The warning is in view beside the decision, also on a small screen.
  await page.setViewportSize({ width: 320, height: 568 });
  await phone.tick('Permit to Work Approved');
  await expect(badAir.last()).toBeInViewport();
  await phone.expectText('Work Category is missing');
  // Ticking the approval isn't enough while a section is missing.
  await expect(phone.button('Submit')).toBeDisabled();
  await phone.tap(/^Work Category This is missing/);
  await phone.photograph('Team Photo');
  await phone.tap('Next');
  await phone.fill('Calibration Expiration Date', '2035-03-31');
  await phone.tap('Next');
  // Changing a value clears the rest of that reading. The new value stays.
  const first = phone.page.getByRole('group', { name: '1st Reading' }).getByRole('textbox');
  await first.nth(1).fill('21');
  await phone.tap('Next');
  await phone.expectToast('The rest of the 1st reading was cleared. Take the whole reading again.');
  // "Next" doesn't leave the step while the reading has gaps. Otherwise the new oxygen value could
  // be combined with values from an earlier measurement.
  await phone.expectPath('/tabs-offline/offline-cs-agt-gas-intake?isUpdate=true');
  await expect(first.nth(1)).toHaveValue('21');
  await expect(first.first()).toHaveValue('');
  await phone.measure('1st', ['4', '21', '5', '6']);
  await phone.photograph('1st Gas Reading');
  await phone.tap('Next');
  await pass(phone, 'Tool, Specification & Procedure');
  await isOn(phone, 'Declaration of Health Status');
  await phone.tap('Submit');
  await phone.expectPath(`${REVIEW}?isUpdate=true`);
  // The approval ticked before the corrections no longer counts and has to be given again.
  await expect(phone.button('Submit')).toBeDisabled();
  // Built from the draft with just the corrected parts replaced, so everything else must be
  // unchanged, such as the second gas reading. The missing section comes back with unticked
  // choices as false and their photos as null.
  const corrected = {
    ...draft.permit_forms,
    permit_form_work_type_confined_space: {
      ...work,
      form_segment_es: {
        fire_extinguisher_selected: false,
        fire_extinguisher_image_url: null,
        face_respirator_selected: false,
        face_respirator_image_url: null,
        team_image_url: aFile,
      },
      form_segment_agt: {
        ...work.form_segment_agt,
        PGD_calibration_expiry_date: Date.parse('2035-03-31T00:00+08:00'),
        first_intake_methane: 4,
        first_intake_oxygen: 21,
        first_carbon_monoxide: 5,
        first_hydrogen_sulfide: 6,
        first_reading_image_url: aFile,
        first_reading_datetime: expect.any(Number),
      },
    },
  };
  expect(await stored()).toEqual(corrected);

  // Another entrant takes the place of the first one, and has to declare their health.
  await phone.tap('Edit Entry Supervisor');
  await pass(phone, 'Project Details', 'Permit Issuer Selection');
  await card(phone, 'Authorised Entrant 1').getByLabel('Name').fill('Jamal');
  await pass(phone, 'Team Members');
  await isOn(phone, 'Work Category');
  // The phone ends the client before that.
  await phone.open(LIST.slice(1));
  // "Continue" leads to the health step, and not to Work Category, where the client was ended.
  await phone.tap('Continue');
  await phone.expectText('Jamal: Healthy or Unhealthy?');
  // The new name costs only the first entrant's answer. The others keep theirs.
  await expect(card(phone, 'Authorised Entrant 2').getByLabel('Healthy', { exact: true })).toBeChecked();
  await card(phone, 'Authorised Entrant 1').getByLabel('Unhealthy').check();
  // All entrants have the same identity number, but their entries aren't mixed up.
  await phone.open(LIST.slice(1));
  await phone.tap('Continue');
  await expect(card(phone, 'Authorised Entrant 2').getByLabel('Name')).toHaveValue('Entrant 2');
  await phone.tap('Submit');
  await phone.expectPath(REVIEW);
  const { permit_form_work_type_confined_space: declared } = await stored();
  // The entries follow the order of the team. An entrant who is unhealthy is recorded as such and
  // doesn't keep the user from reaching the review.
  expect(declared.form_segment_ae).toEqual([
    { is_healthy: false, ae_full_name: 'Jamal' },
    { is_healthy: true, ae_full_name: 'Entrant 2' },
    { is_healthy: true, ae_full_name: 'Entrant 3' },
  ]);

  // The next day, today's declarations have expired. Notes and other entries stay.
  await phone.fill('Comments', 'Keep the gate shut');
  await phone.tick('Permit to Work Approved');
  await expect(phone.button('Submit')).toBeEnabled();
  await page.clock.fastForward('24:00:00');
  await phone.expectText('Declared on another day');
  // An approval given before the declarations expired must not stay ticked, or the permit could be
  // submitted on yesterday's answers.
  await expect(phone.field('Permit to Work Approved')).not.toBeChecked();
  // The gas readings have expired, too.
  await phone.tap(/^Gas Reading Declared/);
  await phone.measure('1st', ['1', '20', '2', '3']);
  await phone.photograph('1st Gas Reading');
  await phone.expectText(/^2nd reading in 4 min/);
  // Ticks through the wait instead of jumping over it, so the countdown that starts at 4 minutes
  // runs to its end and opens the fields.
  await page.clock.runFor(270_000);
  await phone.measure('2nd', ['1', '20', '2', '3']);
  await phone.photograph('2nd Gas Reading');
  await phone.tap('Next');
  // The confirmation belongs to the declarations that expire with the day, so it has to be given
  // again although the draft contained it.
  await phone.expectText('SSKL Confirmation is missing');
  await phone.tap('SSKL Confirmation');
  await page.locator('app-sskl').getByRole('button', { name: 'Agree' }).click();
  await phone.tap('Next');
  await phone.expectText('Jamal: Healthy or Unhealthy?');
  // all() doesn't wait for elements to appear, so the step has to be on screen first. The
  // expectation above takes care of that.
  for (const answer of await phone.page.getByLabel('Healthy', { exact: true }).all()) await answer.check();
  await phone.tap('Submit');
  await phone.tick('Permit to Work Approved');
  await expect(phone.button('Submit')).toContainClass('primary');
  // 3,700 seconds are 1 hour, 1 minute and 40 seconds, just past the age at which the warning
  // appears. It takes back the approval, but the user may tick it again and submit.
  await page.clock.runFor(3_700_000);
  await phone.expectText('The gas readings are over an hour old');
  await phone.tick('Permit to Work Approved');
  await phone.tap('Submit');
  await phone.expectPath(LIST);
  await page.context().setOffline(false);
  await expect.poll(() => server.world.offlinePermits).toHaveLength(1);
  // The comment from the review is stored under this key, and review_comment stays empty. It was
  // typed before the day changed, so this also shows that it outlived the expiry.
  expect(server.world.offlinePermits[0].record['permit_forms']).toMatchObject({
    review_comment: [],
    acknowledge_permit_complete_comment: 'Keep the gate shut',
  });
});

test('closes a permit with a photo of the site, and shows it until it is uploaded', async ({
  phone,
  server,
}) => {
  // Three permits with different ids, of which the test closes the middle one. The outer two show
  // that their neighbours stay untouched. The site photo is cleared so that a later match can only
  // come from the camera.
  const permits = [1, 2, 3].map((place) => {
    const permit = captured(MORNING + place);
    permit.permit_forms.permit_site_image_url = undefined;
    return permit;
  });
  const { form_segment_agt } = permits[1].permit_forms.permit_form_work_type_confined_space;
  // Exactly one day earlier, which makes the card ask for a new measurement. The oxygen value of
  // 20 is looked up again when the closed permit is viewed.
  const yesterday = MORNING - 24 * 3_600_000;
  Object.assign(form_segment_agt, { first_reading_datetime: yesterday, first_intake_oxygen: 20 });
  await openWith(phone, server, { 'offline-permits': permits }, LIST);
  const stored = () => phone.kept('offline-permits');
  const before = await stored();

  const second = card(phone, 'Permit No: 2');
  await expect(second).toContainText('Measure again in a new permit: gas reading from 22-12-2026');
  await second.getByRole('button', { name: 'Close' }).click();
  // Leaving the camera without a photo cancels the closing, so the stored permits have to match
  // their earlier state.
  await phone.closeCamera();
  await expect(phone.button('Take Photo')).toHaveCount(0);
  expect(await stored()).toMatchObject(before);
  await second.getByRole('button', { name: 'Close' }).click();
  await phone.takePhoto();
  // The cards are numbered by position, so with two active permits left there is no third one.
  await expect(card(phone, 'Permit No: 3')).toHaveCount(0);
  const after = await stored();
  // The phone stores the status in lower case, while the server later receives it as CLOSED.
  expect(after).toMatchObject([
    before[0],
    { _id: permits[1]._id, permit_status: 'closed', permit_forms: { permit_site_image_url: aFile } },
    before[2],
  ]);

  await phone.turnTo('Closed');
  await phone.tap('See photo: Site photo');
  await phone.tap('OK');
  // The numbers start again in this tab. Permit No: 1 is here the one that was No: 2 among the
  // active permits.
  await phone.openPermit('Permit No: 1');
  await isOn(phone, 'Project Details');
  await expect(phone.field('Working Company')).toBeDisabled();
  // Entries are shown as text.
  await expect(phone.page.locator('output', { hasText: '0123456789' })).toBeVisible();
  await pass(phone, 'Project Details', 'Permit Issuer Selection', 'Team Members');
  await isOn(phone, 'Work Category');
  await expect(phone.field('Welding')).toBeDisabled();
  await phone.tap('See photo: Team Photo');
  await phone.tap('OK');
  await pass(phone, 'Work Category', 'Gas Equipment');
  // Viewing old readings doesn't clear them.
  await isOn(phone, 'Gas Reading');
  // Gives delayed work in the page time to run, so that values cleared a moment after opening
  // would be noticed.
  await phone.page.clock.runFor(3000);
  await expect(phone.page.locator('#first_intake_oxygen')).toHaveValue('20');
  await pass(phone, 'Gas Reading');
  await phone.tap(/^SSKL Confirmation/);
  await phone.expectText('Certified and meets');
  await expect(phone.button('Agree')).toBeDisabled();
  await phone.page.reload();
  await pass(phone, 'Tool, Specification & Procedure');
  await expect(card(phone, 'Authorised Entrant 3').getByLabel('Healthy', { exact: true })).toBeChecked();
  await phone.tap('Submit');
  await expect(card(phone, 'Permit No: 1')).toContainText('Closed');
  // Walking through all steps, including the final Submit, must leave a closed permit exactly as
  // it was.
  expect(await stored()).toEqual(after);

  await phone.page.context().setOffline(false);
  await expect.poll(stored).toEqual([]);
  const statuses = server.world.offlinePermits.map(({ record }) => record['permit_status']);
  // The permits arrive in the order in which they were stored, and the two that weren't closed
  // keep their approval.
  expect(statuses).toEqual(['APPROVED', 'CLOSED', 'APPROVED']);
});

test('with a network, lets users end a permit until they leave its list', async ({ phone, server }) => {
  const draft = captured(MORNING);
  draft.permit_forms.permit_site_image_url = undefined;
  await openWith(phone, server, inPreparation(draft), REVIEW);
  /** Expects the client to have reloaded its lists, which it does when the network is back, as often as this. */
  const hasLooked = (times: number) =>
    expect.poll(() => received(server, 'GET contractors/public').length).toBe(times);
  await phone.page.context().setOffline(false);
  // The first look came from starting the client, the second from the returning network. Waiting
  // for it makes sure that the permit is submitted after that look and not during it.
  await hasLooked(2);
  await phone.tick('Permit to Work Approved');
  await phone.tap('Submit');
  await phone.expectToast('Pull the list down to send it');
  await phone.tap('Terminate');
  await phone.dropPage();
  await hasLooked(3);
  // Neither the submit nor the look after the dropped page has sent the permit, so the user can
  // still terminate it.
  expect(server.world.offlinePermits).toEqual([]);
  await phone.tap('Terminate');
  await phone.takePhoto();
  // With the photo taken, the permit leaves the phone without the list being pulled down. The
  // server gets it once, as TERMINATED, and never as APPROVED.
  await expect.poll(() => phone.kept('offline-permits')).toEqual([]);
  expect(server.world.offlinePermits).toMatchObject([{ record: { permit_status: 'TERMINATED' } }]);
});

test("shows the issuer how old the gas readings are, also if the phone's clock is wrong", async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  const { clock } = phone.page;
  const draft = captured(MORNING);
  const { form_segment_agt } = draft.permit_forms.permit_form_work_type_confined_space;
  // Without their photos, the prepared readings are incomplete, and the test has to take both
  // again.
  delete form_segment_agt.first_reading_image_url;
  delete form_segment_agt.second_reading_image_url;
  await openWith(
    phone,
    server,
    inPreparation(draft),
    '/tabs-offline/offline-cs-agt-gas-intake?isUpdate=true',
  );
  await phone.measure('1st', ['1', '20', '2', '3']);
  await phone.photograph('1st Gas Reading');
  await clock.runFor(270_000);
  await phone.measure('2nd', ['1', '20', '2', '3']);
  await phone.photograph('2nd Gas Reading');
  await phone.tap('Next');
  await pass(phone, 'Tool, Specification & Procedure');
  await phone.tap('Submit');

  const areOld = phone.page.getByText('The gas readings are over an hour old');
  /** Sets the phone's clock to another hour, lets time pass, and restarts the client. */
  const setClock = async (hours: number, passed: number) => {
    const now = await phone.page.evaluate(() => Date.now());
    // This changes what the clock shows without letting time pass, while fastForward lets time
    // pass. The age of the readings must depend on the second alone.
    await clock.setSystemTime(now + hours * 3_600_000);
    await clock.fastForward(passed);
    await phone.open(REVIEW.slice(1));
  };
  // The clock now shows about 2 hours and 1 minute after the reading, but 1 minute has passed, so
  // there must be no warning.
  await setClock(2, 60_000);
  await phone.expectText(/^Farid, 2nd reading at/);
  await expect(areOld).toHaveCount(0);
  // Turning back 3 hours and letting 1 hour pass puts the clock at about 1 minute after the
  // reading again. The true age is 1 hour and 1 minute, so the warning must appear.
  await setClock(-3, 3_600_000);
  await expect(areOld.last()).toBeVisible();

  // At 23:00, a user only taps into a field. The readings are still from 10:00, and have expired the next morning.
  await setClock(0, 13 * 3_600_000);
  await phone.open('tabs-offline/offline-cs-agt-gas-intake?isUpdate=true');
  await phone.page.locator('#first_intake_oxygen').focus();
  await phone.tap('Next');
  await isOn(phone, 'Tool, Specification & Procedure');
  // Seven hours after 23:00 it is about 06:00 on the next day. The change of day counts here, not
  // the few hours since the field was tapped.
  await setClock(0, 7 * 3_600_000);
  await expect(phone.button(/^Gas Reading Declared on another day/)).toBeVisible();
});

test("expires yesterday's declarations, also if the phone's clock was a day fast", async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  const { clock } = phone.page;
  // Counted from 10:00, these are 10:00 and 06:00 on the same next day. The answers are given
  // while the clock wrongly shows the first, and checked when it correctly shows the second. Their
  // dates are equal, so comparing dates alone would take yesterday's answers for today's.
  const [tomorrow, dawn] = [24, 20].map((hours) => MORNING + hours * 3_600_000);
  const health = '/tabs-offline/offline-cs-ae-health?isUpdate=true';
  await openWith(phone, server, inPreparation(captured(MORNING)), health);
  await clock.setSystemTime(tomorrow);
  await phone.open(health.slice(1));
  await phone.expectText('Healthy or Unhealthy?');
  for (const answer of await phone.page.getByLabel('Healthy', { exact: true }).all()) await answer.check();
  await phone.tap('Submit');
  await phone.expectPath(`${REVIEW}?isUpdate=true`);
  // Lets the 20 hours really pass, which takes the fast clock to 44 hours after the start. The
  // next line then corrects it to 20. Setting the clock alone would leave no elapsed time from
  // which to tell that the answers are from the day before.
  await clock.fastForward(dawn - MORNING);
  await clock.setSystemTime(dawn);
  await phone.open(REVIEW.slice(1));
  await expect(phone.button(/^Declaration of Health Status Declared on another day/)).toBeVisible();
});
