/*
 * Plays random stories of a user who captures and ends permits while files, network and server
 * fail, and checks that no permit or photo gets lost and that the user isn't left with a wrong
 * belief. The app's real upload and storage services run against a test server and a simulated
 * file system. Each file access or request passes through Story.operation, which counts it,
 * applies the faults due at that moment and cuts off an app that was closed. A story first plays
 * its random steps, then continues without faults until everything should have arrived, and
 * compares the server with what the user knows.
 */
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
import { UploadNoticesService } from './upload-notices.service.ts';
import { UploadedPermitsService } from './uploaded-permits.service';

// Random stories about permits that were captured without a network. The phone closes the app at any moment, can't read its files
// or is full, and the network and the server fail.

const MINUTE = 60_000;
/**
 * Code of a closed app that awaits this stops there for good, as if its process were gone.
 */
const never = new Promise<never>(() => undefined);

/** Faults that last for a while: those of the phone's files, */
const FILES: Record<string, (files: PhoneFiles) => void> = {
  'no file can be read': (files) => (files.canRead = () => false),
  "half of the files can't be read": (files) => (files.canRead = (path) => /[02468](_\d+\.jpg)?$/.test(path)),
  'no folder can be listed': (files) => (files.canList = false),
  'the phone is full': (files) => (files.isFull = true),
};
/** those between the phone and the server, besides all faults of the network, */
const NOT_FOUND = 'finds new permits late';
/**
 * Each entry decides whether and when to call send: a request that isn't passed on never reaches
 * the server.
 */
const RESPONSES: typeof LINE = {
  ...LINE,
  refuses: async () => Response.json({ status: false, error: 'Refused' }, { status: 400 }),
  // Passes the request on like a faultless line and also serves as the default. The delay itself
  // is simulated in Story.send, which gets the name of the fault.
  [NOT_FOUND]: (send) => send(),
  'applies it, but responds with an error': async (send) => {
    // The server has to finish first: the point is that it has the data although the phone sees a
    // failure.
    await send();
    return Response.json({ status: false, error: 'No mail' }, { status: 500 });
  },
};
/** and single events. */
const EVENTS: Record<string, (story: Story) => void> = {
  'the phone closes the app': (story) => story.end(),
  'the user ends a permit meanwhile': (story) => story.begin('ends a permit'),
  'the office deletes a permit': (story) => story.deletePermit(),
};

/** A fault, in how many operations it starts, and how many it lasts. An operation is a file access or a request. */
type Trouble = [what: string, first: number, length: number];

/**
 * A length of 0 means that the fault never becomes active, since its first operation is already
 * past its end.
 */
const trouble = fc.tuple(
  fc.constantFrom(...Object.keys({ ...FILES, ...RESPONSES, ...EVENTS })),
  fc.nat(25),
  fc.oneof(fc.constant(1), fc.nat(80)),
);
const steps = fc.array(fc.tuple(fc.nat(1000), fc.option(trouble, { freq: 2 })), {
  maxLength: 24,
  size: 'max',
});

/**
 * The mocked file system looks this up at each call, so it reaches the story that is being played
 * now.
 */
let story: Story;
vi.mock('@capacitor/filesystem', async (original) => {
  // Whatever method the app calls, it gets a function that passes the method's name and options to
  // the story.
  const get = (_: object, method: string) => (options: CallOptions) => story.callFiles(method, options);
  return { ...(await original<object>()), Filesystem: new Proxy({}, { get }) };
});

/** The phone, its user and the server. */
class Story {
  readonly files: PhoneFiles;
  /**
   * Handed to each new start of the app, so its content survives a restart.
   */
  private readonly secrets = new Map<string, unknown>();
  private services?: EnvironmentInjector;
  /**
   * Tells the current run of the app from earlier ones, whose operations may still be under way.
   */
  private starts = 0;
  /**
   * Resolves when the app is closed. Without it, settle would wait forever for actions that can't
   * finish any more.
   */
  private ended = Promise.withResolvers<void>();
  private isOff = false;
  /**
   * Besides timing the faults, this number replaces random choices within a step, so that a story
   * runs the same way when it is repeated.
   */
  private operations = 0;
  private troubles: Trouble[] = [];
  /**
   * Actions that have begun and that settle hasn't waited for yet.
   */
  private running: Promise<unknown>[] = [];
  private isBusy = false;
  private isMistaken = false;
  /** The notices on screen that the user hasn't read yet. */
  private questions: { text: string; answer: (answer: string) => void }[] = [];

