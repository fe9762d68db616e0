/*
 * Checks that entries made without a network outlast a full or unreadable phone and reach the
 * server once there is a connection. The tests put permits into the phone with `keep`, then make
 * its simulated files fail with `isFull`, `canList` or `canRead`, and lift the failure again.
 * `restart` shows what was really stored, because it brings back just the preferences that were
 * set while the phone had space. Going online through the browser context also reports the change
 * to the client, which starts the upload.
 */
import { capturedConfinedSpace } from '../src/testing/offline-permits.ts';
import { MORNING, expect, received, test } from './journey.ts';
import { inPreparation, openOffline } from './offline.ts';
import type { Phone } from './phone.ts';

const LIST = '/tabs-offline/offline-cs-main';
const REVIEW = '/tabs-offline/offline-cs-pi-approve';

const PHOTOS = 21;

const permits = ({ page }: Phone) => page.locator('app-list-card');

for (const platform of ['android', 'ios'] as const) {
  test(`${platform}: says that the phone is full, keeps what it has, and uploads it later`, async ({
    nativePhone,
    server,
  }) => {
    test.setTimeout(120_000);
    const phone = await nativePhone(platform);
    const { files, page, preferences } = phone;
    /** A photo as an earlier version stored it, in a folder whose path has changed since. */
    const photo = (id: number) => (group: string) => {
      // Each write adds a file, so the number of files keeps the names apart.
      const name = `photo${id}_${files.content.size}.jpg`;
      // The content is the photo's group, which lets the end of the test check that no photo
      // arrived under another group.
      files.write(`${files.folders['DATA']}/${name}`, Buffer.from(group));
      return `file:///earlier/Documents/${name}`;
    };
    const [stored, draft] = [1766500000000, 1766500000001].map((id) => capturedConfinedSpace(id, photo(id)));
    draft.permit_forms.permit_site_image_url = undefined;
    const earlier = { 'offline-permits': [stored], ...inPreparation(draft) };
    await openOffline(phone, server);
    await phone.keep(earlier);
    // This has to come after `keep`: from now on, preferences that the client sets are lost at the
    // next restart.
    files.isFull = true;
    await phone.open(REVIEW.slice(1));

    await phone.expectToast("Your entries aren't saved on this phone yet");
    await phone.tick('Permit to Work Approved');
    await phone.tap('Submit');
    await phone.expectToast("This phone's storage is full. Free up space, then try again.");
    await phone.expectPath(REVIEW);
    await expect(phone.field('Permit to Work Approved')).toBeChecked();
    await phone.restart();
    await phone.open(LIST.slice(1));
    // Just the stored permit is left. The one that couldn't be submitted must not look as if it
    // had been.
    await expect(permits(phone)).toHaveCount(1);

    files.isFull = false;
    await phone.open(REVIEW.slice(1));
    await phone.tick('Permit to Work Approved');
    await phone.tap('Submit');
    await phone.expectPath(LIST);
    await expect(permits(phone)).toHaveCount(2);
    await phone.restart();
    // After a restart, the preferences are those that lasted, so the entries have moved out of
    // them for good.
    expect([...preferences.keys()].filter((key) => key.startsWith('offline'))).toEqual([]);
    // iPhones keep offline photos in another folder, so this one is empty after the move. On
    // Android it stays in use.
    if (platform === 'ios') expect(files.list(files.folders['DATA'])).toEqual([]);

    await page.context().setOffline(false);
    await expect.poll(() => server.world.offlinePermits.map(({ photos }) => photos.length)).toEqual([21, 21]);
    for (const { group, bytes } of server.world.offlinePermits.flatMap(({ photos }) => photos)) {
      expect(group).toContain(bytes.toString());
    }
    await phone.open(LIST.slice(1));
    await phone.expectText('No active permits on this phone');
  });
}

test("says that the phone can't read its files, and doesn't treat them as gone", async ({
  nativePhone,
  server,
}) => {
  const phone = await nativePhone('android');
  const { files, page } = phone;
  const photo = (group: string) => {
    const path = `${files.folders['DATA']}/photo${MORNING}_${files.content.size}.jpg`;
    files.write(path, Buffer.from(group));
    return `file://${path}`;
  };
  await openOffline(phone, server);
  await phone.keep({ 'offline-permits': [capturedConfinedSpace(MORNING, photo)] });
  await phone.restart();
  files.canList = false;
  await phone.restart();
  await phone.expectToast("This phone can't read its saved entries");
  await phone.tap('Confined Space offline');
  await phone.fill('Name', 'Hafiz');
  await phone.fill('Identity No.', 'ZV-17');
  await phone.tap('Enter');
  await phone.expectToast("This phone can't read its saved entries");
  files.canList = true;
  await phone.tap('Enter');
  await expect(permits(phone)).toHaveCount(1);

  // Now the permits can be read, but their photos can't. The upload has to stop with a message
  // instead of leaving the photos out.
  files.canRead = (path) => !path.endsWith('.jpg');
  await page.context().setOffline(false);
  await phone.expectText("Upload failed: 21 photos not sent. This phone can't read its saved entries");
  files.canRead = () => true;
  // Gives the client a change of connection, which is what makes it try again.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await phone.expectText('No active permits on this phone');
  // A single entry of 21 means that the failed attempt left no second, incomplete permit behind.
  expect(server.world.offlinePermits.map(({ photos }) => photos.length)).toEqual([PHOTOS]);
});

