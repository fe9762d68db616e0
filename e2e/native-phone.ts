import { type Page, expect } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { type CallOptions, NATIVE_ANSWERS } from './native-answers.ts';
import { type NativeFailure, PhoneFiles, type Platform } from './phone-files.ts';
import { Phone } from './phone.ts';

/** A call from the client to a native plugin, as Capacitor's bridge sends it. */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: CallOptions & { eventName: string; callbackId: string };
}

/** A photo that the user takes, or a file that the user chooses. */
interface ChosenFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
  /** The small JPEG that Android returns with a picture from the gallery. */
  thumbnail?: Buffer;
}

const BRIDGE = readFileSync(
  `${import.meta.dirname}/../node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js`,
  'utf8',
);

/** Methods that Capacitor adds to each plugin. */
const LISTENING = [{ name: 'addListener' }, { name: 'removeListener' }];
const PLUGINS = Object.entries(NATIVE_ANSWERS).map(([name, methods]) => ({
  name,
  methods: [...LISTENING, ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' }))],
}));

/** Each platform's channel between the page and the native side: scripts that the page runs first. */
const CHANNELS: Record<Platform, string> = {
  android: `
    window.androidBridge = { postMessage: (text) => callNative(JSON.parse(text)).then(receiveNative) };
    window.receiveNative = (answer) => answer && androidBridge.onmessage({ data: JSON.stringify(answer) });`,
  ios: `
    const postMessage = (call) => callNative(JSON.parse(JSON.stringify(call))).then(receiveNative);
    window.webkit = { messageHandlers: { bridge: { postMessage } } };
    window.receiveNative = (answer) => answer && Capacitor.fromNative(answer);`,
};

/** Content types by file extension, which is all that phones look at. Other files have none. */
const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  heic: 'image/heic',
  pdf: 'application/pdf',
};

/**
 * A phone with the client as an app: with Capacitor's own bridge, and a simulated native side (`native-answers.ts`). Journeys
 * use it like any `Phone`. Its fields set how the native side behaves next.
 */
export class NativePhone extends Phone {
  readonly platform: Platform;
  readonly files: PhoneFiles;
  /** The values in `Preferences`, as JSON, and in the secure store. */
  readonly preferences = new Map<string, string>();
  readonly secrets = new Map<string, string>();
  /** The next photo. By default, it has 3 MB, and is red above and blue below once its EXIF rotation is applied. */
  nextPhoto?: Buffer;
  position = { latitude: 3.139, longitude: 101.6869, accuracy: 8 };
  location: 'on' | 'off' | 'forbidden' = 'on';
  notifications: 'granted' | 'denied' = 'granted';
  network = { connected: true, connectionType: 'wifi' };
  /** The addresses that the client has opened in other apps. */
  readonly opened: string[] = [];
  private persisted: [string, string][] = [];
  private listeners: Call[] = [];
  private endPicker?: (file?: ChosenFile) => void;
  private lastId = 100;

  private constructor(page: Page, platform: Platform) {
    super(page);
    this.platform = platform;
    this.files = new PhoneFiles(platform);
  }

  /** Sets up the native side. The page must not have opened anything yet. */
  static async start(page: Page, platform: Platform): Promise<NativePhone> {
    const phone = new NativePhone(page, platform);
    await page.exposeFunction('callNative', (call: Call) => phone.handleCall(call));
    await page.addInitScript(`
      ${CHANNELS[platform]}
      window.WEBVIEW_SERVER_URL = location.origin;
      window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
      ${BRIDGE}
      Capacitor.PluginHeaders = ${JSON.stringify(PLUGINS)};
    `);
    await phone.serveFiles();
    // The app gets network changes from the native side, not from the browser.
    const context = page.context();
    const setOffline = context.setOffline.bind(context);
    context.setOffline = async (offline) => {
      await setOffline(offline);
      await phone.connect(!offline);
    };
    return phone;
  }

  /** Sends a plugin's event to the client, such as `report('Network', 'networkStatusChange', { … })`. */
  async report(plugin: string, event: string, data: object): Promise<void> {
    const listeners = this.listeners.filter(
      ({ pluginId, options }) => pluginId === plugin && options.eventName === event,
    );
    const answers = listeners.map(({ callbackId }) => ({ callbackId, save: true, success: true, data }));
    await this.page.evaluate((answers) => {
      const { receiveNative } = window as unknown as { receiveNative: (answer: object) => void };
      answers.forEach((answer) => receiveNative(answer));
    }, answers);
  }

  /** Changes the connection, and reports that to the client. The browser's `setOffline` does this, too. */
  async connect(connected: boolean, connectionType = connected ? 'wifi' : 'none'): Promise<void> {
    this.network = { connected, connectionType };
    await this.report('Network', 'networkStatusChange', this.network);
  }

  /** For the native side: waits for the user's photo or file. Throws `closed` if the user closes the camera or picker. */
  async waitForFile(closed: NativeFailure): Promise<ChosenFile> {
    // On Android, the camera and the pickers are other apps. Their result arrives before the client resumes.
    const report = (event: string) =>
      this.platform === 'android' ? this.report('App', event, {}).catch(() => undefined) : undefined;
    void report('pause');
    const answer = new Promise<ChosenFile>((resolve, reject) => {
      this.endPicker = (file) => (file ? resolve(file) : reject(closed));
    });
    return answer.finally(() => setTimeout(() => void report('resume'), 50));
  }

