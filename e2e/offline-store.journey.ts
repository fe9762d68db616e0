/*
 * Checks how permits stored on the phone reach the server, and what the user is told when
 * uploading a permit and ending its work get in each other's way. Tests put prepared permits into
 * storage, arrange for the server to hold or refuse certain requests, and only then let the
 * network return, because that starts the upload. They compare the messages on the phone, the
 * permits it still keeps and those in server.world. Where ending work takes a photo, its timing
 * against the upload decides what the server learns.
 */
import type { Route } from '@playwright/test';
import { capturedConfinedSpace, capturedHighRisk } from '../src/testing/offline-permits.ts';
import type { OfflinePermitRecord } from '../src/app/offline-store/offline-permit.ts';
import { MORNING, expect, expectRequest, received, test } from './journey.ts';
import { inPreparation, openWith } from './offline.ts';

const LIST = '/tabs-offline/offline-cs-main';
/**
 * The number of photos that the server receives for a captured confined-space permit if none is
 * lost. With one lost, 20 are left.
 */
const PHOTOS = 21;
const PERMIT = 'POST offline-zuvo/permit';

test('uploads a permit once from several windows', async ({ phone, page, server }) => {
  const permit = capturedConfinedSpace(MORNING, (group) => `/assets/icon.svg#${group}`);
  await openWith(phone, server, { 'offline-permits': [permit] }, LIST);
  // The hold has to be in place before the network returns, or the upload could be over before the
  // second window opens.
  const release = server.rehearsal.hold('POST offline-zuvo/attachment');
  await page.context().setOffline(false);
  await phone.expectText('Being sent');
  await expectRequest(server, 'POST offline-zuvo/attachment');

  // A page in the same context shares the storage of the first one, like a second window of the
  // same browser. It has to show the upload in progress and must not send the permit again.
  const otherWindow = await page.context().newPage();
  await otherWindow.goto(LIST);
  await expect(otherWindow.getByText('Partly sent')).toBeVisible();
  release();
  for (const window of [page, otherWindow]) {
    await expect(window.getByText('No active permits on this phone')).toBeVisible();
  }
  expect(server.world.offlinePermits).toHaveLength(1);
  // A second upload would show up as another permit or as surplus photos.
  expect(server.world.offlinePermits[0].photos).toHaveLength(PHOTOS);
});

test('shows whom to contact about an open permit that was uploaded, until the notice is dismissed', async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  const captured = (id: number, name: string) => {
    // Null for each group leaves no photos to send. The title set below is the name by which the
    // notices are found.
    const permit = capturedConfinedSpace(id, () => null);
    permit.permit_forms.permit_form_project_details!.project_title = name;
    return permit;
  };
  const closed = { ...captured(2, 'LOR-B'), permit_status: 'closed' };
  const permits = [captured(1, 'LOR-A'), closed, captured(3, 'LOR-C')];
  await openWith(phone, server, { 'offline-permits': permits }, LIST);
  await phone.page.context().setOffline(false);
  await expect.poll(() => server.world.offlinePermits).toHaveLength(3);
  await phone.expectText('On the server now: LOR-B');

  // The notice is also shown while the client has to be updated.
  server.world.release = { version: '1.0.1', url: '' };
  await phone.restart();
  await phone.tap('Back to Confined Space Permit');
  await phone.expectText('No active permits on this phone');
  const notice = (name: string) => phone.page.getByRole('group', { name });
  await expect(notice('LOR-A')).toContainText('Permit Issuer: Noraini');
  // The work of LOR-B was ended before the upload, so nothing is open and nobody has to be
  // contacted.
  await expect(notice('LOR-B')).toHaveCount(0);
  await notice('LOR-A').getByRole('button', { name: 'Call Ismail' }).click();
  await expect.poll(() => phone.opened).toEqual(['tel:0123456789']);
  await notice('LOR-A').getByRole('button', { name: 'OK' }).click();
  await expect(notice('LOR-A')).toHaveCount(0);
  await phone.open(LIST.slice(1));
  // LOR-C is awaited first. Otherwise the check for LOR-A could pass on a list that isn't drawn
  // yet and wouldn't prove that the dismissal lasts.
  await expect(notice('LOR-C')).toBeVisible();
  await expect(notice('LOR-A')).toHaveCount(0);
});

