/*
 * Drives the stand-by person's part of a confined space permit in a browser page, and checks what
 * the page shows and what the rehearsal server received. Each test first puts a permit into the
 * server's world, then signs in as Siti and opens it, because the form follows the state of that
 * permit. Some tests then change the server while the form is open, with a refusal, a new status
 * or an earlier permit to copy. Reloads and dropped pages in between show which entries the form
 * keeps.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import {
  MORNING,
  SAVE_PART,
  aPhoto,
  expect,
  expectRequest,
  received,
  sentPart,
  storedPart,
  test,
} from './journey.ts';

/**
 * Gives each object the same grade and confidence, so it only suits photos taken while the world's
 * photoGrade is untouched.
 */
const found = (...objects: string[]) =>
  objects.map((object) => ({ object, label_confidence: 'Recognised', confidence: 0.95 }));

test('records tools and traffic control, and keeps them after a refusal', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  // The 750 ms must not reach the server: the approval date expected below is 07:05:09 exactly.
  await phone.page.clock.setFixedTime('2026-12-22T07:05:09.750+08:00');
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  await phone.expectPath('/tabs/sp-record');

  await phone.tap('SSKL Confirmation');
  await phone.tap('Agree');
  // Kerja comes twice to show that one slot collects several photos: its request field holds two
  // URLs and the objects of both.
  for (const family of ['Kerja', 'Kerja', 'Hygiene', 'Keselamatan']) {
    await phone.photograph(`Peralatan ${family}`);
  }
  await phone.photograph('Personal Protective Equipment (AE)');
  await phone.expectText('Recognised - safety jacket');

  await phone.tap('Rajah AKS Bekerja di Jalanraya');
  await phone.tap('See photo: Rajah 2 - One lane closed');
  await phone.tap('OK');
  await phone.tap(/^Rajah 2/);

  await phone.photograph('Traffic Control (Front)');
  await phone.photograph('Traffic Control (Middle)');
  // From here on photos get no grade. The last cone is then shown as Unrecognised, and its entry
  // in the request has no confidence at all.
  server.world.photoGrade = null;
  await phone.photograph('Traffic Control (End)');
  await phone.expectText('Unrecognised - traffic cone');
  await phone.tick('Kemudahan menyelamat');
  // Photos and tick are complete here, but Submit has to wait for the agreement to the traffic
  // control layout, which follows after the reload.
  const submit = phone.button('Submit');
  await expect(submit).toBeDisabled();
  // Android drops the page while the camera is open.
  await phone.tap('Take photo: Traffic Control (End)');
  await phone.page.reload();
  await expect(phone.field('Kemudahan menyelamat')).toBeChecked();
  await phone.expectText('Confirm the traffic control layout');
  await phone.tap('Agree');

  // The refusal comes with HTTP status 200, so the app can't rely on the status code to notice it.
  server.rehearsal.refuse(SAVE_PART, 'Permit is locked', { httpStatus: 200 });
  await submit.click();
  await phone.expectToast('Permit is locked');
  // A third photo is added and removed after the refusal. The request must therefore hold two work
  // photos again, and the server must get one deletion.
  await phone.photograph('Peralatan Kerja');
  await phone.tap('See photo 3: Peralatan Kerja');
  await phone.tap('Remove');
  await submit.click();
  await phone.expectPath('/tabs/sp-landing');
  await phone.expectText('form completed');

  const cone = found('traffic_cone');
  await expectRequest(
    server,
    SAVE_PART,
    sentPart(permit, 'sp', {
      SSKL_approve_date: Date.parse('2026-12-22T07:05:09+08:00'),
      input_rajah: 'sign-2',
      work_tools_image_url: [aPhoto, aPhoto],
      work_tools_image_recognition: found('tripod', 'winch'),
      hygine_tools_image_url: [aPhoto],
      hygine_tools_image_recognition: found('blower'),
      safety_tools_image_url: [aPhoto],
      safety_tools_image_recognition: found('safety_harness', 'first_aid_kit'),
      personal_protective_image_url: aPhoto,
      personal_protective_image_recognition: found('safety_boot', 'safety_helmet', 'safety_jacket'),
      traffic_control_front_image_url: [aPhoto],
      traffic_control_front_image_recognition: cone,
      traffic_control_middle_image_url: [aPhoto],
      traffic_control_middle_image_recognition: cone,
      traffic_control_back_image_url: [aPhoto],
      traffic_control_back_image_recognition: [{ object: 'traffic_cone', label_confidence: 'Unrecognised' }],
    }),
  );
  // Only the removed photo is deleted from the server.
  await expect.poll(() => received(server, 'DELETE attachment/by-url').length).toBe(1);
});

