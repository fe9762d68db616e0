/*
 * Measures how long the client takes to upload offline permits with their photos, compared with
 * plain requests of the same sizes over the same slow connection. The permits are written straight
 * into the browser's storage, simulated connection events make the client upload them, and the
 * clock runs until its stored list is empty. Then the same page posts as many bytes without the
 * client's code. The exit code is 1 if the ratio exceeds the limit or a permit has the wrong
 * number of photos on the server.
 */
import { type Page, chromium } from '@playwright/test';
import { BROWSER } from '../e2e/phone.ts';
import { startPermitServer } from '../permit-server/server.ts';
import { capturedConfinedSpace } from '../src/testing/offline-permits.ts';

const PERMITS = 10;
/**
 * Nothing passes this number to capture: capturedConfinedSpace decides how many photos a permit
 * gets. The two must agree, since a permit counts as arrived only with exactly this many.
 */
const PHOTOS = 21;
const PHOTO_BYTES = 25_000;
const LIMIT = 1.2;
/** A slow connection, in bytes per second, with the latency of each request in milliseconds. */
const SLOW_CONNECTION = {
  offline: false,
  uploadThroughput: 500_000,
  downloadThroughput: 500_000,
  latency: 20,
};

const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/journeys` });
const { requests } = server.rehearsal;
const browser = await chromium.launch(BROWSER);
const context = await browser.newContext({ baseURL: server.address });
const page = await context.newPage();
await page.goto('/');
// The database that capture opens must already have its object store, so the client has to start
// first.
await page.waitForLoadState('networkidle');
await capture(page);
await (await context.newCDPSession(page)).send('Network.emulateNetworkConditions', SLOW_CONNECTION);

// Emptied in place, so that this name and the server's rehearsal keep sharing one array.
requests.length = 0;
/**
 * Listens before the events are sent, or a quick request could go unnoticed.
 */
const uploadStarted = page.waitForRequest('**/offline-zuvo/permit');
// The client uploads when the connection changes.
await page.evaluate(() => ['offline', 'online'].forEach((change) => dispatchEvent(new Event(change))));
await uploadStarted;
const upload = await page.evaluate(async () => {
  const start = performance.now();
  while (localStorage.getItem('CapacitorStorage.offline-permits') !== '[]') {
    await new Promise((done) => setTimeout(done, 20));
  }
  return performance.now() - start;
});
/**
 * Requests and arrivals are evaluated before the bare run, which posts to the same kind of address
 * and names the first permit.
 */
const sent = requests.filter(({ call }) => call.includes('offline-zuvo'));
const sizes = sent.map(({ headers }) => Number(headers['content-length']));
const arrived = server.world.offlinePermits.filter(({ photos }) => photos.length === PHOTOS);

/** The time for the same number of bytes in the same number of requests, without the client. */
const bare = await page.evaluate(
  async ([sizes, permit]) => {
    const start = performance.now();
    for (const size of sizes) {
      const body = new FormData();
      body.append('filling', new Blob([new Uint8Array(size)]));
      body.append('permit_id', permit);
      await (await fetch('/api/offline-zuvo/attachment', { method: 'POST', body })).text();
    }
    return performance.now() - start;
  },
  [sizes, server.world.offlinePermits[0]._id] as const,
);
await browser.close();
await server.stop();

const times = upload / bare;
const seconds = (milliseconds: number) => `${(milliseconds / 1000).toFixed(1)} s`;
console.log(
  `\n${PERMITS} offline permits with ${PERMITS * PHOTOS} photos over a thin line, ${sent.length} requests:`,
);
const kilobytes = Math.round(sizes.reduce((sum, size) => sum + size) / 1000);
console.log(`${seconds(upload)}, the same ${kilobytes} kB with nothing around them ${seconds(bare)}:`);
console.log(`${times.toFixed(2)} times as long (at most ${LIMIT})`);
if (arrived.length !== PERMITS)
  console.error(`\nOnly ${arrived.length} permits arrived with all their photos.`);
process.exitCode = times > LIMIT || arrived.length !== PERMITS ? 1 : 0;

/** Stores offline permits and their photos as the client does. */
async function capture(page: Page): Promise<void> {
  const files: string[] = [];
  const permits = [...Array(PERMITS).keys()].map((place) => {
    const id = 1_766_500_000_000 + place;
    return capturedConfinedSpace(id, (group) => {
      files.push(`/DATA/${group}${id}_1.jpg`);
      return files.at(-1)!;
    });
  });
  await page.evaluate(
    async ([permits, files, bytes]) => {
      const disc = indexedDB.open('Disc');
      await new Promise((opened) => (disc.onsuccess = opened));
      const storing = disc.result.transaction('FileStorage', 'readwrite');
      for (const path of files) {
        // getRandomValues fills at most 65,536 bytes per call, so PHOTO_BYTES has to stay within
        // that.
        const content = new Blob([crypto.getRandomValues(new Uint8Array(bytes))]);
        storing.objectStore('FileStorage').put({ path, folder: '/DATA', type: 'file', size: bytes, content });
      }
      // The list is stored only once the files are, so it never names a photo that isn't there
      // yet.
      await new Promise((done) => (storing.oncomplete = done));
      localStorage.setItem('CapacitorStorage.offline-permits', permits);
    },
    [JSON.stringify(permits), files, PHOTO_BYTES] as const,
  );
}
