/*
 * Checks that photos taken on a bad line are kept, uploaded later, and never lost or mixed up
 * unnoticed. A test breaks the upload calls in the browser, takes photos, then restores the line
 * and lets a tap, a restart or taking out the phone start the uploads. Along the way it looks at
 * the marks on the page, the files on the simulated phone and the requests that the server has
 * recorded. Work that needs a photo's URL must stay blocked until the upload is done, and a
 * refused photo must give way to a retake or to the earlier photo.
 */
import type { Route } from '@playwright/test';
import { siteChecklist } from '../permit-server/demo/checklists.ts';
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { actingAs } from '../permit-server/demo/replay.ts';
import { enter, leave } from '../permit-server/permits/decisions.ts';
import { SAVE_PART, aPhoto, expect, expectRequest, received, sentPart, storedPart, test } from './journey.ts';
import type { PermitServer } from '../permit-server/server.ts';
import type { NativePhone } from './native-phone.ts';
import type { Phone } from './phone.ts';

/**
 * The order matters, as the tests pick these calls by index. Sign-in, field team, gas reading and
 * closing photos go to the first, and the photos of 'Peralatan Kerja' to the second.
 */
const UPLOADS = ['POST attachment', 'POST attachment/permit'];
const NOT_UPLOADED = /^Not uploaded yet/;

/** Aborts these requests from now on, by default only uploads. Returns a function that ends that. */
async function breakLine({ page }: Phone, calls = '**/attachment{,/permit}'): Promise<() => Promise<void>> {
  // The handler is kept in a constant because `unroute` has to be given the same function to
  // remove just this one. An aborted request never reaches the server, so `received` doesn't count
  // it. The default pattern matches both upload calls, but not `attachment/by-url`, so deleting a
  // photo still works.
  const fail = (route: Route) => route.abort();
  await page.route(calls, fail);
  return () => page.unroute(calls, fail);
}

/** Photos in the app's data folder. */
const photosOn = ({ files }: NativePhone) =>
  [...files.content.keys()].filter((path) => /\/\d{13}_\d+\.\w+$/.test(path));

for (const platform of ['android', 'ios'] as const) {
  test(`${platform}: uploads a gas test's photos that were taken without a network, also after a restart`, async ({
    nativePhone,
    server,
  }) => {
    test.setTimeout(120_000);
    const permit = confinedSpacePermit(server.world, 'requested');
    const phone = await nativePhone(platform);
    await phone.signInAs('farid', 'Authorised Gas Tester');
    await phone.openPermit(permit.number);
    await phone.fill('Calibration Expiration Date', '2035-03-31');
    // Cuts off the whole API, not just the uploads. Signing in and opening the permit therefore
    // have to come first.
    const endFlight = await breakLine(phone, '**/api/v1/**');
    await phone.connect(false);
    await phone.photograph('Photo Calibration Sticker');
    await phone.photograph('Photo PGD Accessory');
    await expect(phone.button(NOT_UPLOADED)).toHaveCount(2);
    // The next step of the same form opens without a network.
    await phone.tap('Next');
    await phone.photograph('1st Gas Reading');
    await phone.measure('1st', ['2', '20.9', '3', '1']);
    // Read from the page's clock, which the test moves forward later, and not from the clock of
    // the test process. The first reading's photo exists by now, so this is an upper limit for its
    // time.
    const takenAt = await phone.page.evaluate(() => Date.now());

    // Remembers the form's address, since the restarted app has to be sent back to it. `open`
    // takes a path without its leading slash.
    const { pathname, search } = new URL(phone.page.url());
    await endFlight();
    // From here on the API answers again, except for uploads. The restarted app can load the
    // permit while its photos are still waiting.
    const restoreUploads = await breakLine(phone);
    await phone.restart();
    await phone.open(pathname.slice(1) + search);
    const photo = phone.button('See photo: 1st Gas Reading').locator('img');
    // A broken image would have a height of 0. The real height shows that the photo was read back
    // from the phone's storage after the restart.
    await expect(photo).toHaveJSProperty('naturalHeight', 400);
    // Moves the page's clock on by four and a half minutes without real waiting. A reading time
    // taken at the upload would now be at least 270,000 ms after `takenAt`, so the check at the
    // end can tell the two apart.
    await phone.page.clock.runFor(270_000);
    await phone.measure('2nd', ['2', '20.9', '3', '1']);
    await phone.photograph('2nd Gas Reading');
    await phone.expectText(/^Not uploaded yet: /);
    await expect(phone.button('Submit')).toBeDisabled();
    // Two photos from the first step and one for each reading. None may be deleted before it is
    // uploaded.
    expect(photosOn(phone)).toHaveLength(4);

    await restoreUploads();
    // Just one mark is tapped, yet the stored part must have the URLs of all four photos, so the
    // others have to follow without a tap of their own.
    await phone.button(NOT_UPLOADED).first().click();
    await phone.tap('Submit');
    await phone.expectPath('/tabs/agt-landing');
    const test_ = storedPart(permit, 'agt');
    expect(test_).toMatchObject({
      PGD_calibration_expiry_date_image_url: aPhoto,
      PGD_accessories_image_url: aPhoto,
      PGD_accessories_image_recognition: [{ object: 'gas_detector' }, { object: 'sampling_pump' }],
      first_reading_image_url: aPhoto,
      second_reading_image_url: aPhoto,
    });
    // The reading's time is that of its photo, not of the upload.
    expect(test_['first_reading_datetime']).toBeLessThanOrEqual(takenAt);
    // Once uploaded, the files are removed from the phone. This can finish after the page has
    // changed, so it is polled.
    await expect.poll(() => photosOn(phone)).toEqual([]);
  });
}

