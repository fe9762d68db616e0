import { chromium } from '@playwright/test';
import { BROWSER, Phone } from '../e2e/phone.ts';
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { startPermitServer } from '../permit-server/server.ts';

/** An even number, so that the checkbox ends up as it was. */
const TICKS = 16;
const SLOWED = 4;
const LIMIT = 100;

/** The kinds of work that add rows to the form, besides those that the demo permit has. */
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

/** The checkboxes to measure. Some add or remove whole rows: the slowest one counts. */
const TIMED = ['Tower', 'High Tension (Live)', 'Digging > 1.5 meters', 'Grinding', 'Skylift'];

await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
const timeOf = async (box: string) => {
  const times = await page.getByRole('checkbox', { name: box }).evaluate(clickRepeatedly, TICKS);
  return { box, median: Math.round(times.toSorted((a, b) => a - b)[TICKS >> 1]) };
};
const ticks = [];
for (const box of TIMED) ticks.push(await timeOf(box));
await browser.close();
await server.stop();

const [slowest] = ticks.sort((one, other) => other.median - one.median);
console.log(
  `\nA tick with all categories of work filled in, processor slowed ${SLOWED} times, median of ${TICKS}:`,
);
console.log(`${slowest.median} ms until "${slowest.box}" is answered (at most ${LIMIT})`);
process.exitCode = slowest.median > LIMIT ? 1 : 0;

async function clickRepeatedly(box: HTMLElement | SVGElement, ticks: number): Promise<number[]> {
  const times: number[] = [];
  for (let tick = 0; tick < ticks; tick++) {
    const start = performance.now();
    (box as HTMLElement).click();
    // The next task after a frame runs once that frame, which shows the result, is done.
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    times.push(performance.now() - start);
    await new Promise((done) => setTimeout(done, 100));
  }
  return times;
}
