import { chromium } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { BROWSER, Phone } from '../e2e/phone.ts';
import { demoPermits } from '../permit-server/demo/permits.ts';
import { startPermitServer } from '../permit-server/server.ts';

/**
 * `npm run pictures` renders the images that have to be bitmaps: the README's screenshots, and the icon and splash screen for iOS.
 * Run `npm test` first, because this opens the client that it builds.
 */
const IOS = 'ios/App/App/Assets.xcassets';
const icon = readFileSync('src/assets/icon.svg', 'utf8').replace(/ rx="\d+"/, '');

const browser = await chromium.launch(BROWSER);

const canvas = await browser.newPage();
await draw(`${IOS}/AppIcon.appiconset/AppIcon-512@2x.png`, 1024, 1024, icon);
await draw(`${IOS}/Splash.imageset/splash.png`, 2732, 2732, `<div style="width: 30%">${icon}</div>`);

const screens = await photographScreens();
const images = screens.map((screen) => `<img src="data:image/png;base64,${screen.toString('base64')}">`);
await draw('docs/screens.png', 1280, 600, `${images.join('')}<style>body { background: #b9c3d3 }</style>`);
await browser.close();

/** Renders HTML in the middle of a background in the icon's blue. */
async function draw(path: string, width: number, height: number, html: string): Promise<void> {
  await canvas.setViewportSize({ width, height });
  await canvas.setContent(`
    <style>
      body { display: flex; place-content: center; place-items: center; gap: 20px; height: 100vh; margin: 0; background: #154695 }
      img { height: 92%; border-radius: 12px }
    </style>
    ${html}`);
  await canvas.screenshot({ path });
}

/** Takes screenshots of the home screen, an Entry Supervisor's list, a permit with people inside, and a gas test. */
async function photographScreens(): Promise<Buffer[]> {
  const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/journeys` });
  demoPermits(server.world);
  const context = await browser.newContext({
    baseURL: server.address,
    viewport: { width: 360, height: 740 },
    permissions: ['camera', 'geolocation'],
  });
  // The browser's simulated camera only shows green, so each photo is replaced with a face.
  const face = { path: 'permit-server/demo/pictures/face.png' };
  await context.route(/files\/.{36}\.jpe?g/, (route) => route.fulfill(face));
  const page = await context.newPage();
  const phone = new Phone(page);
  const screens: Buffer[] = [];
  const photograph = async () => {
    await page.waitForLoadState('networkidle');
    await page.evaluate(() => new Promise((idle) => requestIdleCallback(idle)));
    screens.push(await page.screenshot({ animations: 'disabled' }));
  };

  await phone.open();
  await photograph();
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone
    .button(/^QR code of /)
    .first()
    .waitFor();
  await photograph();
  await phone.openPermit('CS-2026-00408');
  await page.waitForURL('**/*permitId=*');
  await photograph();
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit('CS-2026-00413');
  await page.waitForURL('**/*permitId=*');
  await photograph();

  await context.close();
  await server.stop();
  return screens;
}
