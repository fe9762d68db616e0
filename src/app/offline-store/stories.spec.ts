import type { EnvironmentInjector } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import * as fc from 'fast-check';
import { test, vi } from 'vitest';
import { type CallOptions, NATIVE_ANSWERS } from '../../../e2e/native-answers.ts';
import { PhoneFiles, type Platform } from '../../../e2e/phone-files.ts';
import type { OfflinePermit } from '../../../permit-server/offline.ts';
import { type PermitServer, startPermitServer } from '../../../permit-server/server.ts';
import { demoWorld } from '../../../permit-server/world.ts';
import { openPhone } from '../../testing/calls';
import { capturedHighRisk } from '../../testing/offline-permits';
import { LINE } from '../../testing/stories';
import { CameraClosed, CameraService } from '../core/device/camera.service';
import { NetworkService } from '../core/device/network.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { StoreService } from '../core/device/store.service';
import { FileStoreService, DurableStoreService } from '../core/device/durable-store.service';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import type { OfflinePermitRecord } from './offline-permit';
import { OfflinePermitService } from './offline-permit.service';
import { PermitUploadService } from './permit-upload.service';
import { photosOf } from './photo-groups';
import { UploadNewsService } from './upload-news.service';
import { UploadedPermitsService } from './uploaded-permits.service';

// Stories about permits that were captured without a network, told at random: the phone ends the client in the middle of
// something, can't read its files or is full, and the line and the server are as they are.

const MINUTE = 60_000;
const never = new Promise<never>(() => undefined);

/** What goes wrong for a while: with the phone's files, */
const FILES: Record<string, (files: PhoneFiles) => void> = {
  'the phone reads no file': (files) => (files.canRead = () => false),
  'the phone reads every other file': (files) =>
    (files.canRead = (path) => /[02468](_\d+\.jpg)?$/.test(path)),
  'the phone lists no folder': (files) => (files.canList = false),
  'the phone is full': (files) => (files.isFull = true),
};
/** or between the phone and the server, beside what any bad line does; */
const NOT_FOUND = 'finds new permits late';
const ANSWERS: typeof LINE = {
  ...LINE,
  'has a strict server': async () => Response.json({ status: false, error: 'Refused' }, { status: 400 }),
  [NOT_FOUND]: (send) => send(),
  'has done it, and stumbles': async (send) => {
    await send();
    return Response.json({ status: false, error: 'No mail' }, { status: 500 });
  },
};
/** and what happens at one moment. */
const EVENTS: Record<string, (story: Story) => void> = {
  'the phone ends the client': (story) => story.end(),
  'he ends a permit meanwhile': (story) => story.begin('ends a permit'),
  'the office deletes a permit': (story) => story.deletePermit(),
};

/** From one of the phone's next doings on, which are looks into files and requests, and for so many. */
type Trouble = [what: string, first: number, length: number];

const trouble = fc.tuple(
  fc.constantFrom(...Object.keys({ ...FILES, ...ANSWERS, ...EVENTS })),
  fc.nat(25),
  fc.oneof(fc.constant(1), fc.nat(80)),
);
const steps = fc.array(fc.tuple(fc.nat(1000), fc.option(trouble, { freq: 2 })), {
  maxLength: 24,
  size: 'max',
});

let story: Story;
vi.mock('@capacitor/filesystem', async (original) => {
  const get = (_: object, method: string) => (options: CallOptions) => story.callFiles(method, options);
  return { ...(await original<object>()), Filesystem: new Proxy({}, { get }) };
});

/** The phone, its user and his office. */
class Story {
  readonly files: PhoneFiles;
  private readonly secrets = new Map<string, unknown>();
  private services?: EnvironmentInjector;
  private run = 0;
  private ended = Promise.withResolvers<void>();
  private isOff = false;
  private doings = 0;
  private troubles: Trouble[] = [];
  private underWay: Promise<unknown>[] = [];
  private isBusy = false;
  private isMistaken = false;
  /** What stands on the screen until he reads it. */
  private questions: { text: string; answer: (answer: string) => void }[] = [];

  /** What he knows: the permits that the phone has, those that are ended, each with how much he had read by then, and that. */
  private readonly captured = new Map<string, OfflinePermitRecord>();
  private readonly ends = new Map<string, number>();
  private readonly read: string[] = [];
  /** The permits whose work he has not ended after all. */
  private readonly goOn = new Set<string>();
  /** The server's permits: when they came, and whether the phone knows that. */
  private readonly accepted = new Map<string, { at: number; isKnown: boolean }>();
  private readonly deleted = new Set<string>();
  readonly told: string[] = [];
  private fault?: string;

