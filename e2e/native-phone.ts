import { type Page, expect } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { type CallOptions, NATIVE_ANSWERS } from './native-answers.ts';
import { type NativeFailure, PhoneFiles, type Platform } from './phone-files.ts';
import { Phone } from './phone.ts';

/** What the client sends through Capacitor's bridge. */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: CallOptions & { eventName: string; callbackId: string };
}

/** What the user photographs or chooses. */
interface ChosenFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

const BRIDGE = readFileSync(
  `${import.meta.dirname}/../node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js`,
  'utf8',
);

/** Methods that each plugin has from Capacitor. */
const LISTENING = [{ name: 'addListener' }, { name: 'removeListener' }];
const PLUGINS = Object.entries(NATIVE_ANSWERS).map(([name, methods]) => ({
  name,
  methods: [...LISTENING, ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' }))],
}));

/** How the client's page reaches its native side, and how it is answered. */
const CHANNELS: Record<Platform, string> = {
  android: `
    window.androidBridge = { postMessage: (text) => callNative(JSON.parse(text)).then(hearNative) };
    window.hearNative = (answer) => answer && androidBridge.onmessage({ data: JSON.stringify(answer) });`,
  ios: `
    const postMessage = (call) => callNative(JSON.parse(JSON.stringify(call))).then(hearNative);
    window.webkit = { messageHandlers: { bridge: { postMessage } } };
    window.hearNative = (answer) => answer && Capacitor.fromNative(answer);`,
};

/** By extension alone; an Android phone leaves it out where there is none that it knows. */
const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  heic: 'image/heic',
  pdf: 'application/pdf',
};

/**
 * The client as it runs on a phone: behind Capacitor's own bridge, with a native side that answers as that of the plugins
 * does (`native-answers.ts`). The steps are those of every `Phone`; the fields rehearse what this one does next.
 */
export class NativePhone extends Phone {
  readonly platform: Platform;
  readonly files: PhoneFiles;
  /** What `Preferences` and the secure store hold, as JSON. */
  readonly preferences = new Map<string, string>();
  readonly secrets = new Map<string, string>();
  /** What the camera sees. Without one it is a photo of 3 MB that lies on its side: red is up, blue is down. */
  nextPhoto?: Buffer;
  position = { latitude: 3.139, longitude: 101.6869, accuracy: 8 };
  location: 'on' | 'off' | 'forbidden' = 'on';
  notifications: 'granted' | 'denied' = 'granted';
  network = { connected: true, connectionType: 'wifi' };
  /** What the system was given to open, outside the client. */
  readonly opened: string[] = [];
  private saved: [string, string][] = [];
  private listeners: Call[] = [];
  private answerUser?: (file?: ChosenFile) => void;
  private counted = 100;

  private constructor(page: Page, platform: Platform) {
    super(page);
    this.platform = platform;
    this.files = new PhoneFiles(platform);
  }

  /** Before the page has opened anything. */
  static async start(page: Page, platform: Platform): Promise<NativePhone> {
    const phone = new NativePhone(page, platform);
    await page.exposeFunction('callNative', (call: Call) => phone.hear(call));
    await page.addInitScript(`
      ${CHANNELS[platform]}
      window.WEBVIEW_SERVER_URL = location.origin;
      window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
      ${BRIDGE}
      Capacitor.PluginHeaders = ${JSON.stringify(PLUGINS)};
    `);
    await phone.serveFiles();
    // A page that is just being loaded would miss the browser's own events.
    const context = page.context();
    const setOffline = context.setOffline.bind(context);
    context.setOffline = async (offline) => {
      await setOffline(offline);
      await phone.connect(!offline);
    };
    return phone;
  }

  /** Tells the client of an event, such as `report('Network', 'networkStatusChange', { … })`. */
  async report(plugin: string, event: string, data: object): Promise<void> {
    const hearing = this.listeners.filter(
      ({ pluginId, options }) => pluginId === plugin && options.eventName === event,
    );
    const answers = hearing.map(({ callbackId }) => ({ callbackId, save: true, success: true, data }));
    await this.page.evaluate((answers) => {
      const { hearNative } = window as unknown as { hearNative: (answer: object) => void };
      answers.forEach((answer) => hearNative(answer));
    }, answers);
  }

