import { type Browser, type Response, chromium } from '@playwright/test';
import { gzipSync } from 'node:zlib';
import { BROWSER } from '../e2e/phone.ts';
import { startPermitServer } from '../permit-server/server.ts';

const STARTS = 15;
const SLOWED = 4;
const LIMITS = { timesBare: 1.2, kilobytes: 120 };

/** The last element of the page in each build. The page has loaded once this element is visible. */
const LAST_PARTS = { bare: 'ion-button', journeys: 'app-landing main > :last-child' };

interface Start {
  milliseconds: number;
  kilobytes: number;
}

/**
 * The browser runs under a debugger here. Then the first error object that a script creates makes the browser parse the whole
 * script again, which doesn't happen on phones. This flag prevents it: scripts are parsed completely the first time.
 */
const PARSE_ONCE = '--js-flags=--no-enable-lazy-source-positions';

const browser = await chromium.launch({ ...BROWSER, args: [...BROWSER.args, PARSE_ONCE] });
const bare: Start[] = [];
const home: Start[] = [];
// The builds alternate, so that other load on the machine slows both.
for (let turn = 0; turn < STARTS; turn++) {
  bare.push(await start(browser, 'bare'));
  home.push(await start(browser, 'journeys'));
}
await browser.close();

const result = { 'bare page': median(bare), 'home screen': median(home) };
const timesBare = result['home screen'].milliseconds / result['bare page'].milliseconds;
console.log(`\nUntil it stands, processor slowed ${SLOWED} times, median of ${STARTS} starts:`);
console.table(result);
console.log(`${timesBare.toFixed(2)} times the bare page (at most ${LIMITS.timesBare}),`);
console.log(`${result['home screen'].kilobytes} kB compressed (at most ${LIMITS.kilobytes})`);
const isOver = timesBare > LIMITS.timesBare || result['home screen'].kilobytes > LIMITS.kilobytes;
if (isOver) console.error('\nThe home screen takes too long.');
process.exitCode = isOver ? 1 : 0;

/** Opens a build for the first time, as a new installation does. */
async function start(browser: Browser, build: keyof typeof LAST_PARTS): Promise<Start> {
  const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/${build}` });
  const context = await browser.newContext({ viewport: { width: 360, height: 740 } });
  const page = await context.newPage();
  const responses: Response[] = [];
  page.on('response', (response) => responses.push(response));
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWED });

  await page.goto(server.address, { waitUntil: 'commit' });
  const loadedAt = await page.waitForFunction((lastPart) => {
    const isVisible = document.querySelector(lastPart)?.getBoundingClientRect().height;
    return isVisible && performance.now();
  }, LAST_PARTS[build]);
  const downloaded = responses.filter((response) => !response.url().includes('/api/'));
  const sizes = downloaded.map(async (response) => gzipSync(await response.body()).length);
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size);
  const milliseconds = Math.round((await loadedAt.jsonValue()) as number);

  await context.close();
  await server.stop();
  return { milliseconds, kilobytes: Math.round(bytes / 1000) };
}

function median(starts: Start[]): Start {
  return starts.toSorted((a, b) => a.milliseconds - b.milliseconds)[starts.length >> 1];
}
