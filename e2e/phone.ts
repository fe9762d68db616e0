import { type Locator, type Page, expect } from '@playwright/test';
import { readFileSync, readdirSync } from 'node:fs';
import { DEMO_PASSWORD } from '../permit-server/people.ts';

/** The browser that plays a phone; its camera needs no permission and shows a test picture. */
export const BROWSER = {
  executablePath: process.env['CHROMIUM'] || '/usr/bin/chromium',
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  // The browser's own time zone: after a reload, the emulated one may come too late.
  env: { ...process.env, TZ: 'Asia/Kuala_Lumpur' },
};

const CLIENT = `${import.meta.dirname}/../dist/journeys`;

/** The number of scripts that the built client loads. The build has more, which nothing refers to. */
function countScripts(): number {
  const names = readdirSync(CLIENT).filter((name) => /\.(js|html)$/.test(name));
  const texts = names.map((name) => readFileSync(`${CLIENT}/${name}`, 'utf8')).join('');
  return names.filter((name) => name.endsWith('.js') && texts.includes(name)).length;
}

/** A phone with the client in a browser. Its methods are the recurring steps of journeys. */
export class Phone {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** Opens a path of the client, by default the home screen. */
  async open(path = ''): Promise<void> {
    await this.page.goto(`/${path}`);
  }

  /** Waits until the browser has preloaded all of the client's scripts, which it does behind the first screen. */
  async haveAll(): Promise<void> {
    const parts = this.page.locator('link[rel="modulepreload"]');
    await expect(parts).toHaveCount(countScripts(), { timeout: 60_000 });
    // The links may have loaded before: a copy of each fires a new `load` event.
    await parts.evaluateAll((links) =>
      Promise.all(
        links.map((link) => {
          const same = link.cloneNode() as HTMLLinkElement;
          link.replaceWith(same);
          return new Promise((fetched) => (same.onload = fetched));
        }),
      ),
    );
  }

  /** Signs in a demo user with this role, by default to the confined-space module, and takes the photo for the face check. */
  async signInAs(loginId: string, role: string, module = 'landing-cs'): Promise<void> {
    await this.open(module);
    await this.enterSignIn(loginId, role);
    await this.takePhoto();
    await expect(this.page).not.toHaveURL(/landing-(cs|hr|ss|cm)/);
  }

  /** Signs in staff of the host company to compliance management, which has no face check for them. */
  async signInToCompliance(loginId: string, role: string): Promise<void> {
    await this.open('landing-cm');
    await this.enterSignIn(loginId, role);
    await expect(this.page).toHaveURL(/-cm-landing/);
  }

  async enterSignIn(loginId: string, role: string, password = DEMO_PASSWORD): Promise<void> {
    await this.choose('Role', role);
    await this.fill('Login ID', loginId);
    await this.fill('Password', password);
    await this.tap('Login');
  }

  /** The button, link or switch with this name. */
  button(name: string | RegExp): Locator {
    const named = { name, exact: typeof name === 'string' };
    const [button, link, onOff] = (['button', 'link', 'switch'] as const).map((role) =>
      this.page.getByRole(role, named),
    );
    return button.or(link).or(onOff);
  }

  /** Taps the button with this name, once the screen is up to date: a dialog may have opened with a button of the same name. */
  async tap(name: string | RegExp): Promise<void> {
    await this.settled();
    await expect(this.button(name)).toBeEnabled();
    await this.button(name).click();
  }

  /** Taps again until `expected` succeeds: a tile on the home screen ignores taps for a moment after it has appeared. */
  async tapUntil(name: string | RegExp, expected: () => Promise<void>): Promise<void> {
    await expect(async () => {
      await this.tap(name);
      await expected();
    }).toPass();
  }