  /** The phone's connection changes, and it says so. The browser's `setOffline` does this, too. */
  async connect(connected: boolean, connectionType = connected ? 'wifi' : 'none'): Promise<void> {
    this.network = { connected, connectionType };
    await this.report('Network', 'networkStatusChange', this.network);
  }

  /** For the native side: what the user photographs or chooses, once he has; fails so if he closes what he sees. */
  async asked(closed: NativeFailure): Promise<ChosenFile> {
    // On Android these are other apps. Their result arrives before the client resumes.
    const report = (event: string) =>
      this.platform === 'android' ? this.report('App', event, {}).catch(() => undefined) : undefined;
    void report('pause');
    const answer = new Promise<ChosenFile>((resolve, reject) => {
      this.answerUser = (file) => (file ? resolve(file) : reject(closed));
    });
    return answer.finally(() => setTimeout(() => void report('resume'), 50));
  }

  protected override async setInFront(isInFront: boolean): Promise<void> {
    await super.setInFront(isInFront);
    await this.report('App', isInFront ? 'resume' : 'pause', {});
  }

  override async takePhoto(): Promise<void> {
    const answer = await this.inFront();
    this.nextPhoto ??= await photoOnItsSide(this.page);
    answer({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: this.nextPhoto });
  }

  override async chooseFile(tapped: () => Promise<void>, file: ChosenFile): Promise<void> {
    await tapped();
    (await this.inFront())(file);
  }

  override async closeCamera(): Promise<void> {
    (await this.inFront())();
  }

  /** The photo is taken, but the phone has ended the client meanwhile: it begins at its first screen. */
  override async dropPage(): Promise<void> {
    const answer = await this.inFront();
    this.nextPhoto ??= await photoOnItsSide(this.page);
    await this.restart();
    answer({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: this.nextPhoto });
  }

  /** The client ends and begins anew. What a full phone was given since is gone. */
  async restart(): Promise<void> {
    this.listeners = [];
    this.preferences.clear();
    for (const [key, value] of this.saved) this.preferences.set(key, value);
    await this.open();
  }

  override async kept(key: string) {
    return JSON.parse(this.preferences.get(key) ?? 'null');
  }

  /** In the store, where only earlier versions had all of it. */
  override async keep(stored: object): Promise<void> {
    for (const [key, value] of Object.entries(stored)) this.preferences.set(key, JSON.stringify(value));
    this.saved = [...this.preferences];
  }

  /** For the native side: how the camera's plugin names a file. On Android that is its bare path. */
  address(path: string): string {
    return this.platform === 'android' ? path : this.files.address(path);
  }

  /** For the native side: where the page finds a file. */
  webPath(path: string): string {
    const { origin } = new URL(this.page.url());
    return (
      origin +
      (path.startsWith('/') ? `/_capacitor_file_${path}` : path.replace('content:/', '/_capacitor_content_'))
    );
  }

  /** For the native side: a picture as the system draws it, upright and no larger than this, as a JPEG. */
  async drawn(picture: Buffer, most: number): Promise<Buffer> {
    const draw = async ({ picture, most }: { picture: string; most: number }) => {
      const bytes = Uint8Array.from(atob(picture), (byte) => byte.charCodeAt(0));
      const bitmap = await createImageBitmap(new Blob([bytes]));
      const scale = Math.min(1, most / Math.max(bitmap.width, bitmap.height));
      const canvas = document.createElement('canvas');
      Object.assign(canvas, { width: bitmap.width * scale, height: bitmap.height * scale });
      canvas.getContext('2d')!.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
      return canvas.toDataURL('image/jpeg').split(',')[1];
    };
    // What fills the file up takes a busy machine ten seconds to hand over.
    const bytes = picture.subarray(0, picture.lastIndexOf('ffd9', undefined, 'hex') + 2);
    const drawn = await this.page.evaluate(draw, { picture: bytes.toString('base64'), most });
    return Buffer.from(drawn, 'base64');
  }