for (const arrives of ['while the camera is open', 'after that']) {
  test(`ends work while its permit is uploaded; says so if it arrives ${arrives}`, async ({
    phone,
    page,
    server,
  }) => {
    // The photo of the site is left out because it is taken when the work ends.
    const photo = (group: string) => (group === 'site' ? null : `/assets/icon.svg#${group}`);
    const permit = capturedConfinedSpace(MORNING, photo);
    await openWith(phone, server, { 'offline-permits': [permit] }, LIST);
    const release = server.rehearsal.hold(PERMIT);
    await page.context().setOffline(false);
    await phone.expectText('Being sent');
    await phone.tap('Terminate');
    if (arrives === 'while the camera is open') {
      await expect(page.locator('pwa-camera video')).toBeVisible();
      release();
      // Waits until the phone itself has noted the arrival, so that the photo is certainly taken
      // after it. Releasing the answer alone wouldn't guarantee this order.
      await expect.poll(() => phone.kept('offline-permits')).toMatchObject([{ upload: { isSent: true } }]);
    }
    await phone.takePhoto();
    if (arrives === 'after that') {
      await phone.expectText('No active permits on this phone');
      await phone.turnTo('Terminated');
      // The work has ended on the phone while the server's answer is still held, so the card is
      // among the terminated ones and being sent at the same time.
      await expect(phone.permitCard('LOR-2026-7001')).toContainText('Being sent');
      release();
    }
    const late = 'LOR-2026-7001: Terminated.';
    await phone.expectText(late);
    // The message has to survive a restart. The permit leaves the storage once OK is tapped.
    await page.reload();
    await phone.expectText(late);
    await phone.tap('OK');
    await expect.poll(() => phone.kept('offline-permits')).toEqual([]);
    await phone.expectText('No active permits on this phone');
    // The request left before the work ended, so the server has the permit as APPROVED in both
    // orders. That is why the user has to be told.
    expect(server.world.offlinePermits).toMatchObject([{ record: { permit_status: 'APPROVED' } }]);
  });
}

test('ends work once its site is photographed, also if the phone has lost the photo', async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  const { page } = phone;
  const permits = ['LOR-A', 'LOR-B', 'LOR-C'].map((name, place) => {
    const permit = capturedConfinedSpace(place + 1, () => null);
    permit.permit_forms.permit_form_project_details!.project_title = name;
    return permit;
  });
  await openWith(phone, server, { 'offline-permits': permits }, LIST);
  for (const [name, end] of [
    ['LOR-A', 'Terminate'],
    ['LOR-B', 'Close'],
    ['LOR-C', 'Terminate'],
  ]) {
    await phone.permitCard(name).getByRole('button', { name: end }).click();
    // The page is lost before a photo is taken, so the work isn't ended and the phone has to ask
    // again.
    await phone.dropPage();
    // The added d completes the wording: Terminate gives "terminated" and Close gives "closed".
    const question = page.getByText(`${name} is not ${end.toLowerCase()}d yet`);
    await expect(question).toBeInViewport({ timeout: 30_000 });
  }

  await page.context().setOffline(false);
  // The first question is about LOR-A and the last one about LOR-C.
  await phone.button('Take Photo').first().click();
  await phone.takePhoto();
  await expect(phone.permitCard('LOR-A')).toHaveCount(0);
  // The user closes the camera, so this work isn't ended.
  await phone.button('Take Photo').last().click();
  await phone.closeCamera();
  // The remaining button belongs to LOR-B. Closing the camera also settled the question about
  // LOR-C, whose work goes on.
  await expect(phone.button('Take Photo')).toHaveCount(1);
  await phone.tap('New Permit');
  const statuses = () => server.world.offlinePermits.map(({ record }) => record['permit_status']);
  // LOR-A arrives as ended and LOR-C as approved. LOR-B is held back while its question is
  // unanswered.
  await expect.poll(statuses).toEqual(['TERMINATED', 'APPROVED']);

  // The server also has to hear about the work whose closing photo is still missing.
  await page.clock.fastForward('01:01:00');
  // LOR-B is sent once the clock has moved on by 61 minutes and the app resumes. It arrives as
  // APPROVED because its photo is missing, so the user is asked to pass on that it was closed.
  await phone.report('App', 'resume', {});
  await phone.expectText('Still open on the server');
  await phone.expectText(/Tell the Permit Issuer. LOR-B: Closed.$/);
  expect(statuses()).toEqual(['TERMINATED', 'APPROVED', 'APPROVED']);
});

