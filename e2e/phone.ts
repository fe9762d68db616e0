import { type Locator, type Page, expect } from '@playwright/test';
import { readFileSync, readdirSync } from 'node:fs';
import { DEMO_PASSWORD } from '../permit-server/people.ts';

/** The browser that plays a phone; its camera needs no permission and shows a test picture. */
export const BROWSER = {
  executablePath: process.env['CHROMIUM'] || '/usr/bin/chromium',
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
};

const CLIENT = `${import.meta.dirname}/../dist/journeys`;

/** The built client's scripts; some that it doesn't need are built along. */
function countParts(): number {
  const names = readdirSync(CLIENT).filter((name) => /\.(js|html)$/.test(name));
  const texts = names.map((name) => readFileSync(`${CLIENT}/${name}`, 'utf8')).join('');
  return names.filter((name) => name.endsWith('.js') && texts.includes(name)).length;
}

/** A phone in somebody's hand: the recurring steps of a journey, in short words. */
export class Phone {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** Opens a path of the client; the home screen without one. */
  async open(path = ''): Promise<void> {
    await this.page.goto(`/${path}`);
  }

  /** Waits until the browser has fetched the whole client, as it does behind the first screen. */
  async haveAll(): Promise<void> {
    const parts = this.page.locator('link[rel="modulepreload"]');
    await expect(parts).toHaveCount(countParts(), { timeout: 60_000 });
    // The same link once more tells when its script has come.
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

  /** Signs a demo user in under a role of the confined-space module, face check included. */
  async signInAs(loginId: string, role: string, module = 'landing-cs'): Promise<void> {
    await this.open(module);
    await this.enterSignIn(loginId, role);
    await this.takePhoto();
    await expect(this.page).not.toHaveURL(/landing-(cs|hr|ss|cm)/);
  }

  /** Signs the host company's own staff in to compliance management, where nobody checks their faces. */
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

  /** The button with this name, be it a link or a switch. */
  button(name: string | RegExp): Locator {
    const named = { name, exact: typeof name === 'string' };
    const [button, link, onOff] = (['button', 'link', 'switch'] as const).map((role) =>
      this.page.getByRole(role, named),
    );
    return button.or(link).or(onOff);
  }

  /** Taps what bears this name by now: a question may have come to lie above it, with a button of the same name. */
  async tap(name: string | RegExp): Promise<void> {
    await this.settled();
    await expect(this.button(name)).toBeEnabled();
    await this.button(name).click();
  }

  /** Waits until the screen shows what was done last. */
  async settled(): Promise<void> {
    await this.page.evaluate(async () => {
      for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame);
    });
  }

  /** A permit in a list, or a checklist. */
  permitCard(permitNumber: string): Locator {
    return this.page.locator('app-list-card', { hasText: permitNumber });
  }

  /** What the list says after a look that comes next; nothing when the permit isn't there. */
  async expectNext(permitNumber: string, next: string): Promise<void> {
    await this.page.reload();
    await expect(this.permitCard(permitNumber).locator('.next')).toHaveText(next);
  }

  /** Opens a permit or a checklist from a list. */
  async openPermit(permitNumber: string): Promise<void> {
    await this.tap(new RegExp(`^${permitNumber}: `));
  }

  /** Looks for somebody or something in a search field, and takes what it finds. */
  async find(label: string, text: string, found: string | RegExp): Promise<void> {
    await this.fill(label, text);
    await this.tap(`Search ${label}`);
    await this.tap(found);
    await expect(this.button(`Clear ${label}`)).toBeVisible();
  }

  /** A segment of an assessment: its heading, and once that was tapped its items and evidence. */
  segment(name: string): Locator {
    const heading = this.page.getByRole('button', { name });
    return this.page.locator('app-assessment .card', { has: heading });
  }

  /** Opens a segment; what somebody is at is open already. */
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

  /** Answers an item of an assessment as a thumb does. */
  async answer(item: string, code: 'C' | 'NC' | 'N/A'): Promise<void> {
    await this.page.getByRole('group', { name: item }).locator(`label:text-is("${code}")`).click();
  }

  /** Leaves what is on screen for the role's first screen. */
  async goHome(): Promise<void> {
    await this.tap('Home');
    await this.tap('OK');
  }

  /** Turns to another view in a segment bar. */
  async turnTo(view: string): Promise<void> {
    await this.page.locator('ion-segment-button', { hasText: view }).click();
  }

  /** Puts the phone into a pocket, from which `takeOut` takes it after so many minutes. */
  async putAway(): Promise<void> {
    await this.setInFront(false);
  }