  constructor(
    private readonly server: PermitServer,
    platform: Platform,
    private readonly count: (what: string) => void,
  ) {
    this.files = new PhoneFiles(platform);
    vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(platform);
    vi.stubGlobal('fetch', this.fetch);
  }

  private say(what: string, about: unknown = ''): void {
    this.told.push(`${what} ${about}`);
    this.count(what);
  }

  /** Whatever the client makes of a fault, it comes to light after the step. */
  private holds(isSo: unknown, fault: string): void {
    if (!isSo) this.fault ??= [...this.told, fault].join('\n');
  }

  /** The phone does one more thing. What an ended client asks for never comes. */
  private async doing<T>(ask: () => T | Promise<T>): Promise<T> {
    const { run } = this;
    await undefined;
    if (this.isOff) return never;
    this.doings++;
    vi.advanceTimersByTime(1);
    Object.assign(this.files, { isFull: false, canList: true, canRead: () => true });
    for (const trouble of this.troubles.filter((trouble) => this.isNow(trouble))) {
      const [what] = trouble;
      FILES[what]?.(this.files);
      if (!EVENTS[what]) continue;
      this.troubles = this.troubles.filter((other) => other !== trouble);
      this.say(`  (${what})`);
      EVENTS[what](this);
    }
    try {
      return await ask();
    } finally {
      if (this.isOff || run !== this.run) await never;
    }
  }

  private isNow([, first, length]: Trouble): boolean {
    return first <= this.doings && this.doings < first + length;
  }

  callFiles(method: string, options: CallOptions): Promise<unknown> {
    return this.doing(() => {
      // Of what is written when the client ends, a part may be there.
      const data = this.isOff ? options.data?.slice(0, (this.doings % 3) * 50) : options.data;
      const answer = NATIVE_ANSWERS['Filesystem'][method] as (...given: unknown[]) => unknown;
      return answer(this, { ...options, data });
    });
  }

  private readonly fetch: typeof fetch = (address, options) =>
    this.doing(() => {
      const path = String(address);
      if (!path.startsWith('http'))
        return new Response(new Uint8Array(this.files.read(this.files.path(path))));
      const [does] = this.troubles.find((trouble) => ANSWERS[trouble[0]] && this.isNow(trouble)) ?? [];
      return (ANSWERS[does!] ?? ANSWERS[NOT_FOUND])(() => this.ask(path, options, does));
    });

  private async ask(address: string, options?: RequestInit, trouble?: string): Promise<Response> {
    const isHeard = !trouble || trouble === NOT_FOUND;
    const form = options?.body instanceof FormData ? options.body : undefined;
    const { at } = this.accepted.get(String(form?.get('permit_id'))) ?? { at: 0 };
    if (trouble === NOT_FOUND && Date.now() - at < 5 * MINUTE) {
      return Response.json({ status: false, error: 'Permit not found' }, { status: 404 });
    }
    const response = await this.server.answer(address, options);
    this.say(`  ${address.split('/').at(-1)}: ${response.status}`);
    const isNew = ({ _id }: OfflinePermit) => !this.accepted.has(_id);
    const copy = form ? undefined : this.server.world.offlinePermits.find(isNew);
    if (copy) {
      const isKnown = this.copiesOf(idOf(copy)).some(({ _id }) => this.accepted.get(_id)?.isKnown);
      this.holds(!isKnown, 'The phone knew that the server has it');
      this.accepted.set(copy._id, { at: Date.now(), isKnown: isHeard });
    }
    return response;
  }

  private copiesOf(id: string): OfflinePermit[] {
    return this.server.world.offlinePermits.filter((permit) => idOf(permit) === id);
  }

  /** It has every photo that the phone has. */
  private isWhole({ photos }: OfflinePermit, permit: OfflinePermitRecord): boolean {
    const contentOf = (path: string) => this.files.content.get(this.files.path(path))!;
    return photosOf(permit).every(({ group, path }) =>
      photos.some((photo) => photo.group === group && photo.bytes.equals(contentOf(path))),
    );
  }

  /** Much may happen before he does. */
  private async closeCamera(): Promise<never> {
    for (let times = 0; times < 9; times++) await this.doing(() => undefined);
    throw new CameraClosed();
  }

  deletePermit(): void {
    const { offlinePermits } = this.server.world;
    const [copy] = offlinePermits.splice(this.doings % (offlinePermits.length || 1), 1);
    if (!copy) return;
    this.say('  (it was there)', idOf(copy));
    // What has arrived as a whole the phone may have given up.
    if (this.isWhole(copy, this.captured.get(idOf(copy))!)) this.deleted.add(idOf(copy));
  }