  /** For the native side: the addresses at a place, as the demo's map knows them. */
  async addresses(latitude: number, longitude: number): Promise<unknown> {
    const place = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}` });
    const { origin } = new URL(this.page.url());
    return (await fetch(`${origin}/api/geocoder/reverse?${place}`)).json();
  }

  /** For the native side: a number for each new file. */
  count(): number {
    return ++this.counted;
  }

  /** The page finds the phone's files under addresses of its own. (`page.route` would slow down all others.) */
  private async serveFiles(): Promise<void> {
    const browser = await this.page.context().newCDPSession(this.page);
    browser.on('Fetch.requestPaused', ({ requestId, request }) => {
      const [, kind, path] = /\/_capacitor_(file|content)_([^?#]*)/.exec(request.url)!;
      const file = kind === 'file' ? decodeURI(path) : `content:/${path}`;
      const content = this.files.canRead(file) ? this.files.content.get(file) : undefined;
      const type = TYPES[path.replace(/.*\./, '').toLowerCase()];
      const answered =
        !content && this.platform === 'ios'
          ? browser.send('Fetch.failRequest', { requestId, errorReason: 'Failed' })
          : browser.send('Fetch.fulfillRequest', {
              requestId,
              responseCode: content ? 200 : 404,
              responseHeaders: type ? [{ name: 'Content-Type', value: type }] : [],
              body: content?.toString('base64'),
            });
      answered.catch(() => undefined); // the page is gone
    });
    await browser.send('Fetch.enable', { patterns: [{ urlPattern: '*/_capacitor_*' }] });
  }

  private async inFront(): Promise<(file?: ChosenFile) => void> {
    await expect.poll(() => !!this.answerUser, 'no camera, gallery or file picker').toBe(true);
    const answer = this.answerUser!;
    this.answerUser = undefined;
    return answer;
  }

  private async hear(call: Call): Promise<object | undefined> {
    const { callbackId, pluginId, methodName, options } = call;
    if (methodName === 'addListener') this.listeners.push(call);
    if (methodName === 'removeListener') {
      this.listeners = this.listeners.filter((listener) => listener.callbackId !== options.callbackId);
    }
    const entry = NATIVE_ANSWERS[pluginId]?.[methodName];
    if (!entry) return undefined;
    const answer = typeof entry === 'function' ? entry : entry[this.platform];
    try {
      const data = await answer(this, options);
      if (!this.files.isFull) this.saved = [...this.preferences];
      return { callbackId, success: true, data };
    } catch (thrown) {
      const { message, code } = thrown as NativeFailure;
      return { callbackId, success: false, error: { message, code } };
    }
  }
}

/** Says that the picture has to be turned clockwise to be upright. */
const ON_ITS_SIDE = Buffer.from(
  'ffe10022457869660000' + '4d4d002a00000008' + '0001011200030000000100060000' + '00000000',
  'hex',
);
const PHOTO_BYTES = 3 * 1024 * 1024;

/** As a phone's camera writes it: the sensor's picture, how it was held, and after it a moving picture that fills it up. */
export async function photoOnItsSide(page: Page, up = 'red', down = 'blue'): Promise<Buffer> {
  const picture = await page.evaluate(
    (colours) => {
      const canvas = document.createElement('canvas');
      Object.assign(canvas, { width: 1600, height: 1200 });
      const pen = canvas.getContext('2d')!;
      for (const [left, colour] of colours.entries()) {
        pen.fillStyle = colour;
        pen.fillRect(left * 800, 0, 800, 1200);
      }
      return canvas.toDataURL('image/jpeg').split(',')[1];
    },
    [up, down],
  );
  const bytes = Buffer.from(picture, 'base64');
  const photo = Buffer.concat([bytes.subarray(0, 2), ON_ITS_SIDE, bytes.subarray(2)]);
  return Buffer.concat([photo, Buffer.alloc(PHOTO_BYTES - photo.length)]);
}