  /**
   * What the user knows: the permits on the phone; those that the user has ended, each with the number of notices read before;
   * and the notices read so far.
   */
  private readonly captured = new Map<string, OfflinePermitRecord>();
  /**
   * A notice that was read before the user ended the permit doesn't count as a warning about that
   * end, hence the number.
   */
  private readonly ends = new Map<string, number>();
  private readonly read: string[] = [];
  /** The permits that the user decided not to end, by closing the camera. */
  private readonly continued = new Set<string>();
  /** When the server accepted each permit, and whether the phone has the response. */
  private readonly accepted = new Map<string, { at: number; isKnown: boolean }>();
  /**
   * Permits that may be absent from the server in the end, because a complete copy was deleted
   * there.
   */
  private readonly deleted = new Set<string>();
  readonly log: string[] = [];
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

  private note(what: string, about: unknown = ''): void {
    this.log.push(`${what} ${about}`);
    this.count(what);
  }

  /** Remembers the first fault. It is thrown after the step, because the client might catch it. */
  private check(isSo: unknown, fault: string): void {
    if (!isSo) this.fault ??= [...this.log, fault].join('\n');
  }

  /** Runs one operation of the phone. A closed app never gets the result. */
  private async operation<T>(run: () => T | Promise<T>): Promise<T> {
    // Noted before the first await, because the app may be restarted before the operation gets its
    // turn.
    const { starts } = this;
    await undefined;
    if (this.isOff) return never;
    this.operations++;
    vi.advanceTimersByTime(1);
    // Clears the files' faults before the active ones are applied again, so a fault ends by itself
    // when its time is over.
    Object.assign(this.files, { isFull: false, canList: true, canRead: () => true });
    for (const trouble of this.troubles.filter((trouble) => this.isActive(trouble))) {
      const [what] = trouble;
      FILES[what]?.(this.files);
      if (!EVENTS[what]) continue;
      // An event happens once, even if its trouble lasts for 80 operations.
      this.troubles = this.troubles.filter((other) => other !== trouble);
      this.note(`  (${what})`);
      EVENTS[what](this);
    }
    try {
      return await run();
    } finally {
      // Withholds errors as well as results: the closed app must not react to either.
      if (this.isOff || starts !== this.starts) await never;
    }
  }

  /**
   * The end is exclusive: with first 14 and length 2, operations 14 and 15 are affected.
   */
  private isActive([, first, length]: Trouble): boolean {
    return first <= this.operations && this.operations < first + length;
  }

  callFiles(method: string, options: CallOptions): Promise<unknown> {
    return this.operation(() => {
      // If the app is closed during a write, only a part may be in the file.
      const data = this.isOff ? options.data?.slice(0, (this.operations % 3) * 50) : options.data;
      const answer = NATIVE_ANSWERS['Filesystem'][method] as (...given: unknown[]) => unknown;
      return answer(this, { ...options, data });
    });
  }

  /**
   * Addresses that don't start with "http" are files on the phone. Reading them counts as an
   * operation too, and fails if the files can't be read at that moment.
   */
  private readonly fetch: typeof fetch = (address, options) =>
    this.operation(() => {
      const path = String(address);
      if (!path.startsWith('http'))
        return new Response(new Uint8Array(this.files.read(this.files.path(path))));
      const [does] = this.troubles.find((trouble) => RESPONSES[trouble[0]] && this.isActive(trouble)) ?? [];
      return (RESPONSES[does!] ?? RESPONSES[NOT_FOUND])(() => this.send(path, options, does));
    });

  private async send(address: string, options?: RequestInit, trouble?: string): Promise<Response> {
    // With any other trouble, the phone doesn't count as knowing the response, even if the server
    // has handled the request.
    const isReceived = !trouble || trouble === NOT_FOUND;
    const form = options?.body instanceof FormData ? options.body : undefined;
    // A form carries a photo and names its permit. For an unknown permit the time is 0, so that
    // the five minutes below have long passed.
    const { at } = this.accepted.get(String(form?.get('permit_id'))) ?? { at: 0 };
    // If the permit was accepted at 10:00, its photo is refused at 10:04 and let through at 10:07.
    if (trouble === NOT_FOUND && Date.now() - at < 5 * MINUTE) {
      return Response.json({ status: false, error: 'Permit not found' }, { status: 404 });
    }
    const response = await this.server.answer(address, options);
    this.note(`  ${address.split('/').at(-1)}: ${response.status}`);
    const isNew = ({ _id }: OfflinePermit) => !this.accepted.has(_id);
    // Photos don't create permits, so after any other request, a copy that isn't noted yet must
    // have just arrived.
    const copy = form ? undefined : this.server.world.offlinePermits.find(isNew);
    if (copy) {
      // Sending a permit twice is allowed while the phone couldn't know about the first copy. It
      // is a fault once a response has come through.
      const isKnown = this.copiesOf(idOf(copy)).some(({ _id }) => this.accepted.get(_id)?.isKnown);
      this.check(!isKnown, 'The phone sent a permit again although it knew that the server has it');
      this.accepted.set(copy._id, { at: Date.now(), isKnown: isReceived });
    }
    return response;
  }