  end(): void {
    this.isOff = true;
    this.ended.resolve();
  }

  private get<T>(service: abstract new (...given: never[]) => T): T {
    return this.services!.get(service as never) as T;
  }

  private async start(): Promise<void> {
    const nothing = async () => undefined;
    const tell = ({ header, message }: { header: string; message: string }) =>
      new Promise((answer) => this.questions.push({ text: `${header}: ${message}`, answer }));
    const takePhoto = async () => {
      const path = `${this.files.folders['CACHE']}/photo.jpg`;
      this.files.content.set(path, Buffer.from(`photo ${this.doings}`));
      if (this.isMistaken) await this.closeCamera();
      return path;
    };
    const clock = { mark: () => Date.now(), age: async (moment: number) => Date.now() - moment };
    this.services = await openPhone(this.server, ['hafiz', '2:REQUESTER'], {
      stored: this.secrets,
      providers: [
        { provide: StoreService, useValue: { keys: async () => [], get: nothing, remove: nothing } },
        { provide: DurableStoreService, useExisting: FileStoreService },
        { provide: CameraService, useValue: { takePhoto } },
        { provide: NetworkService, useValue: { isOff: async () => false } },
        { provide: QuestionsService, useValue: { tell } },
        { provide: SteadyClockService, useValue: clock },
        { provide: ToastsService, useValue: { notKept: nothing, failure: nothing } },
      ],
    });
    this.begin('looks at his list');
  }

  private async startAnew(): Promise<void> {
    // Whatever the ended client was about to do, it asks for now.
    for (let turn = 0; turn < 3; turn++) await new Promise((resolve) => setImmediate(resolve));
    this.services!.destroy();
    // What it has heard and not written is forgotten.
    const written = [...this.files.content.values()].join();
    for (const [id, copy] of this.accepted) copy.isKnown &&= written.includes(id);
    Object.assign(this, {
      services: undefined,
      isOff: false,
      isBusy: false,
      isMistaken: false,
      underWay: [],
      questions: [],
    });
    this.ended = Promise.withResolvers();
    this.goOn.clear(); // a full phone may have forgotten it
    this.run++;
    await this.start();
  }

  private readonly acts: Record<string, (offline: OfflinePermitService) => Promise<unknown>> = {
    'gets a network': async () => {
      void this.get(UploadNewsService).tell();
      await this.get(PermitUploadService).uploadPendingPermits();
    },
    'captures a permit': async (offline) => {
      if (!offline.draftOf('hr')?.permit_forms.permit_form_project_details) await this.prepare(offline);
      offline.setActivePermit(offline.draftOf('hr'));
      await offline.savePermitToLocalStorage({});
    },
    'ends a permit': async (offline) => {
      // What stands on the screen covers the list.
      while (this.questions.length) await this.acts['reads what he is told'](offline);
      const permits = await offline.getPermitsFromLocalStorage();
      const open = permits.filter(({ permit_status }) => permit_status === 'approved');
      if (!open.length) return;
      const permit = open[this.doings % open.length];
      this.say('  it is', permit._id);
      const { length } = this.read;
      this.goOn.delete(permit._id);
      this.isMistaken = this.doings % 3 === 0;
      try {
        await offline.endPermit(permit, 'terminated');
      } catch (thrown) {
        if (!(thrown instanceof CameraClosed)) throw thrown;
        this.ends.delete(permit._id);
        return void this.goOn.add(permit._id);
      } finally {
        this.isMistaken = false;
      }
      this.ends.set(permit._id, length);
    },
    // What he sees there, he believes.
    'looks at his list': async (offline) => {
      for (const permit of await offline.getPermitsFromLocalStorage()) {
        if (permit.permit_status !== 'approved' && !this.ends.has(permit._id)) this.ends.set(permit._id, 0);
        this.captured.set(permit._id, permit);
      }
    },
    'reads what he is told': async () => {
      for (const { text, answer } of this.questions.splice(0)) {
        this.say(`  ${text.split(':')[0]}`);
        this.read.push(text);
        for (const id of this.goOn) this.holds(!text.includes(`${id}: Term`), `He has not ended ${id}`);
        answer('OK');
      }
    },
    'waits a while': async () => vi.advanceTimersByTime(7 * MINUTE),
    'starts the client anew': async () => this.end(),
  };

