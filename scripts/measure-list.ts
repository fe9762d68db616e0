/*
 * Measures how long the first cards of a long permit list take over a slow connection, and how
 * much data is transferred. A local server is filled with permits, and signing in and visiting one
 * permit happen at full speed. Only then is the connection slowed, and the byte count and the
 * clock start just before the tap that opens the list. The exit code is 1 if the time or the bytes
 * exceed their limit.
 */
import { type CDPSession, chromium } from '@playwright/test';
import { BROWSER, Phone } from '../e2e/phone.ts';
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { startPermitServer } from '../permit-server/server.ts';

const PERMITS = 100;
/** How many cards a screen shows. */
const FIRST = 2;
/**
 * At 50,000 bytes per second, 250 kB take 5 seconds by themselves, so the two limits belong
 * together.
 */
const LIMITS = { seconds: 5, kilobytes: 250 };
/** A slow connection, in bytes per second, with the latency of each request in milliseconds. */
const SLOW_CONNECTION = {
  offline: false,
  uploadThroughput: 50_000,
  downloadThroughput: 50_000,
  latency: 100,
};

const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/journeys` });
/**
 * All permits get this reading, because the measurement waits for the gas warning on the cards.
 */
const gasTest = { first_intake_methane: 12 };
for (let count = 0; count < PERMITS; count++) confinedSpacePermit(server.world, 'accepted', { gasTest });
const browser = await chromium.launch(BROWSER);
const context = await browser.newContext({
  baseURL: server.address,
  viewport: { width: 360, height: 740 },
  permissions: ['camera'],
});
const page = await context.newPage();
const phone = new Phone(page);
await phone.signInAs('aminah', 'Entry Supervisor');
const cards = page.locator('app-permit-card');
await cards
  .first()
  .getByRole('button', { name: /: start work/ })
  .click();
await phone.expectText('Company:');
await phone.tap('Home');

const line = await context.newCDPSession(page);
await line.send('Network.enable');
await line.send('Network.emulateNetworkConditions', SLOW_CONNECTION);
const received = countBytes(line);
const start = performance.now();
await phone.tap('OK');
for (let card = 0; card < FIRST; card++) {
  await cards.nth(card).getByText('Gas reading out of safe range!').waitFor({ timeout: 120_000 });
}
const seconds = (performance.now() - start) / 1000;
/**
 * The seconds are already fixed here, so the quiet time that this waits for doesn't count as
 * loading time.
 */
const kilobytes = Math.round((await received()) / 1000);
await browser.close();
await server.stop();

console.log(`\nA list of ${PERMITS} permits over a thin line:`);
console.log(
  `${seconds.toFixed(1)} s until the first ${FIRST} cards are complete (at most ${LIMITS.seconds})`,
);
console.log(`${kilobytes} kB transferred (at most ${LIMITS.kilobytes})`);
process.exitCode = seconds > LIMITS.seconds || kilobytes > LIMITS.kilobytes ? 1 : 0;

/** Counts the bytes received from now on. The returned function waits for two seconds without any, and returns the sum. */
function countBytes(line: CDPSession): () => Promise<number> {
  let bytes = 0;
  let latest = performance.now();
  line.on('Network.dataReceived', ({ encodedDataLength, dataLength }) => {
    // Uses the decoded size when the encoded one is reported as 0.
    bytes += encodedDataLength || dataLength;
    latest = performance.now();
  });
  return async () => {
    while (performance.now() - latest < 2000) await new Promise((done) => setTimeout(done, 100));
    return bytes;
  };
}