  async takeOut(minutes = 180): Promise<void> {
    // No timer runs while a phone sleeps.
    await this.page.clock.setSystemTime(await this.page.evaluate((ms) => Date.now() + ms, minutes * 60_000));
    await this.setInFront(true);
  }

  protected async setInFront(isInFront: boolean): Promise<void> {
    await this.page.evaluate((hidden) => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, !isInFront);
  }

  /** Pulls the screen down with a finger, to load its list again. */
  async pullDown(): Promise<void> {
    // A list that comes meanwhile takes away what the finger lies on.
    await this.settled();
    await expect(this.page.locator('app-waiting p, .refresher-active')).toHaveCount(0);
    // A screen that has just opened ignores touches.
    const screen = this.page.locator('app-screen').first();
    await screen.evaluate((screen) => Promise.all(screen.getAnimations().map(({ finished }) => finished)));
    const finger = await this.page.context().newCDPSession(this.page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] });
    await touch('touchStart', 360);
    for (let y = 380; y <= 660; y += 20) await touch('touchMove', y);
    await touch('touchEnd');
  }

  /** Takes over what an earlier permit has at this step. */
  async copy(): Promise<void> {
    await this.tap('Copy');
    await expect(this.button('Copy')).toBeChecked();
  }

  /** The same, and goes on. */
  async copyStep(next: string): Promise<void> {
    await this.copy();
    await this.tap('Next');
    await this.expectPath(next);
  }

  /** Fills in the first page of a new high-risk permit, all but the state. */
  async describeWork(contract = 'Select Contract'): Promise<void> {
    await this.choose('Project Category', 'Other (ZAV / Manual Task)');
    await this.fill('LOR / REKTO / ZAV / ZIR / Order No', 'ZAV 17');
    await this.choose('Contract Type', contract);
    await this.fill(/^\s*Work Location/, 'Mast 7');
    await this.choose('Work Duration', '8 Hours');
    await this.tap('Locate');
    await this.expectText(/Jalan Kavrena.*Kuala Lumpur/);
  }

  /** Types what the gas detector says at the "1st" or "2nd" reading, in the order of its fields. */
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

  /** The field with this label on what lies uppermost: a dialog, else the screen. */
  field(label: string | RegExp): Locator {
    const uppermost = this.page.locator(':not([aria-hidden="true"] *)');
    // A label's text goes on with its field's choices.
    const begins = typeof label === 'string' ? new RegExp(`^\\s*${RegExp.escape(label)}`) : label;
    return this.page.getByLabel(begins).and(uppermost);
  }

  /** Presses the shutter and accepts the picture. The camera must be open, or about to open. */
  async takePhoto(): Promise<void> {
    const camera = this.page.locator('pwa-camera');
    // Pressed before there is a picture, the shutter kills the camera.
    await expect(camera.locator('video')).toHaveJSProperty('readyState', 4);
    await camera.locator('.shutter').click();
    await camera.locator('.accept-use').click();
    await expect(camera).toHaveCount(0);
  }

  /** The camera is open; the phone drops the page to free memory, and loads it again where it was. */
  async dropPage(): Promise<void> {
    await expect(this.page.locator('pwa-camera video')).toHaveJSProperty('readyState', 4);
    await this.page.reload();
  }

  /** Chooses this file once `tapped` has opened the phone's pictures or files. */
  async chooseFile(
    tapped: () => Promise<void>,
    file: { name: string; mimeType: string; buffer: Buffer },
  ): Promise<void> {
    const chooser = this.page.waitForEvent('filechooser');
    await tapped();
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

  /** What the phone keeps under a key. */
  async kept(key: string) {
    const read = (key: string) => localStorage.getItem(`CapacitorStorage.${key}`);
    return JSON.parse((await this.page.evaluate(read, key)) ?? 'null');
  }

  /** Gives it what an earlier run left there. */
  async keep(stored: object): Promise<void> {
    await this.page.evaluate((stored) => {
      for (const [key, value] of Object.entries(stored)) {
        localStorage.setItem(`CapacitorStorage.${key}`, JSON.stringify(value));
      }
    }, stored);
  }

  /** A toast in sight says this. Once read it goes, so that nobody takes it for the answer to the next tap. */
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

  /** Which permit the screen is about counts only where the path says it. */
  async expectPath(path: string): Promise<void> {
    await expect(this.page).toHaveURL((url) => {
      for (const record of ['permitId', 'permitNo', 'changeId', 'draftId', 'checklistId', 'id']) {
        if (!path.includes(`${record}=`)) url.searchParams.delete(record);
      }
      return url.pathname + url.search === path;
    });
  }
}