  protected override async setInFront(isInFront: boolean): Promise<void> {
    await super.setInFront(isInFront);
    await this.report('App', isInFront ? 'resume' : 'pause', {});
  }

  override async takePhoto(): Promise<void> {
    const answer = await this.waitForPicker();
    this.nextPhoto ??= await rotatedPhoto(this.page);
    answer({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: this.nextPhoto });
  }

  override async chooseFile(openPicker: () => Promise<void>, file: ChosenFile): Promise<void> {
    await openPicker();
    (await this.waitForPicker())(file);
  }

  override async closeCamera(): Promise<void> {
    (await this.waitForPicker())();
  }

  /** While the camera is open, the phone ends the client, which restarts at its first screen. Then the photo is taken. */
  override async dropPage(): Promise<void> {
    const answer = await this.waitForPicker();
    this.nextPhoto ??= await rotatedPhoto(this.page);
    await this.restart();
    answer({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: this.nextPhoto });
  }

  /** Ends and restarts the client. Preferences that were set while the phone was full are lost. */
  async restart(): Promise<void> {
    this.listeners = [];
    this.preferences.clear();
    for (const [key, value] of this.persisted) this.preferences.set(key, value);
    await this.open();
  }

  override async kept(key: string) {
    return JSON.parse(this.preferences.get(key) ?? 'null');
  }

  /** Stores the values in `Preferences`, where earlier versions had everything. */
  override async keep(stored: object): Promise<void> {
    for (const [key, value] of Object.entries(stored)) this.preferences.set(key, JSON.stringify(value));
    this.persisted = [...this.preferences];
  }

  /** For the native side: a file's `uri` in the camera plugin's result. On Android, that is the plain path. */
  address(path: string): string {
    return this.platform === 'android' ? path : this.files.address(path);
  }

  /** For the native side: the address at which the page can load a file. */
  webPath(path: string): string {
    const { origin } = new URL(this.page.url());
    return (
      origin +
      (path.startsWith('/') ? `/_capacitor_file_${path}` : path.replace('content:/', '/_capacitor_content_'))
    );
  }

  /** For the native side: returns the picture as a JPEG that is upright and at most `maxSize` pixels wide and high. */
  async resize(picture: Buffer, maxSize: number): Promise<Buffer> {
    const draw = async ({ picture, maxSize }: { picture: string; maxSize: number }) => {
      const bytes = Uint8Array.from(atob(picture), (byte) => byte.charCodeAt(0));
      const bitmap = await createImageBitmap(new Blob([bytes]));
      const scale = Math.min(1, maxSize / Math.max(bitmap.width, bitmap.height));
      const canvas = document.createElement('canvas');
      Object.assign(canvas, { width: bitmap.width * scale, height: bitmap.height * scale });
      canvas.getContext('2d')!.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
      return canvas.toDataURL('image/jpeg').split(',')[1];
    };
    // Leaves out the padding after the picture: sending it to the page takes ten seconds on a busy machine.
    const bytes = picture.subarray(0, picture.lastIndexOf('ffd9', undefined, 'hex') + 2);
    const drawn = await this.page.evaluate(draw, { picture: bytes.toString('base64'), maxSize });
    return Buffer.from(drawn, 'base64');
  }

  /** For the native side: the addresses at a position, from the demo server. */
  async addresses(latitude: number, longitude: number): Promise<unknown> {
    const place = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}` });
    const { origin } = new URL(this.page.url());
    return (await fetch(`${origin}/api/geocoder/reverse?${place}`)).json();
  }

  /** For the native side: a unique id for a new file. */
  newId(): number {
    return ++this.lastId;
  }

  /** Answers the page's requests for the phone's files. (`page.route` would slow down all other requests.) */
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

  /** Waits until the camera or a picker is open. Returns the function that ends it, with or without a file. */
  private async waitForPicker(): Promise<(file?: ChosenFile) => void> {
    await expect.poll(() => !!this.endPicker, 'no camera, gallery or file picker').toBe(true);
    const answer = this.endPicker!;
    this.endPicker = undefined;
    return answer;
  }

  private async handleCall(call: Call): Promise<object | undefined> {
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
      if (!this.files.isFull) this.persisted = [...this.preferences];
      return { callbackId, success: true, data };
    } catch (thrown) {
      const { message, code } = thrown as NativeFailure;
      return { callbackId, success: false, error: { message, code } };
    }
  }
}

/** EXIF data: the picture has to be rotated clockwise to be upright. */
const EXIF_ROTATED = Buffer.from(
  'ffe10022457869660000' + '4d4d002a00000008' + '0001011200030000000100060000' + '00000000',
  'hex',
);
const PHOTO_BYTES = 3 * 1024 * 1024;

/** A photo as a phone's camera writes it: the sensor's picture, its EXIF rotation, and padding in place of a motion photo. */
export async function rotatedPhoto(page: Page, up = 'red', down = 'blue'): Promise<Buffer> {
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
  const photo = Buffer.concat([bytes.subarray(0, 2), EXIF_ROTATED, bytes.subarray(2)]);
  return Buffer.concat([photo, Buffer.alloc(PHOTO_BYTES - photo.length)]);
}