  /**
   * There may be several, since a phone that missed the response sends the permit again.
   */
  private copiesOf(id: string): OfflinePermit[] {
    return this.server.world.offlinePermits.filter((permit) => idOf(permit) === id);
  }

  /** Whether the server's copy has all photos of the permit. */
  private isComplete({ photos }: OfflinePermit, permit: OfflinePermitRecord): boolean {
    const contentOf = (path: string) => this.files.content.get(this.files.path(path))!;
    // Compares bytes, not just names, so a cut-off or mixed-up photo counts as missing.
    return photosOf(permit).every(({ group, path }) =>
      photos.some((photo) => photo.group === group && photo.bytes.equals(contentOf(path))),
    );
  }

  /** The user closes the camera after a while. Much may happen before. */
  private async closeCamera(): Promise<never> {
    for (let times = 0; times < 9; times++) await this.operation(() => undefined);
    throw new CameraClosed();
  }

  deletePermit(): void {
    const { offlinePermits } = this.server.world;
    // With no permits, the remainder is taken of 1 instead of 0, and splice returns an empty list.
    const [copy] = offlinePermits.splice(this.operations % (offlinePermits.length || 1), 1);
    if (!copy) return;
    this.note('  (it was there)', idOf(copy));
    // The phone may have removed a permit that had arrived completely: it can't send that again.
    if (this.isComplete(copy, this.captured.get(idOf(copy))!)) this.deleted.add(idOf(copy));
  }

  /**
   * Sets the flag and wakes settle, which does the restart. Until then, operations of the app get
   * no answer.
   */
  end(): void {
    this.isOff = true;
    this.ended.resolve();
  }

  private get<T>(service: abstract new (...given: never[]) => T): T {
    return this.services!.get(service as never) as T;
  }

