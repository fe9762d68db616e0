import { chromium } from '@playwright/test';
import { BROWSER, Phone } from '../e2e/phone.ts';
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { startPermitServer } from '../permit-server/server.ts';

/** An even number, so that the checkbox ends up as it was. */
const TICKS = 16;
const SLOWED = 4;
/** A tick may take this many times as long as an empty page takes to show plain checkboxes. */
const LIMIT = 2;
const PLAIN = 500;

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
const barePage = await context.newPage();
await (await context.newCDPSession(barePage)).send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
const median = (times: number[]) => Math.round(times.toSorted((a, b) => a - b)[times.length >> 1]);
const bare: number[] = [];
const ticks = [];
// The pages alternate, so that other load on the machine slows both.
for (const box of TIMED) {
  await barePage.bringToFront();
  bare.push(...(await barePage.evaluate(showRepeatedly, [PLAIN, TICKS] as const)));
  await page.bringToFront();
  const times = await page.getByRole('checkbox', { name: box }).evaluate(clickRepeatedly, TICKS);
  ticks.push({ box, median: median(times) });
}
await browser.close();
await server.stop();

const [slowest] = ticks.sort((one, other) => other.median - one.median);
console.log(
  `\nA tick with all categories of work filled in, processor slowed ${SLOWED} times, median of ${TICKS}:`,
);
const ratio = slowest.median / median(bare);
console.log(`${slowest.median} ms until "${slowest.box}" is answered,`);
console.log(`${ratio.toFixed(2)} times as long as ${PLAIN} plain checkboxes take (at most ${LIMIT})`);
process.exitCode = ratio > LIMIT ? 1 : 0;

/** Shows plain checkboxes on an empty page, and returns how long each time took. */
async function showRepeatedly([boxes, turns]: readonly [number, number]): Promise<number[]> {
  const times: number[] = [];
  for (let turn = 0; turn < turns; turn++) {
    document.body.replaceChildren();
    await new Promise((done) => setTimeout(done, 100));
    const start = performance.now();
    document.body.innerHTML = '<label><input type="checkbox" /> Tower</label>'.repeat(boxes);
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    times.push(performance.now() - start);
  }
  return times;
}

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