test("says whom to contact if work ends while its photos can't be uploaded", async ({
  phone,
  page,
  server,
}) => {
  const permit = capturedConfinedSpace(MORNING, (group) => (group === 'site' ? null : '/assets/icon.svg'));
  await openWith(phone, server, { 'offline-permits': [permit] }, LIST);
  // Thirty refusals are prepared for 21 photos, so one attempt at each can't use them up. The
  // permit request itself isn't refused.
  for (let times = 0; times < 30; times++) server.rehearsal.refuse('POST offline-zuvo/attachment', 'Not now');
  await page.context().setOffline(false);
  await phone.expectText('Upload failed: 21 photos not sent');
  await phone.tap('Terminate');
  await phone.expectText('LOR-2026-7001: Terminated.');
  await phone.tap('OK');
  await phone.expectText(
    'You ended this work, but the server still shows it as open. Tell the Permit Issuer.',
  );
});

test('says that an ended permit may be open on the server after a lost upload', async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  // Set before the client opens, so that it starts without a connection and the permit isn't
  // uploaded yet.
  phone.network = { connected: false, connectionType: 'wifi' };
  await phone.open();
  await phone.keep({ 'offline-permits': [capturedConfinedSpace(MORNING, () => null)] });
  await phone.open(LIST.slice(1));
  const loseResponse = async (route: Route) => {
    // The request does reach the server, and then the phone gets a network error instead of the
    // answer. The server has the permit, but the phone can't know that, hence the "Perhaps" in the
    // message below.
    await route.fetch();
    await route.abort();
  };
  await phone.page.route('**/offline-zuvo/permit', loseResponse, { times: 1 });
  // The permit is uploaded when the user leaves the list.
  await phone.openPermit('Permit No: 1');
  // The work may only be ended after the request has arrived, or there would be no lost upload to
  // warn about.
  await expectRequest(server, PERMIT);
  await phone.goHome();
  await phone.tap('Terminate');
  await phone.takePhoto();
  await phone.expectText('Perhaps still open on the server');
});

test("blocks only the step whose list couldn't be loaded", async ({ phone, server }) => {
  server.rehearsal.refuse('GET divisions/public', 'Not now');
  const draft = capturedConfinedSpace(MORNING, () => '/assets/icon.svg');
  // Removing this part leaves the division to be chosen again, and that is the list which couldn't
  // be loaded. Company and contract type can still be chosen.
  delete draft.permit_forms.permit_form_permit_issuer;
  await openWith(phone, server, inPreparation(draft), '/tabs-offline/offline-cs-es-new-permit?isUpdate=true');
  await phone.choose('Working Company', 'Sabar Elektrik');
  await phone.choose('Contract Type', 'TP (VO Duz)');
  await phone.tap('Next');
  await phone.expectToast("Some choices aren't on this phone yet");
  await phone.expectText('Division is missing');
  await phone.page.context().setOffline(false);
  // The page is reloaded only when the list has been stored. Otherwise it could open without the
  // choices again.
  await expect.poll(() => phone.kept('divisions')).not.toBeNull();
  await phone.page.reload();
  await phone.choose('Division', 'NET');
});

test('shows the progress of an upload also below a long list of dangers', async ({ phone, server }) => {
  const draft = capturedHighRisk(MORNING, () => null);
  // The draft fills the review page, while the separate stored permit is the one being uploaded.
  const stored = {
    'offline-drafts': { hr: draft, active: draft._id },
    'offline-permits': [capturedConfinedSpace(1, () => null)],
  };
  await phone.page.setViewportSize({ width: 360, height: 568 });
  await openWith(phone, server, stored, '/tabs-offline/offline-hr-supervisor-review');
  await expect(phone.button('Submit')).toBeInViewport();
  const release = server.rehearsal.hold(PERMIT);
  await phone.page.context().setOffline(false);
  const message = phone.page.locator('ion-toast', { hasText: 'Uploading Permits' });
  // A ratio of 1 requires the whole message to be visible on this small screen, not just its edge.
  await expect(message.locator('.toast-wrapper')).toBeInViewport({ ratio: 1 });
  // A trial click checks that the button can be clicked without clicking it, so it fails if the
  // message covers Home.
  await phone.button('Home').click({ trial: true });
  release();
});