test("opens no empty step while its draft can't be read", async ({ nativePhone, server }) => {
  const phone = await nativePhone('android');
  const draft = capturedConfinedSpace(MORNING, () => '/assets/icon.svg');
  delete draft.permit_forms.permit_form_project_details;
  await openOffline(phone, server);
  await phone.keep(inPreparation(draft));
  await phone.open('tabs-offline/offline-cs-es-new-permit');
  await phone.fill('Number of Confined Space', '2');
  await phone.restart();
  phone.files.canRead = (path) => !path.includes('unsent');
  await phone.open(LIST.slice(1));
  await phone.tap('New Permit');
  // An empty step here would invite entries in place of the draft, so the client has to stop with
  // a message.
  await phone.expectToast("This phone can't read its saved entries");
  phone.files.canRead = () => true;
  await phone.tap('New Permit');
  await phone.tap('Continue');
  await expect(phone.field('Number of Confined Space')).toHaveValue('2');
});

test('stores drafts later if the phone was full', async ({ nativePhone, server }) => {
  const phone = await nativePhone('android');
  await openOffline(phone, server);
  await phone.keep(inPreparation(capturedConfinedSpace(MORNING, () => '/assets/icon.svg')));
  await phone.open('tabs-offline/offline-cs-es-add-work?isUpdate=true');
  phone.files.isFull = true;
  await phone.tick('Grinding');
  await phone.expectToast("Your entries aren't saved on this phone yet");
  await phone.tap('Agree');
  await phone.tap('Next');
  await phone.expectText('Gas Equipment');

  phone.files.isFull = false;
  // Free space causes no event by itself. This one gives the client the occasion to store what is
  // still waiting.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  const stored = () => [...phone.files.content.values()].join();
  await expect.poll(stored).toContain('"grinding_selected":true');
  await phone.restart();
  await phone.open(REVIEW.slice(1));
  await phone.tick('Permit to Work Approved');
  await phone.tap('Submit');
  await phone.expectPath(LIST);
  await phone.page.context().setOffline(false);
  const arrived = () => server.world.offlinePermits.map(({ record }) => JSON.stringify(record));
  await expect.poll(arrived).toEqual([expect.stringContaining('"grinding_selected":true')]);
});

test('retries uploads only if the connection has changed', async ({ nativePhone, server }) => {
  const phone = await nativePhone('android');
  await phone.keep({ 'offline-permits': [{ _id: '1', permit_type: 1, permit_status: 'approved' }] });
  const { rehearsal } = server;
  const PERMIT = 'POST offline-zuvo/permit';
  /** Expects this number of requests for the permit, the first list and the last list. */
  const expectTries = async (times: number) => {
    const calls = [PERMIT, 'GET contractors/public', 'GET tenants/public'];
    const all = calls.map(() => times);
    const sent = () => calls.map((call) => received(server, call).length);
    // Passes as soon as the counts fit. A surplus request that comes later makes the next stage
    // fail, since its total is too high.
    await expect.poll(sent, { timeout: 30_000 }).toEqual(all);
  };
  const goOn = async (change: () => Promise<unknown>, tries: number) => {
    // The refusal keeps the permit on the phone, so that there is something to try again.
    rehearsal.refuse(PERMIT, 'Unknown contractor');
    await change();
    await expectTries(tries);
  };
  const comeBack = () => phone.report('App', 'resume', {});

  await goOn(() => phone.open(), 1);
  await goOn(async () => {
    // The phone is already on Wi-Fi, so ten more such reports and a resume must cause no request.
    // The switch to cellular does, which makes two in total.
    for (let signal = 0; signal < 10; signal++) await phone.connect(true);
    await comeBack();
    await phone.connect(true, 'cellular');
  }, 2);
  await goOn(async () => {
    // This is six minutes. After that a resume does lead to a new try, but three in a row lead to
    // just one.
    await phone.page.clock.fastForward('06:00');
    for (let signal = 0; signal < 3; signal++) await comeBack();
  }, 3);
});