test('uploads photos from memory on a full phone, and says if one is lost', async ({
  nativePhone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'left');
  const phone = await nativePhone('android');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  // The phone is full before the photo is taken, so the photo exists only in memory and the user
  // is told that the entries aren't saved.
  phone.files.isFull = true;
  const restoreUploads = await breakLine(phone);
  await phone.photograph('Closing photo');
  await phone.expectToast("Your entries aren't saved on this phone yet");
  // For a moment there is space again, but only enough for the draft.
  phone.files.isFull = false;
  await phone.tap('See photo: Closing photo');
  await phone.tap('OK');
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect.poll(() => photosOn(phone)).toHaveLength(1);
  // Deletes the photo's file but leaves the stored draft, which still names it. After the restart
  // the client must notice the gap and ask for a new photo.
  for (const path of photosOn(phone)) phone.files.remove(path);

  await restoreUploads();
  const { pathname, search } = new URL(phone.page.url());
  await phone.restart();
  await phone.open(pathname.slice(1) + search);
  await phone.expectText('This photo is no longer on the phone. Please take it again.');
  // Full again, so this photo can't be stored either. It has to be uploaded straight from memory,
  // and that must be enough to close the permit.
  phone.files.isFull = true;
  await phone.photograph('Closing photo');
  await phone.tap('Closed (PTW Ditamatkan)');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/close-permit', { _id: permit._id, permit_site_image_url: aPhoto });
});

test('keeps a photo on a full phone while the stored draft names it', async ({ nativePhone, server }) => {
  const permit = confinedSpacePermit(server.world, 'left');
  const phone = await nativePhone('android');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  const restoreUploads = await breakLine(phone);
  await phone.photograph('Closing photo');
  // The draft and the photo's file have to be stored before the phone becomes full. After that,
  // the uploaded photo's URL can't be written to the draft any more.
  await expect.poll(() => photosOn(phone)).toHaveLength(1);
  phone.files.isFull = true;
  await restoreUploads();
  await phone.button(NOT_UPLOADED).first().click();
  const close = phone.button('Closed (PTW Ditamatkan)');
  await expect(close).toBeEnabled();
  // The next round of uploads removes photos that aren't needed any more.
  await phone.page.clock.runFor(70_000);
  // Losing and regaining the network gives the client a further occasion for a round of uploads,
  // besides the time that has passed.
  for (const isConnected of [false, true]) await phone.connect(isConnected);
  // Waits for the clean-up to finish. If the restart came first, a file deleted too early could go
  // unnoticed.
  await phone.settled();

  const { pathname, search } = new URL(phone.page.url());
  await phone.restart();
  await phone.open(pathname.slice(1) + search);
  await expect(close).toBeEnabled();
  // The app starts from the old draft, which knows the photo by its file. Had the file been
  // deleted after the upload, the photo would be missing here.
  await expect(phone.button('See photo: Closing photo')).toBeVisible();
});