  /** Waits until the screen is up to date, for two frames. */
  async settled(): Promise<void> {
    await this.page.evaluate(async () => {
      for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame);
    });
  }

  /** The card of a permit or checklist in a list. */
  permitCard(permitNumber: string): Locator {
    return this.page.locator('app-list-card', { hasText: permitNumber });
  }

  /** Reloads the list, and expects this next action on the permit's card. */
  async expectNext(permitNumber: string, next: string): Promise<void> {
    await this.page.reload();
    await expect(this.permitCard(permitNumber).locator('.next')).toHaveText(next);
  }

  /** Opens a permit or a checklist from a list. */
  async openPermit(permitNumber: string): Promise<void> {
    await this.tap(new RegExp(`^${permitNumber}: `));
  }

  /** Enters a text in a search field, and chooses one of the results. */
  async find(label: string, text: string, found: string | RegExp): Promise<void> {
    await this.fill(label, text);
    await this.tap(`Search ${label}`);
    await this.tap(found);
    await expect(this.button(`Clear ${label}`)).toBeVisible();
  }

  /** A segment of an assessment. It shows its items and evidence only while it is open. */
  segment(name: string): Locator {
    const heading = this.page.getByRole('button', { name });
    return this.page.locator('app-assessment .card', { has: heading });
  }

  /** Opens a segment, unless it is open already. */
  async unfold(segment: string): Promise<void> {
    const heading = this.button(new RegExp(`^${segment}`));
    if ((await heading.getAttribute('aria-expanded')) === 'false') await heading.click();
    await expect(heading).toHaveAttribute('aria-expanded', 'true');
  }

  /** Adds evidence to a segment: opens the "Camera", "Gallery" or "Document". */
  async addEvidence(segment: string, source: string): Promise<void> {
    await this.segment(segment).getByRole('button', { name: 'Take photo' }).click();
    await this.tap(source);
  }

  /** Answers an item of an assessment by tapping a label, as users do. */
  async answer(item: string, code: 'C' | 'NC' | 'N/A'): Promise<void> {
    await this.page.getByRole('group', { name: item }).locator(`label:text-is("${code}")`).click();
  }

  /** Returns to the role's first screen, and confirms that. */
  async goHome(): Promise<void> {
    await this.tap('Home');
    await this.tap('OK');
  }

  /** Switches to another tab of the screen. */
  async turnTo(view: string): Promise<void> {
    await this.page.locator('ion-segment-button', { hasText: view }).click();
  }

  /** Puts the client into the background until `takeOut`. */
  async putAway(): Promise<void> {
    await this.setInFront(false);
  }

  /** Brings the client back to the foreground after this time. */
  async takeOut(minutes = 180): Promise<void> {
    // Timers don't run while a phone sleeps, so only the clock moves on.
    await this.page.clock.setSystemTime(await this.page.evaluate((ms) => Date.now() + ms, minutes * 60_000));
    await this.setInFront(true);
  }

  protected async setInFront(isInFront: boolean): Promise<void> {
    await this.page.evaluate((hidden) => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, !isInFront);
  }

  /** Pulls down to refresh the list. */
  async pullDown(): Promise<void> {
    // If a list arrived during the gesture, it would replace the touched element.
    await this.settled();
    await expect(this.page.locator('app-waiting p, .refresher-active')).toHaveCount(0);
    // A screen ignores touches until its opening animation has ended.
    const screen = this.page.locator('app-screen').first();
    await screen.evaluate((screen) => Promise.all(screen.getAnimations().map(({ finished }) => finished)));
    const finger = await this.page.context().newCDPSession(this.page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] });
    await touch('touchStart', 360);
    for (let y = 380; y <= 660; y += 20) await touch('touchMove', y);
    await touch('touchEnd');
  }

  /** Copies this step's entries from an earlier permit. */
  async copy(): Promise<void> {
    await this.tap('Copy');
    await expect(this.button('Copy')).toBeChecked();
  }

  /** Copies this step's entries from an earlier permit, and goes on to the next step. */
  async copyStep(next: string): Promise<void> {
    await this.copy();
    await this.tap('Next');
    await this.expectPath(next);
  }

  /** Fills in the first page of a new high-risk permit, except for the state. */
  async describeWork(contract = 'Select Contract'): Promise<void> {
    await this.choose('Project Category', 'Other (ZAV / Manual Task)');
    await this.fill('LOR / REKTO / ZAV / ZIR / Order No', 'ZAV 17');
    await this.choose('Contract Type', contract);
    await this.fill(/^\s*Work Location/, 'Mast 7');
    await this.choose('Work Duration', '8 Hours');
    await this.tap('Locate');
    await this.expectText(/Jalan Kavrena.*Kuala Lumpur/);
  }

  /** Enters the values of the "1st" or "2nd" gas reading, in the order of its fields. */
  async measure(reading: string, values: string[]): Promise<void> {
    const fields = this.page.getByRole('group', { name: `${reading} Reading` }).getByRole('textbox');
    for (const [place, value] of values.entries()) await fields.nth(place).fill(value);
  }

  async fill(label: string | RegExp, text: string): Promise<void> {
    await this.field(label).fill(text);
    await this.field(label).blur();
  }

  async choose(label: string | RegExp, option: string): Promise<void> {
    await this.field(label).selectOption({ label: option });
  }

  async tick(label: string | RegExp): Promise<void> {
    await this.field(label).check();
    await this.settled();
  }

  /** The field with this label, in the topmost dialog or else on the screen. */
  field(label: string | RegExp): Locator {
    const uppermost = this.page.locator(':not([aria-hidden="true"] *)');
    // A label's text also contains the options of its field.
    const begins = typeof label === 'string' ? new RegExp(`^\\s*${RegExp.escape(label)}`) : label;
    return this.page.getByLabel(begins).and(uppermost);
  }

  /** Takes a photo and accepts it. The camera must be open or opening. */
  async takePhoto(): Promise<void> {
    const camera = this.page.locator('pwa-camera');
    // The camera breaks if the shutter is pressed before it shows a picture.
    await expect(camera.locator('video')).toHaveJSProperty('readyState', 4);
    await camera.locator('.shutter').click();
    await camera.locator('.accept-use').click();
    await expect(camera).toHaveCount(0);
  }

  /** While the camera is open, the phone drops the page to free memory, and later reloads it. */
  async dropPage(): Promise<void> {
    await expect(this.page.locator('pwa-camera video')).toHaveJSProperty('readyState', 4);
    await this.page.reload();
  }

  /** Chooses this file after `openPicker` has opened the gallery or the file picker. */
  async chooseFile(
    openPicker: () => Promise<void>,
    file: { name: string; mimeType: string; buffer: Buffer },
  ): Promise<void> {
    const chooser = this.page.waitForEvent('filechooser');
    await openPicker();
    await (await chooser).setFiles(file);
  }

  async closeCamera(): Promise<void> {
    await this.page.locator('pwa-camera .close').click();
    await expect(this.page.locator('pwa-camera')).toHaveCount(0);
  }

  /** Takes the photo of an evidence slot and waits until it is stored. */
  async photograph(label: string): Promise<void> {
    await this.tap(`Take photo: ${label}`);
    await this.takePhoto();
    await expect(this.page.getByText(/^(Uploading|Saving)\.\.\.$/)).toHaveCount(0);
  }

  /** The value that the client has stored under this key. */
  async kept(key: string) {
    const read = (key: string) => localStorage.getItem(`CapacitorStorage.${key}`);
    return JSON.parse((await this.page.evaluate(read, key)) ?? 'null');
  }

  /** Stores values as an earlier run of the client has left them. */
  async keep(stored: object): Promise<void> {
    await this.page.evaluate((stored) => {
      for (const [key, value] of Object.entries(stored)) {
        localStorage.setItem(`CapacitorStorage.${key}`, JSON.stringify(value));
      }
    }, stored);
  }

  /** Expects a toast with this text, and dismisses it, so that it isn't mistaken for the response to the next tap. */
  async expectToast(text: string | RegExp): Promise<void> {
    const toasts = this.page.locator('ion-toast').filter({ hasText: text });
    await expect(toasts.locator('.toast-wrapper').first()).toBeInViewport();
    await toasts.evaluateAll((read: (HTMLElement & { dismiss(): Promise<boolean> })[]) =>
      Promise.all(read.map((toast) => toast.dismiss())),
    );
  }

  async expectText(text: string | RegExp): Promise<void> {
    await expect(this.page.getByText(text).filter({ visible: true }).first()).toBeVisible();
  }

  /** Expects this path. Ids of records are compared only if `path` has them. */
  async expectPath(path: string): Promise<void> {
    await expect(this.page).toHaveURL((url) => {
      for (const record of ['permitId', 'permitNo', 'changeId', 'draftId', 'checklistId', 'id']) {
        if (!path.includes(`${record}=`)) url.searchParams.delete(record);
      }
      return url.pathname + url.search === path;
    });
  }
}
