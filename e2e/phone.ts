import { type Locator, type Page, expect } from '@playwright/test';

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

  /** Presses what has this name, or these words on it. */
  async tap(name: string | RegExp): Promise<void> {
    await this.top().getByRole('button', { name }).or(this.top().getByRole('link', { name })).first().click();
  }

  async fill(label: string | RegExp, text: string): Promise<void> {
    const field = this.top().getByLabel(label);
    await field.fill(text);
    await field.blur();
  }

  async choose(label: string | RegExp, option: string): Promise<void> {
    await this.top().getByLabel(label).selectOption({ label: option });
  }

  async tick(label: string | RegExp): Promise<void> {
    await this.top().getByLabel(label).check();
  }

  /** Presses the shutter and accepts the picture. The camera must be open, or about to open. */
  async takePhoto(): Promise<void> {
    const camera = this.page.locator('pwa-camera');
    await camera.locator('.shutter').click();
    await camera.locator('.accept-use').click();
    await expect(camera).toHaveCount(0);
  }

  async closeCamera(): Promise<void> {
    await this.page.locator('pwa-camera .close').click();
  }

  /** A toast says this now; it is pressed away so that it hides nothing. */
  async expectToast(text: string | RegExp): Promise<void> {
    await expect(this.page.locator('ion-toast').filter({ hasText: text }).first()).toBeVisible();
  }

  async expectText(text: string | RegExp): Promise<void> {
    await expect(this.top().getByText(text).first()).toBeVisible();
  }

  async expectPath(path: string | RegExp): Promise<void> {
    await expect(this.page).toHaveURL(
      typeof path === 'string' ? (url) => url.pathname + url.search === path : path,
    );
  }

  /** What lies uppermost: the latest dialog or question, else the screen. */
  private top(): Locator {
    const overlay = this.page.locator('ion-modal, ion-alert, ion-action-sheet').last();
    return this.page.locator('body').filter({ hasNot: overlay }).or(overlay);
  }
}
