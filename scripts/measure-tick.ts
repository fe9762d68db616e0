import { chromium } from '@playwright/test';
import { BROWSER, Phone } from '../e2e/phone.ts';
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { startPermitServer } from '../permit-server/server.ts';

const TICKS = 15;
const SLOWED = 4;
const LIMIT = 100;

/** Besides what the demo's permit has: whatever brings further rows. */
const WORK = ['High Tension (Live)', 'Low Voltage (Live)', 'Digging > 1.5 meters', 'Skylift', 'Gondola'];

const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/journeys` });
const draft = highRiskPermit(server.world, 'drafted');
const browser = await chromium.launch(BROWSER);
const context = await browser.newContext({
  baseURL: server.address,
  viewport: { width: 360, height: 740 },
  permissions: ['camera'],
});
const page = await context.newPage();
const phone = new Phone(page);
await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
await phone.open(`hrpermit/work?permitId=${draft._id}`);
await phone.tap(/^Machinery/);
await phone.tap('Ok');
for (const category of [/^Hot Work/, /^Digging/, /^Electrical Work/, /^Work at Height/]) {
  await phone.tap(category);
}
for (const work of WORK) await phone.tick(work);

await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
const times = await phone.field('Grinding').evaluate(async (box: HTMLInputElement, ticks) => {
  const times: number[] = [];
  for (let tick = 0; tick < ticks; tick++) {
    const start = performance.now();
    box.click();
    // The frame that shows the answer is done when the next task runs.
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    times.push(performance.now() - start);
    await new Promise((done) => setTimeout(done, 100));
  }
  return times;
}, TICKS);
await browser.close();
await server.stop();

const median = Math.round(times.toSorted((a, b) => a - b)[TICKS >> 1]);
console.log(
  `\nA tick with all categories of work open, processor slowed ${SLOWED} times, median of ${TICKS}:`,
);
console.log(`${median} ms until it is answered (at most ${LIMIT})`);
process.exitCode = median > LIMIT ? 1 : 0;