test('uploads a photo only for the user who took it', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  // Signing in takes a face photo, which is uploaded as well. The counts below have to allow for
  // it.
  const signInAgain = async (loginId: string, role: string) => {
    await phone.tap('Exit');
    await phone.tap('OK');
    await phone.enterSignIn(loginId, role);
    await phone.takePhoto();
    await phone.expectText('Home');
  };
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  const restoreUploads = await breakLine(phone);
  await phone.photograph('Peralatan Kerja');
  await expect(phone.button(NOT_UPLOADED)).toBeVisible();
  await restoreUploads();

  // Empties the server's own list in place, so that requests from the first user's session don't
  // count below.
  server.rehearsal.requests.length = 0;
  await signInAgain('farid', 'Authorised Gas Tester');
  // The new user's sign-in photo shows that uploads are running again. Only then does it mean
  // something that the other user's photo isn't sent.
  await expect.poll(() => received(server, UPLOADS[0])).toHaveLength(1);
  await phone.putAway();
  await phone.takeOut(30);
  await phone.settled();
  expect(received(server, UPLOADS[1])).toHaveLength(0);

  await signInAgain('siti', 'Stand-by Person');
  await expectRequest(server, UPLOADS[1]);
  // Sessions are listed in the order of sign-in: siti, farid, then siti again. The third token is
  // the current one, and the photo from her first session has to be sent with it.
  const [, , token] = server.world.sessions.keys();
  expect(received(server, UPLOADS[1])[0].headers['authorization-zuvo']).toBe(`Bearer ${token}`);
  await phone.openPermit(permit.number);
  await phone.expectText('Peralatan Kerja');
  await expect(phone.button('See photo 1: Peralatan Kerja')).toBeVisible();
  await expect(phone.button(NOT_UPLOADED)).toHaveCount(0);
});

test('uploads the sign-in photo later on a bad line, and signs with it', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  // The line is broken before the sign-in, so the face photo can't be uploaded, and yet the user
  // gets in.
  const restoreUploads = await breakLine(phone);
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  await phone.measure('1st', ['3']);
  await phone.tap('Submit');
  await phone.expectToast('your sign-in photo is not uploaded yet');
  // The client holds back the signature by itself. The part may not be saved without the URL of
  // the sign-in photo.
  expect(received(server, SAVE_PART)).toEqual([]);
  await restoreUploads();
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
  // The first save to reach the server already has the photo's URL.
  expect(received(server, SAVE_PART)[0].body).toMatchObject({ agt_last_login_fr_image_url: aPhoto });
});

test('closes work only with an uploaded photo, but terminates it without one', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'left');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  const restoreUploads = await breakLine(phone);
  await phone.photograph('Closing photo');
  await phone.expectText('Not uploaded yet: Closing photo');
  await expect(phone.button('Closed (PTW Ditamatkan)')).toBeDisabled();
  // The user takes out the phone again at a place with a network.
  await phone.putAway();
  // The line is restored while the phone is put away, so the upload has to start when the phone is
  // taken out, without a tap on the mark.
  await restoreUploads();
  await phone.takeOut(5);
  await phone.tap('Closed (PTW Ditamatkan)');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/close-permit', { _id: permit._id, permit_site_image_url: aPhoto });

  const flooded = confinedSpacePermit(server.world, 'entered');
  // This line is never restored. Terminating a permit has to work while its photo can't be
  // uploaded.
  await breakLine(phone);
  await phone.page.reload();
  await phone.openPermit(flooded.number);
  await phone.tap('Terminated (PTW Dibatalkan)');
  await phone.takePhoto();
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/terminate-permit', { _id: flooded._id, terminate_comment: '' });
});