  private async start(): Promise<void> {
    const nothing = async () => undefined;
    // The promise stays open until the user reads the notice, so the app waits as it would for a
    // real dialog.
    const tell = ({ header, message }: { header: string; message: string }) =>
      new Promise((answer) => this.questions.push({ text: `${header}: ${message}`, answer }));
    const takePhoto = async () => {
      const path = `${this.files.folders['CACHE']}/photo.jpg`;
      // The number makes the content of each photo different, so that isComplete can tell them
      // apart, although they are all written to the same path.
      this.files.content.set(path, Buffer.from(`photo ${this.operations}`));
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
        { provide: ToastsService, useValue: { notStored: nothing, failure: nothing } },
      ],
    });
    this.begin('opens the list');
  }

  private async restart(): Promise<void> {
    // The closed app finishes what it was about to do.
    for (let turn = 0; turn < 3; turn++) await new Promise((resolve) => setImmediate(resolve));
    this.services!.destroy();
    // A response that wasn't stored is forgotten.
    const written = [...this.files.content.values()].join();
    // The phone may send a permit again if the server's id for it is in none of its files.
    for (const [id, copy] of this.accepted) copy.isKnown &&= written.includes(id);
    Object.assign(this, {
      services: undefined,
      isOff: false,
      isBusy: false,
      isMistaken: false,
      running: [],
      questions: [],
    });
    // The old promise is already resolved: with it, settle would no longer wait for the actions of
    // the new run.
    this.ended = Promise.withResolvers();
    this.continued.clear(); // a full phone may have lost it
    // From here on, operations of the previous run see a different number and stay pending.
    this.starts++;
    await this.start();
  }

  /**
   * The keys are the names of the steps, from which play chooses by number.
   */
  private readonly acts: Record<string, (offline: OfflinePermitService) => Promise<unknown>> = {
    'gets a network': async () => {
      // Isn't awaited, because it may wait for the user to read a notice while the upload has to
      // go on.
      void this.get(UploadNoticesService).show();
      await this.get(PermitUploadService).uploadPendingPermits();
    },
    'captures a permit': async (offline) => {
      // A draft that was filled in before, but not submitted because of a fault or a restart, is
      // used again.
      if (!offline.draftOf('hr')?.permit_forms.permit_form_project_details) await this.prepare(offline);
      offline.setActivePermit(offline.draftOf('hr'));
      await offline.savePermitToLocalStorage({});
    },
    'ends a permit': async (offline) => {
      // The notices cover the list.
      while (this.questions.length) await this.acts['reads the notices'](offline);
      const permits = await offline.getPermitsFromLocalStorage();
      const open = permits.filter(({ permit_status }) => permit_status === 'approved');
      if (!open.length) return;
      const permit = open[this.operations % open.length];
      this.note('  permit', permit._id);
      const { length } = this.read;
      this.continued.delete(permit._id);
      // In every third case, for example at operation 12, the user closes the camera instead of
      // ending the work.
      this.isMistaken = this.operations % 3 === 0;
      try {
        await offline.endPermit(permit, 'terminated');
      } catch (thrown) {
        // Other errors go on to begin, which logs them. The permit then doesn't count as ended
        // until the list shows it so.
        if (!(thrown instanceof CameraClosed)) throw thrown;
        this.ends.delete(permit._id);
        return void this.continued.add(permit._id);
      } finally {
        this.isMistaken = false;
      }
      // Uses the number from before the call, so that a notice read while the permit was being
      // ended still counts.
      this.ends.set(permit._id, length);
    },
    // The user believes what the list shows.
    'opens the list': async (offline) => {
      for (const permit of await offline.getPermitsFromLocalStorage()) {
        // The list can show an end whose action failed or was cut off. With 0, every notice read
        // so far counts as a warning.
        if (permit.permit_status !== 'approved' && !this.ends.has(permit._id)) this.ends.set(permit._id, 0);
        // Keeps the latest record, so that a photo of the site added at the end is also expected
        // on the server.
        this.captured.set(permit._id, permit);
      }
    },
    'reads the notices': async () => {
      // Empties the list first: notices that open because of an answer wait for the next time.
      for (const { text, answer } of this.questions.splice(0)) {
        this.note(`  ${text.split(':')[0]}`);
        this.read.push(text);
        for (const id of this.continued)
          this.check(!text.includes(`${id}: Term`), `A notice says that ${id} was ended, but it was not`);
        answer('OK');
      }
    },
    'waits seven minutes': async () => vi.advanceTimersByTime(7 * MINUTE),
    'restarts the app': async () => this.end(),
  };

  private async prepare(offline: OfflinePermitService): Promise<void> {
    offline.prepareHrPermit();
    const { _id } = offline.draftOf('hr')!;
    const photos: string[] = [];
    // Takes 1, 3 or 11 photos, depending on the id: a remainder of 2 gives 11. Groups that get
    // none hold null.
    while (photos.length < [1, 3, 11][+_id % 3]) photos.push(await offline.takePicture());
    const photoOf = (group: string) => (/letter|site/.test(group) ? null : (photos.pop() ?? null));
    const permit = capturedHighRisk(+_id, photoOf);
    permit.permit_forms.permit_form_project_details!.project_title = `Permit ${_id}`;
    // From now on, the phone must not lose it, whether it is a draft or submitted.
    const isKept = await offline.change(permit.permit_forms, 'offline-hr-requestor-add-work');
    if (isKept) this.captured.set(_id, permit);
  }

  /** Starts an action. The user does one thing at a time; uploads run beside it. */
  begin(does: string): void {
    const isByUser = does !== 'gets a network';
    if (!this.services || (isByUser && this.isBusy)) return;
    this.isBusy ||= isByUser;
    const offline = this.get(OfflinePermitService);
    const act = async () => {
      if (await offline.ready) await this.acts[does](offline);
    };
    // A failed action is part of the story and only logged. What matters is the state that it
    // leaves behind.
    const acted = act().catch(({ message }: Error) =>
      this.note(`  ${message.replace(/^.*not sent/, 'not sent')}`),
    );
    // The end of an upload leaves isBusy as it is, because the user may be in the middle of
    // something else.
    this.running.push(acted.then(() => (this.isBusy &&= !isByUser)));
  }

  private async does(does: string, trouble?: Trouble | null): Promise<void> {
    this.note(`The user ${does}`, trouble ?? '');
    // Makes the start relative to this step: after 10 operations, a trouble with first 3 begins at
    // operation 14.
    if (trouble) this.troubles.push([trouble[0], this.operations + trouble[1] + 1, trouble[2]]);
    this.begin(does);
    await this.settle();
    vi.advanceTimersByTime(1000);
    if (this.fault) throw new Error(this.fault);
  }

  /** Waits until everything has finished. If the app is closed meanwhile, restarts it. */
  private async settle(): Promise<void> {
    while (this.isOff || this.running.length) {
      if (this.isOff) await this.restart();
      else await Promise.race([this.ended.promise, this.running.shift()]);
    }
  }

  async play(steps: [number, Trouble | null][]): Promise<void> {
    await this.start();
    await this.settle();
    await this.does('captures a permit');
    const network = 'gets a network';
    // Two extra entries make uploads more frequent: 3 of the 9 choices get a network.
    const acts = [...Object.keys(this.acts), network, network];
    for (const [choice, trouble] of steps) await this.does(acts[choice % acts.length], trouble);

    this.note('No more faults');
    this.troubles = [];
    await this.does('captures a permit');
    // The hours outlast the time for which a permit waits for its final photo, and the minutes in
    // which the server doesn't find a new permit.
    for (let hours = 0; hours < 4; hours++) {
      for (const does of ['opens the list', 'gets a network', 'reads the notices']) await this.does(does);
      vi.advanceTimersByTime(60 * MINUTE);
    }
    const left = await this.get(OfflinePermitService).getPermitsFromLocalStorage();
    this.check(!left.length, `These are never uploaded: ${JSON.stringify(left.map(({ upload }) => upload))}`);
    const { open: notices } = this.get(UploadedPermitsService);
    for (const [id, permit] of this.captured) {
      const copies = this.copiesOf(id);
      // One complete copy is enough; others may lack photos.
      const isThere = this.deleted.has(id) || copies.some((copy) => this.isComplete(copy, permit));
      this.check(isThere, `${id} or one of its photos is missing on the server`);
      const isOpen = copies.some(({ record }) => record['permit_status'] === 'APPROVED');
      // If two notices had been read before the end, only the third and later ones count. For a
      // permit without an end, slice gets undefined and takes them all.
      const isTold = this.read
        .slice(this.ends.get(id))
        .some((text) => text.includes('open on the server') && text.includes(id));
      this.check(
        !isOpen || isTold || !this.ends.has(id),
        `The user thinks that ${id} has ended, but it is open on the server`,
      );
      // A permit that is open on the server may also be listed by the app instead of being
      // mentioned in a notice that was read.
      const isFound = isTold || notices().some(({ _id }) => _id === id);
      this.check(!isOpen || isFound, `Nothing tells the user that ${id} is open on the server`);
    }
    this.services!.destroy();
    if (this.fault) throw new Error(this.fault);
  }
}