test('uploads a permit after the next sign-in if the server requires one', async ({ phone, server }) => {
  const permit = capturedConfinedSpace(MORNING, (group) => `/assets/icon.svg#${group}`);
  await openWith(phone, server, { 'offline-permits': [permit] }, LIST);
  // The upload is refused when the network is back, and again when the client starts.
  for (let tries = 0; tries < 2; tries++) server.rehearsal.refuse(PERMIT, '', { httpStatus: 401 });
  await phone.page.context().setOffline(false);
  await phone.expectText('Upload failed: Please sign in again');
  await phone.open('landing-cs');
  // Both refusals have to be used up before signing in, so that the third attempt succeeds.
  await expect.poll(() => received(server, PERMIT)).toHaveLength(2);
  await phone.enterSignIn('aminah', 'Entry Supervisor');
  await phone.takePhoto();
  await expect.poll(() => phone.kept('offline-permits')).toEqual([]);
  expect(server.world.offlinePermits).toHaveLength(1);
});

test('names a lost photo until the user has read it', async ({ phone, page, server }) => {
  const permit = capturedConfinedSpace(MORNING, (group) =>
    group === 'es_face' ? '/DATA/photo1766500000000_1.jpg' : `/assets/icon.svg#${group}`,
  );
  await openWith(phone, server, { 'offline-permits': [permit] }, LIST);
  await page.context().setOffline(false);
  const missing = 'LOR-2026-7001: Entry Supervisor.';
  await phone.expectText(missing);
  await phone.expectText('No active permits on this phone');
  // The permit is uploaded without the lost photo, so 20 arrive instead of 21.
  expect(server.world.offlinePermits[0].photos).toHaveLength(PHOTOS - 1);

  await page.reload();
  await phone.expectText(missing);
  await phone.tap('OK');
  await expect.poll(() => phone.kept('offline-permits')).toEqual([]);
});

test("doesn't terminate another permit if the list moves under the finger", async ({
  phone,
  page,
  server,
}) => {
  const names = ['LOR-A', 'LOR-B', 'LOR-C', 'LOR-D', 'LOR-E'];
  const permits = names.map((name, place) => {
    const permit = capturedConfinedSpace(place + 1, () => null);
    permit.permit_forms.permit_form_project_details!.project_title = name;
    return permit;
  });
  // The window is tall enough to show the cards without scrolling, so they move only because a
  // card above them disappears.
  await page.setViewportSize({ width: 360, height: 1600 });
  await openWith(phone, server, { 'offline-permits': permits }, LIST);
  // One hold for each permit allows the answers to be released one by one. The first is released
  // at once and takes LOR-A off the list.
  const answers = permits.map(() => server.rehearsal.hold(PERMIT));
  await page.context().setOffline(false);
  answers[0]();
  const terminate = phone.permitCard('LOR-D').getByText('Terminate');
  const isBeingSent = (name: string) => expect(phone.permitCard(name)).toContainText('Being sent');
  await isBeingSent('LOR-B');

  const { x, y } = (await terminate.boundingBox())!;
  // A normal tap can't be interrupted. Sending the start and the end of the touch separately lets
  // the list change in between.
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 9, y: y + 9 }];
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  // LOR-B disappears while the finger is down, so the cards below it move up and another one may
  // lie under the finger when it is lifted.
  answers[1]();
  await isBeingSent('LOR-C');
  await expect(phone.permitCard('LOR-B')).toHaveCount(0);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // A deliberate click after the move still has to end the work of LOR-D.
  await terminate.click();
  await phone.takePhoto();
  const ended = async () =>
    (await phone.kept('offline-permits')).map((permit: OfflinePermitRecord) => permit.permit_status);
  // LOR-C, LOR-D and LOR-E are left, and only the middle one is terminated. If the interrupted
  // touch had counted for LOR-E, the last entry would differ.
  await expect.poll(ended).toEqual(['approved', 'terminated', 'approved']);
});