test("uploads a field team's photos later, also during a dialog or a question", async ({ phone, server }) => {
  test.setTimeout(120_000);
  const { _id } = siteChecklist(server.world, 'described');
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.open(`tabs-ss/requester-ss-add-member?checklistId=${_id}`);
  let restoreUploads = await breakLine(phone);
  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');
  await phone.fill('Name', 'Raj');
  await phone.fill('NRIC/Passport', 'P-77');
  await phone.photograph('NRIC/Passport Photo');
  await phone.choose('Register Certificate', 'Authorised Entrant');
  await phone.fill('Certificate No.', 'AE-1');
  await phone.fill('Certificate Expiry Date', '2030-02-01');
  await phone.photograph('Take Certificate Photo');
  const dialog = phone.page.locator('ion-modal');
  await restoreUploads();
  // The search is limited to the dialog, because the mark has to work in there while the dialog is
  // still open.
  await dialog.getByRole('button', { name: NOT_UPLOADED }).click();
  await expect(dialog.getByRole('button', { name: NOT_UPLOADED })).toHaveCount(0);
  await phone.tap('Ok');
  await expect(dialog).toHaveCount(0);

  // Breaks the line a second time, so that the photos taken from here on are still waiting when
  // the question about removing LIM opens.
  restoreUploads = await breakLine(phone);
  await phone.tap('Selfie');
  await phone.takePhoto();
  await phone.expectText('RAJ');
  await phone.tap('Add New Member');
  await phone.fill('Name', 'Lim');
  await phone.fill('NRIC/Passport', 'P-78');
  await phone.photograph('NRIC/Passport Photo');
  await phone.tap('Selfie');
  await phone.takePhoto();
  await phone.expectText('Not uploaded yet: ');
  // One member's missing upload is enough to block the whole step.
  await expect(phone.button('Next')).toBeDisabled();
  await phone.tap('Remove LIM');
  await restoreUploads();
  // The question about removing LIM is still open here. Uploads have to go on behind it, and it
  // must still be there to be confirmed afterwards.
  await phone.putAway();
  await phone.takeOut(1);
  await expect(phone.page.getByText(NOT_UPLOADED)).toHaveCount(0);
  await phone.tap('Confirm');
  await expect(phone.button('Remove LIM')).toHaveCount(0);
  await phone.tap('Next');
  await phone.expectPath('/tabs-ss/requester-ss-checklist');
  const certifications = [expect.objectContaining({ certification_image_url: aPhoto })];
  const photos = { identity_number_image_url: aPhoto, team_member_image_url: aPhoto };
  // `toMatchObject` compares the length of arrays too, so two entries also prove that LIM is gone.
  // RAJ has the photos from the dialog and the selfie taken later.
  expect(received(server, 'PUT ssta-sska/update-checklist-details')[0].body).toMatchObject({
    checklist_details: {
      field_team_members: [{ name: 'Jamal bin Idris' }, { full_name: 'RAJ', ...photos, certifications }],
    },
  });
});

test('sends a photo once on a slow line, and deletes it if it was replaced meanwhile', async ({
  phone,
  server,
}) => {
  const { files } = server.world;
  const permit = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  const photo = phone.button('See photo 1: Peralatan Kerja');
  const release = server.rehearsal.hold(UPLOADS[1]);
  await phone.tap('Take photo: Peralatan Kerja');
  await phone.takePhoto();
  await expect(photo).toBeEnabled();
  // Copies the number of stored files while the first upload is held and not stored yet. From n
  // files, the first upload makes n + 1, the retake n + 2, and deleting the replaced photo leaves
  // n + 1.
  const { size } = files;
  await phone.putAway();
  await phone.takeOut(1);
  await phone.settled();
  await photo.click();
  await phone.tap('Retake');
  await phone.takePhoto();
  // Neither taking out the phone again nor the retake may send another request while the first is
  // under way.
  expect(received(server, UPLOADS[1])).toHaveLength(1);
  release();
  await expect.poll(() => received(server, UPLOADS[1])).toHaveLength(2);
  // The replaced photo can be deleted only after its upload has been answered, because the client
  // needs its URL for that.
  await expectRequest(server, 'DELETE attachment/by-url');
  // An address that starts with http shows that the page now uses the server's copy and not the
  // phone's.
  await expect(photo.locator('img')).toHaveAttribute('src', /^http/);
  expect(files.size).toBe(size + 1);
});