test("corrects a submitted part, and keeps its photos' grades and its traffic sign", async ({
  phone,
  server,
}) => {
  // One grade per photo, in the order of the URLs near, cones and far below.
  const cones = ['Probably', 'Recognised', 'Unrecognised'].map((label_confidence) => ({
    object: 'traffic_cone',
    label_confidence,
  }));
  // This stored part differs from what the form sends: the harness photo is a plain string, not a
  // list, and the sign is a text instead of an id such as sign-2. The correction must send the
  // photo as a list and leave the sign as it was.
  const permit = confinedSpacePermit(server.world, 'filled in', {
    standBy: {
      SSKL_approve_date: MORNING - 86_400_000,
      input_rajah: 'Rajah A',
      safety_tools_image_url: '/api/files/harness.jpg',
      traffic_control_front_image_url: ['near', 'cones', 'far'].map((name) => `/api/files/${name}.jpg`),
      traffic_control_front_image_recognition: cones,
    },
  });
  // Read before the correction is submitted, so that untouched fields are compared with their
  // earlier values.
  const sent = storedPart(permit, 'sp');
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.expectText(/^Rajah A$/);

  // Of the grades Probably, Recognised and Unrecognised the slot must show Recognised. Without
  // photo 2, Probably and Unrecognised remain, and it must show Probably.
  const front = phone.page.locator('app-photo-slot', { hasText: 'Traffic Control (Front)' });
  await expect(front).toContainText('Recognised - traffic cone');
  await phone.tap('See photo 2: Traffic Control (Front)');
  await phone.tap('Remove');
  await expect(front).toContainText('Probably - traffic cone');
  await phone.tick('Kemudahan menyelamat');
  await expect(phone.button('Submit')).toBeEnabled();

  // The checks in an unfinished correction expire the next day.
  const tomorrow = MORNING + 86_400_000;
  await phone.page.clock.setFixedTime(tomorrow);
  await phone.page.reload();
  await phone.expectText('SSKL Confirmation is missing');
  await phone.tap('Agree');
  await phone.tap('SSKL Confirmation');
  await phone.tap('Agree');
  await phone.tick('Kemudahan menyelamat');
  await phone.tap('Submit');
  await phone.expectPath('/tabs/sp-landing');
  // Yesterday's removal outlives the reload, although the checks don't. Photo and grade go
  // together: without index 1, the URLs near and far keep cones[0] and cones[2].
  await expectRequest(
    server,
    SAVE_PART,
    sentPart(permit, 'sp', {
      ...sent,
      SSKL_approve_date: tomorrow,
      safety_tools_image_url: ['/api/files/harness.jpg'],
      traffic_control_front_image_url: ['/api/files/near.jpg', '/api/files/far.jpg'],
      traffic_control_front_image_recognition: [cones[0], cones[2]],
    }),
  );
  // The removed photo isn't deleted: another permit may use it.
  expect(received(server, 'DELETE attachment/by-url')).toHaveLength(0);
});

test('continues an open form after the permit was rejected', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tick('Kemudahan menyelamat');
  // The status changes on the server only, behind the open form. The first Submit just reports the
  // change, and the second one is turned down because a submitted permit is closed to changes.
  decideAsUsual(server.world, permit, 'submitted');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Status');
  await phone.tap('Submit');
  await phone.expectToast('This permit can no longer be changed');
  decideAsUsual(server.world, permit, 'rejected');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Status');
  await phone.expectText('SSKL Confirmation is missing');
  // No attempt may have saved anything, not even the last: after the rejection the checks are
  // asked for again.
  expect(received(server, SAVE_PART)).toEqual([]);
});

test('copies missing photos from an earlier permit, and removes them again', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('siti', 'Stand-by Person');
  await phone.openPermit(permit.number);
  await phone.tap('Copy');
  await phone.expectToast('You have no earlier permit to copy from');

  // Added only now, because the message above needs a world without an earlier permit.
  confinedSpacePermit(server.world, 'closed');
  const photos = phone.button(/^See photo/);
  await phone.photograph('Peralatan Hygiene');
  // The locator is evaluated anew on each use and getAttribute needs a single match, so the
  // picture is read while the form has just one photo.
  const own = photos.getByRole('presentation');
  const picture = (await own.getAttribute('src'))!;
  await phone.tap('Copy');
  // Copying adds four photos to the one taken here. Agreements and the three traffic control
  // photos aren't copied, and have to be made for this permit.
  await expect(photos).toHaveCount(5);
  await expect(phone.page.getByRole('img', { name: 'Agreed' })).toHaveCount(0);
  await phone.expectText('Recognised - safety helmet');
  await expect(phone.button(/^Take photo: Traffic/)).toHaveCount(3);
  await phone.tap('Take photo: Traffic Control (Front)');
  await phone.dropPage();
  await expect(phone.button('Copy')).toBeChecked();
  // Unticking Copy takes back the four copied photos only. That still works after the page was
  // dropped, so the form remembers which photo is its own.
  await phone.tap('Copy');
  await expect(photos).toHaveCount(1);
  await expect(own).toHaveAttribute('src', picture);
});
