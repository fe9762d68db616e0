import { expect, test } from './journey.ts';

test.use({ client: 'workbench' });

test('a permit and its photo outlive dropped pages, and arrive once, whoever sends them', async ({
  phone,
  page,
  server,
}) => {
  const photo = page.getByRole('button', { name: 'See photo: Team Photo' }).getByRole('presentation');
  const isShown = () => photo.evaluate((image: HTMLImageElement) => image.naturalWidth > 0);
  await phone.open('offline-permit');
  await phone.tap('New Permit');
  await phone.tap('Take photo: Team Photo');
  await phone.dropPage();
  await phone.photograph('Team Photo');
  await expect.poll(isShown).toBe(true);
  await page.reload();
  await expect.poll(isShown).toBe(true);

  await phone.tap('Submit');
  await phone.expectText('"photos": 1');
  const answer = server.rehearsal.hold('POST offline-zuvo/attachment');
  await phone.tap('Send');
  const otherWindow = await page.context().newPage();
  await otherWindow.goto('/offline-permit');
  await otherWindow.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => server.world.offlinePermits.length).toBe(1);
  answer();
  await expect(phone.button('Send')).toBeEnabled();
  await expect(otherWindow.getByRole('button', { name: 'Send' })).toBeEnabled();

  expect(server.world.offlinePermits).toMatchObject([
    { record: { permit_type: 1, permit_status: 'APPROVED' }, photos: [{ group: 'team' }] },
  ]);
  // A picture of the camera, as a JPEG.
  expect(server.world.offlinePermits[0].photos[0].bytes.subarray(0, 3).toString('hex')).toBe('ffd8ff');
  await phone.expectText('"permits": 0');
});

test('a photo that the phone has lost is named until that is read', async ({ phone, page, server }) => {
  await phone.open('offline-permit');
  await phone.tap('New Permit');
  await phone.photograph('Team Photo');
  await phone.tap('Submit');
  await phone.expectText('"permits": 1');
  await page.evaluate(async () => {
    const files = indexedDB.open('Disc');
    await new Promise((opened) => (files.onsuccess = opened));
    files.result.transaction('FileStorage', 'readwrite').objectStore('FileStorage').clear();
  });
  await page.reload();
  await phone.tap('Send');
  await phone.expectText('Confined Space Permit: Team.');
  expect(server.world.offlinePermits).toMatchObject([{ photos: [] }]);
  await phone.tap('OK');
});