test("lets the user retake a team member's photos that the server refuses later", async ({
  phone,
  server,
}) => {
  const { _id } = siteChecklist(server.world, 'described');
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.open(`tabs-ss/requester-ss-add-member?checklistId=${_id}`);
  const restoreUploads = await breakLine(phone);
  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');
  await phone.fill('Name', 'Raj');
  await phone.fill('NRIC/Passport', 'P-77');
  await phone.photograph('NRIC/Passport Photo');
  await phone.tap('Selfie');
  await phone.takePhoto();
  await expect(phone.button('Remove RAJ')).toBeVisible();
  // Queues one refusal for each of the two waiting photos. They have to be in place before the
  // line is restored, or the photos would be accepted.
  for (const reason of ['Too dark', 'No face']) {
    server.rehearsal.refuse(UPLOADS[0], reason, { httpStatus: 200 });
  }
  await restoreUploads();
  await phone.putAway();
  await phone.takeOut(1);
  await phone.tap('Take this photo again: NRIC/Passport Photo');
  await phone.takePhoto();
  // The selfie is offered under the member's name, and the identity photo under its own label.
  await phone.tap('Take this photo again: RAJ');
  await phone.takePhoto();
  await phone.tap('Next');
  await phone.expectPath('/tabs-ss/requester-ss-checklist');
  const photos = { identity_number_image_url: aPhoto, team_member_image_url: aPhoto };
  // The empty object matches the member who was there before, whatever his details are. It keeps
  // RAJ in second place.
  expect(received(server, 'PUT ssta-sska/update-checklist-details')[0].body).toMatchObject({
    checklist_details: { field_team_members: [{}, { full_name: 'RAJ', ...photos }] },
  });
});

/** Replaces a photo with one that the server will refuse once the returned function is called. */
async function retakeInVain(phone: Phone, { rehearsal }: PermitServer, label: string) {
  const restoreUploads = await breakLine(phone);
  await phone.tap(`See photo: ${label}`);
  await phone.tap('Retake');
  await phone.takePhoto();
  await expect(phone.button(NOT_UPLOADED).first()).toBeVisible();
  // The refusal is left to the caller, who can reload the page or change the permit while the
  // retake is still waiting.
  return async () => {
    // Has to come before the line is restored, or the waiting retake would be uploaded
    // successfully.
    rehearsal.refuse(UPLOADS[0], 'Too dark', { httpStatus: 200 });
    await restoreUploads();
    await phone.putAway();
    await phone.takeOut(1);
    await expect(phone.page.getByRole('alert').getByText('Too dark')).toBeVisible();
  };
}

test("restores a gas reading's photo and time if the server refuses a retake, also after a restart", async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  // A copy from before the retake, so that later changes to the stored part don't reach the values
  // that are compared at the end.
  const before = { ...storedPart(permit, 'agt') };
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  const refuse = await retakeInVain(phone, server, '2nd Gas Reading');
  // The reload comes between the retake and its refusal. The earlier photo and its time have to be
  // remembered beyond it, and the broken line stays in place.
  await phone.page.reload();
  await refuse();
  await phone.measure('1st', ['3']);
  await phone.tap('Submit');
  await phone.expectPath('/tabs/agt-landing');
  // Apart from the methane value typed just now, the part has to be sent as it was, including the
  // second reading's earlier photo and time.
  await expectRequest(server, SAVE_PART, sentPart(permit, 'agt', { ...before, first_intake_methane: 3 }));
});

test('never closes work with an earlier photo if people have gone in or out since', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'accepted', { ae: ['person-kumar'] });
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.openPermit(permit.number);
  await phone.photograph('Closing photo');
  const close = phone.button('Closed (PTW Ditamatkan)');
  // Nobody has moved since the first closing photo. When the retake is refused, that photo counts
  // again and closing stays possible.
  await (
    await retakeInVain(phone, server, 'Closing photo')
  )();
  await expect(close).toBeEnabled();

  enter(server.world, permit, actingAs(server.world, permit, 'AE'));
  const refuse = await retakeInVain(phone, server, 'Closing photo');
  // The person went in after the first photo and comes out after the retake. When the retake is
  // refused, the photo that is left dates from before both, so it can't show the site as it is
  // now.
  leave(server.world, permit, 'person-kumar', actingAs(server.world, permit, 'ES'));
  await refuse();
  await phone.expectText('To close, photograph the site as it is left now');
  await expect(close).toBeDisabled();
  await phone.tap('See photo: Closing photo');
  await phone.tap('Retake');
  await phone.takePhoto();
  // A photo taken after the last person has left makes closing possible again.
  await expect(close).toBeEnabled();
});