  private async prepare(offline: OfflinePermitService): Promise<void> {
    offline.prepareHrPermit();
    const { _id } = offline.draftOf('hr')!;
    const photos: string[] = [];
    while (photos.length < [1, 3, 11][+_id % 3]) photos.push(await offline.takePicture());
    const photoOf = (group: string) => (/letter|site/.test(group) ? null : (photos.pop() ?? null));
    const permit = capturedHighRisk(+_id, photoOf);
    permit.permit_forms.permit_form_project_details!.project_title = `Permit ${_id}`;
    // From now on the phone has it, whether as a draft or submitted.
    const isKept = await offline.change(permit.permit_forms, 'offline-hr-requestor-add-work');
    if (isKept) this.captured.set(_id, permit);
  }

  /** He does one thing at a time, beside what the phone does. */
  begin(does: string): void {
    const isHis = does !== 'gets a network';
    if (!this.services || (isHis && this.isBusy)) return;
    this.isBusy ||= isHis;
    const offline = this.get(OfflinePermitService);
    const act = async () => {
      if (await offline.ready) await this.acts[does](offline);
    };
    const acted = act().catch(({ message }: Error) =>
      this.say(`  ${message.replace(/^.*not sent/, 'not sent')}`),
    );
    this.underWay.push(acted.then(() => (this.isBusy &&= !isHis)));
  }

  private async does(does: string, trouble?: Trouble | null): Promise<void> {
    this.say(`He ${does}`, trouble ?? '');
    if (trouble) this.troubles.push([trouble[0], this.doings + trouble[1] + 1, trouble[2]]);
    this.begin(does);
    await this.settle();
    vi.advanceTimersByTime(1000);
    if (this.fault) throw new Error(this.fault);
  }

  /** All that is under way ends, if need be with the client. */
  private async settle(): Promise<void> {
    while (this.isOff || this.underWay.length) {
      if (this.isOff) await this.startAnew();
      else await Promise.race([this.ended.promise, this.underWay.shift()]);
    }
  }

  async tell(steps: [number, Trouble | null][]): Promise<void> {
    await this.start();
    await this.settle();
    await this.does('captures a permit');
    const network = 'gets a network';
    const acts = [...Object.keys(this.acts), network, network];
    for (const [choice, trouble] of steps) await this.does(acts[choice % acts.length], trouble);

    this.say('In the end all is well');
    this.troubles = [];
    await this.does('captures a permit');
    for (let hours = 0; hours < 4; hours++) {
      for (const does of ['looks at his list', 'gets a network', 'reads what he is told'])
        await this.does(does);
      vi.advanceTimersByTime(60 * MINUTE);
    }
    const left = await this.get(OfflinePermitService).getPermitsFromLocalStorage();
    this.holds(!left.length, `Some never leave: ${JSON.stringify(left.map(({ upload }) => upload))}`);
    const { open: notices } = this.get(UploadedPermitsService);
    for (const [id, permit] of this.captured) {
      const copies = this.copiesOf(id);
      const isThere = this.deleted.has(id) || copies.some((copy) => this.isWhole(copy, permit));
      this.holds(isThere, `The server lacks ${id}, or a photo of it`);
      const isOpen = copies.some(({ record }) => record['permit_status'] === 'APPROVED');
      const isTold = this.read
        .slice(this.ends.get(id))
        .some((text) => text.includes('open on the server') && text.includes(id));
      this.holds(!isOpen || isTold || !this.ends.has(id), `He takes ${id} for ended, which is open`);
      const isFound = isTold || notices().some(({ _id }) => _id === id);
      this.holds(!isOpen || isFound, `Nothing tells where ${id} is, which is open`);
    }
    this.services!.destroy();
    if (this.fault) throw new Error(this.fault);
  }
}

/** The phone's id of a permit that the server has. */
function idOf({ record }: OfflinePermit): string {
  return String(record['created_at']);
}

test('offline permits', { timeout: 3_600_000 }, async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // A browser takes back the locks of a page that ends. Here no page really ends.
  vi.stubGlobal('navigator', {});
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const server = await startPermitServer();
  const tally: Record<string, number> = {};
  const count = (what: string) => (tally[what] = (tally[what] ?? 0) + 1);
  const platform = fc.constantFrom<Platform>('android', 'ios');
  const stories = fc.asyncProperty(platform, steps, async (platform, steps) => {
    vi.setSystemTime(new Date('2026-12-23T10:00'));
    Object.assign(server.world, demoWorld());
    story = new Story(server, platform, count);
    await story.tell(steps);
  });
  try {
    const { STORIES, SEED = STORIES ? undefined : '1' } = process.env;
    const seed = SEED === undefined ? {} : { seed: Number(SEED) };
    await fc.assert(stories, { numRuns: Number(STORIES ?? 50), ...seed });
  } finally {
    if (process.env['STORIES']) console.table(tally);
    vi.useRealTimers().unstubAllGlobals();
    await server.stop();
  }
});