/** The phone's id of a permit on the server. */
function idOf({ record }: OfflinePermit): string {
  // The server gives each copy an _id of its own, but keeps the phone's id in this field, so
  // repeated copies can be matched.
  return String(record['created_at']);
}

test('uploads every offline permit', { timeout: 3_600_000 }, async () => {
  // Only the date is faked: promises and setImmediate run for real, and the time moves when a
  // story advances it.
  vi.useFakeTimers({ toFake: ['Date'] });
  // A browser releases the locks of a closed page. Here, no page is really closed.
  vi.stubGlobal('navigator', {});
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const server = await startPermitServer();
  const tally: Record<string, number> = {};
  const count = (what: string) => (tally[what] = (tally[what] ?? 0) + 1);
  const platform = fc.constantFrom<Platform>('android', 'ios');
  const stories = fc.asyncProperty(platform, steps, async (platform, steps) => {
    vi.setSystemTime(new Date('2026-12-23T10:00'));
    // The server is shared by all stories, so its data is reset before each one.
    Object.assign(server.world, demoWorld());
    story = new Story(server, platform, count);
    await story.play(steps);
  });
  try {
    // Without settings, the seed is 1 and the same 50 stories run each time. With STORIES but no
    // SEED, they are different in each run.
    const { STORIES, SEED = STORIES ? undefined : '1' } = process.env;
    const seed = SEED === undefined ? {} : { seed: Number(SEED) };
    await fc.assert(stories, { numRuns: Number(STORIES ?? 50), ...seed });
  } finally {
    if (process.env['STORIES']) console.table(tally);
    vi.useRealTimers().unstubAllGlobals();
    await server.stop();
  }
});
