import {
  type AbstractType,
  ApplicationRef,
  type EnvironmentInjector,
  type Type,
  type WritableSignal,
  createEnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import {
  ActivatedRoute,
  DefaultUrlSerializer,
  NavigationEnd,
  type NavigationExtras,
  Router,
} from '@angular/router';
import * as fc from 'fast-check';
import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { type WorkflowRecord, rowOf } from '../../permit-server/workflow.ts';
import { abandoned } from '../../permit-server/permits/decisions.ts';
import { type PhotoTrouble, localPhotos, missedPhotos } from '../../permit-server/photos.ts';
import { type PermitServer, startPermitServer } from '../../permit-server/server.ts';
import { type World, demoWorld } from '../../permit-server/world.ts';
import { type ApiResponse, Failure, UserError } from '../app/core/api/failure';
import { CameraService } from '../app/core/device/camera.service';
import { DataFolderService } from '../app/core/device/data-folder.service';
import { FilesService } from '../app/core/device/files.service';
import { MinuteClockService } from '../app/core/device/minute-clock.service';
import { NetworkService } from '../app/core/device/network.service';
import { FormDraftsService } from '../app/core/session/form-drafts.service';
import { FocusService } from '../app/core/ui/focus.service';
import { OverlayService } from '../app/core/ui/overlay.service';
import { QuestionsService } from '../app/core/ui/questions.service';
import { ToastsService } from '../app/core/ui/toasts.service';
import type { UploadResult } from '../app/photos/photo';
import { PendingPhotosService } from '../app/photos/pending-photos.service';
import { PhotosService } from '../app/photos/photos.service';
import { DecisionComponent } from '../app/records/decision.component';
import { OpenRecord } from '../app/records/open-record';
import { openPhone } from './calls';

// Random stories about one record: several users change it on their phones, over a bad connection. The screens are the client's
// own, without their templates. After each step, the checks in `play` compare what the users were shown with the record.

/** What a bad connection does to a request. */
export const LINE: Record<string, (send: () => Promise<Response>) => Promise<Response>> = {
  'loses the response': async (send) => {
    await send();
    throw new TypeError('No network');
  },
  'is down': async () => {
    throw new TypeError('No network');
  },
  'shows a sign-in page': async () => new Response('<h1>Sign in to use the network</h1>'),
  'reports a busy server': async () => Response.json({ status: false, error: 'Not now' }, { status: 503 }),
};

/** A kind of record, and what users can do with it. */
export interface Kind<M extends WorkflowRecord, Open extends OpenRecord> {
  /** The phones, each with the username and the role of its user. */
  phones: Record<string, string[]>;
  /** The records with which a story may begin. */
  begin: ((world: World) => M)[];
  open: Type<Open>;
  /** The class by which pages inject the record, besides `OpenRecord`. */
  as?: AbstractType<OpenRecord>;
  acts: Record<string, Act<M, Open>>;
  /**
   * The parts of the record that several users may change, by name. A colleague's change has to survive unless the user `touches`
   * the same part.
   */
  parts: (record: M) => Record<string, unknown>;
}

export interface Act<M extends WorkflowRecord, Open extends OpenRecord> {
  /** Whether the user's screen offers it, or would after opening the record. */
  isOffered: (phone: Phone<M, Open>) => boolean;
  /** Enters what is needed. If something has to be sent, returns the tap that sends it. */
  act: (phone: Phone<M, Open>) => Promise<Tap<M> | void>;
}

/** A tap on a button that reports success or an error. */
export interface Tap<M extends WorkflowRecord = WorkflowRecord> {
  go: () => Promise<unknown>;
  /** The last request that it takes, by the last part of its path. Without it, no success may be shown. */
  call?: string;
  /** Whether the record shows exactly what the user sent. */
  isShown: () => boolean;
  /**
   * The part of the record that the user relies on; by default, all of it. Undefined for stopping work, which doesn't depend on
   * what is shown.
   */
  dependsOn?: (record: M) => unknown;
  /** After a lost response, the user first has to reload the record. A form, in contrast, remembers what it has sent. */
  isDecision?: boolean;
  /** Whether the screen shows all warnings. */
  isWarned?: () => boolean;
  /** It doesn't wait for photos to be uploaded. */
  stopsWork?: boolean;
}

export class Phone<M extends WorkflowRecord = WorkflowRecord, Open extends OpenRecord = OpenRecord> {
  private stored = new Map<string, unknown>();
  /** The files in the phone's data folder, by their addresses. */
  private files = new Map<string, string>();
  private services?: EnvironmentInjector;
  private frame?: { name: string; injector: EnvironmentInjector };
  private page?: { type: object; injector: EnvironmentInjector; parts: Map<object, object> };
  private lastNumber = 0;
  /** The parts that this user has changed, until the record shows it. */
  private touched = new Set<string>();
  /**
   * How many requests the server had accepted when the record was last read, and when it was read before the first attempt at
   * each call.
   */
  private readAfter = 0;
  private readonly triedAfter = new Map<string, number>();
  /** The record as it was when each response was created, and as this user has changed it since. */
  private readonly states = new WeakMap<object, M[]>();
  /** The error that the user was shown last, unless the last tap succeeded. */
  failure?: unknown;
  /** The last tap, if it failed. */
  private failedTap?: Tap<M>;
  /** Delivers the response to the last pull to refresh, after the user's next tap. */
  private respondToPull?: () => void;
  private pulled?: Promise<void>;
  private reading?: Promise<unknown>;
  /** A minimal router. The query parameters name the record. */
  readonly router = {
    url: '/',
    events: new Subject<NavigationEnd>(),
    currentNavigation: () => null,
    parseUrl: (url: string) => new DefaultUrlSerializer().parse(url),
    navigate: async ([to]: string[], { queryParams, queryParamsHandling }: NavigationExtras = {}) => {
      // A page must not change while it is being created.
      await Promise.resolve();
      const { url, parseUrl, events } = this.router;
      const query = { ...(queryParamsHandling && parseUrl(url).queryParams), ...queryParams };
      if (to?.startsWith('/')) this.leave();
      else if (to) this.closePage();
      const path = to?.startsWith('/') ? to : url.split('?')[0];
      this.router.url = `${path}?${new URLSearchParams(query)}`;
      events.next(new NavigationEnd(0, this.router.url, this.router.url));
      this.services?.get(ApplicationRef).tick();
    },
    navigateByUrl: async (url: string) => {
      this.leave();
      if (url.includes('?')) this.router.url = url;
    },
  };

  constructor(
    private readonly server: PermitServer,
    private readonly kind: Kind<M, Open>,
    readonly record: M,
    private readonly who: string[],
    private readonly name: string,
    private readonly accepted: string[],
  ) {}

  get world(): World {
    return this.server.world;
  }

  get role(): string {
    return this.who[1].slice(2);
  }

  /** The user's row in the record, with the next task. */
  get duty(): M['rows'][number] {
    const person = this.world.people.find(({ username }) => username === this.who[0])!;
    return rowOf(this.record, { role: this.role, person })!;
  }

  /** The record on screen; undefined until the user opens it. */
  get open(): Open | undefined {
    return this.frame?.injector.get(OpenRecord) as Open | undefined;
  }

  readonly isIn = (frame: string) => this.frame?.name === frame;

  get<T>(service: Type<T>): T {
    return this.services!.get(service);
  }

  /** A unique text. It starts like an address, because that must not make a difference. */
  uniqueText(): string {
    return `/? ${this.name} ${++this.lastNumber}`;
  }

  /** Takes a photo on which the server recognises these objects, and waits until it is uploaded, if the connection allows it. */
  async photograph(objects = 'fire_extinguisher'): Promise<UploadResult> {
    const wish = { label: 'Photo', size: 'evidence', filedAs: 'evidence', objects } as const;
    const photo = await this.get(PhotosService).take(wish);
    await this.upload();
    return this.get(PendingPhotosService).latest(photo);
  }

  /** The content of a photo, whether it is on the phone or on the server. */
  readonly contentOf = (address: string): string => {
    const [name] = /[^/]*$/.exec(address.split('?')[0])!;
    return this.files.get(address) ?? String(this.world.files.get(name)?.bytes ?? address);
  };

  /** Replaces photos with a new one, as forms do. */
  async replace(old: (UploadResult | undefined)[], photo: UploadResult): Promise<void> {
    for (const each of old) if (each) await this.get(PendingPhotosService).replace(each, photo);
  }

  /** Waits for the phone's uploads, unless a response is delayed. */
  async upload(): Promise<void> {
    const pending = this.services?.get(PendingPhotosService);
    const isOver = () => !pending?.['tried']() || this.world.lateAnswers.length > 0;
    await vi.waitUntil(isOver, { interval: 1, timeout: 5000 });
  }

  /** Why the open forms can't be submitted yet. */
  get waitsFor(): string | undefined {
    return this.services?.get(PhotosService).missing()?.text;
  }

  /** The photos in drafts that the server doesn't have, and whether each file is on the phone. */
  async localPhotos(): Promise<[address: string, isThere: boolean][]> {
    const addresses = (await this.services?.get(FormDraftsService).localPhotos()) ?? [];
    return addresses.map((address) => [address, this.files.has(address)]);
  }

  /** Remembers that this user changes these parts. */
  touches(...parts: string[]): void {
    for (const part of parts) this.touched.add(this.nameOf(part));
  }

  /** A photo has the same name on the phone and on the server. */
  private readonly nameOf = (part: string) => part.replace(/(http|\/pending\/)\S+/, this.contentOf);

  /**
   * The parts of the record that have changed although the user never touched them. Without a response, the user's own changes
   * may still arrive later.
   */
  overwrittenSince(before: Record<string, unknown>, hasResponse: boolean): string[] {
    const after = this.kind.parts(this.record);
    const changed = Object.keys({ ...before, ...after })
      .filter((name) => comparable(before[name]) !== comparable(after[name]))
      .map(this.nameOf);
    return changed.filter((name) => !(hasResponse ? this.touched.delete(name) : this.touched.has(name)));
  }

  /**
   * Opens a page, which stays until another one opens. The record is read when the user comes from another frame. `open` is
   * another record that belongs to it, and `around` a component that surrounds all pages of the frame.
   */
  async show<T extends object>(
    frame: string,
    type: Type<T>,
    inputs: object = {},
    { open = this.kind.open, around }: { open?: Type<OpenRecord>; around?: Type<object> } = {},
  ): Promise<T> {
    await this.start();
    if (!this.isIn(frame)) {
      this.close();
      const { router, kind, record } = this;
      const queryParams = { permitId: record._id, checklistId: record._id };
      await router.navigate([], { queryParams, queryParamsHandling: 'merge' });
      const route = {
        get snapshot() {
          return Object.assign(router.parseUrl(router.url), { data: {} });
        },
      };
      const injector = createEnvironmentInjector(
        [
          kind.open,
          open,
          { provide: OpenRecord, useExisting: open },
          ...(kind.as ? [{ provide: kind.as, useExisting: kind.open }] : []),
          { provide: ActivatedRoute, useValue: route },
          { provide: Router, useValue: router },
        ],
        this.services!,
      );
      this.frame = { name: frame, injector };
      this.watch(this.open!);
      await this.open!.refresh();
      if (around) runInInjectionContext(injector, () => new around());
    }
    if (this.page?.type !== type) {
      this.closePage();
      this.page = { type, injector: createEnvironmentInjector([], this.frame!.injector), parts: new Map() };
    }
    return this.part(type, inputs);
  }

  /** A component of the page. It is created once, and lives as long as the page. */
  part<T extends object>(type: Type<T>, inputs: object): T {
    const { injector, parts } = this.page!;
    const given = Object.entries(inputs).map(([name, value]) => [name, () => value]);
    const part = parts.get(type) ?? runInInjectionContext(injector, () => new type());
    parts.set(type, Object.assign(part, Object.fromEntries(given)));
    return part as T;
  }

  /** Chooses to approve or reject. A rejection needs a comment, which stays until it is sent. */
  decide(choice: 'approved' | 'rejected', inputs: object) {
    const page = this.part(DecisionComponent, inputs);
    const comment = page['entered']().comment || (choice === 'rejected' ? this.uniqueText() : '');
    page['entered'].patch({ choice, comment });
    return { comment, isDecision: true, go: () => page['submit']() };
  }

  /** Whether the screen shows the record as it is now, as far as the user relies on it. */
  hasSeen(partOf: (record: M) => unknown): boolean {
    const seen = this.states.get(this.open!.current as object)!;
    return seen.some((state) => comparable(partOf(state)) === comparable(partOf(this.record)));
  }

  /** Whether the record shows what this user last failed to save: a colleague may have saved the same. */
  isAlreadySaved(): boolean {
    return isSave(this.failedTap, this.record) && this.failedTap!.isShown();
  }

  /**
   * Counts the user's own save as seen, with or without a response. Only with one, the rest of the record counts as seen as well.
   */
  rememberSaved(hasResponse: boolean): void {
    if (!this.open) return;
    const seen = this.states.get(this.open.current as object)!;
    const state = structuredClone(this.record);
    // Without a response, the request may not have arrived.
    const states = hasResponse ? [state] : [{ ...state, status: seen[0].status }, ...seen];
    this.states.set(this.open.current as object, states);
  }

  private watch(open: Open): void {
    const read = open['read'].bind(open);
    const watched = async (id: string, before?: unknown) => {
      await this.pulled;
      const state = structuredClone(this.record);
      const { length } = this.accepted;
      const shown = await read(id, before);
      this.readAfter = length;
      this.states.set(shown as object, [state]);
      return shown;
    };
    Object.assign(open, {
      read: (id: string, before?: unknown) => (this.reading = watched(id, before)),
    });
  }

  /** Pulls to refresh over a connection so slow that the user taps before the response: the screen hasn't shown it yet. */
  pull(): void {
    this.pulled = new Promise((answer) => (this.respondToPull = answer));
    void this.open!.refresh().catch(() => undefined);
    this.pulled = undefined;
  }

  /** Taps the button. Resolves to whether success was shown. */
  async tap(tap: Tap<M>): Promise<boolean> {
    this.failure = undefined;
    const { call = '' } = tap;
    vi.advanceTimersByTime(1000);
    if (!this.triedAfter.has(call)) this.triedAfter.set(call, this.readAfter);
    const going = tap.go();
    this.finishPull();
    const result = await going.catch((thrown) => void (this.failure = thrown));
    this.failedTap = this.failure ? tap : undefined;
    if (!this.failure) return result !== false;
    if (this.failure instanceof Failure || this.failure instanceof UserError) return false;
    throw this.failure;
  }

  /** Whether the server has accepted this request since the record was read before the first attempt. */
  wasSent(call: string): boolean {
    const calls = this.accepted.slice(this.triedAfter.get(call));
    this.triedAfter.delete(call);
    return calls.includes(call);
  }

  private finishPull(): void {
    this.respondToPull?.();
    this.respondToPull = undefined;
  }

  /** Waits until the screen shows the latest record: users don't tap faster, unless they have just pulled to refresh. */
  async settle(): Promise<void> {
    if (!this.respondToPull) await this.reading?.catch(() => undefined);
    const client = this.services?.get(ApplicationRef);
    client?.tick();
    await client?.whenStable();
  }

  /** Updates the time on the page, as its timer does. */
  wake(): void {
    this.services?.get(MinuteClockService)['time'].set(Date.now());
  }

  /** The user returns to the app, or the connection changes. */
  resume(): void {
    if (!this.services) return;
    this.finishPull();
    const { refreshDue } = this.get(NetworkService) as unknown as { refreshDue: WritableSignal<number> };
    refreshDue.update((count) => count + 1);
    // Starts the refresh, for which `settle()` waits.
    this.get(ApplicationRef).tick();
  }

  /** Returns to the list. */
  leave(): void {
    this.close();
    this.router.url = '/';
  }

  private close(): void {
    this.finishPull();
    this.closePage();
    this.frame?.injector.destroy();
    this.frame = undefined;
  }

  /** Android closes the app. What the phone has stored remains, and so does the address. */
  drop(): void {
    this.close();
    this.services?.destroy();
    this.services = undefined;
    // Work that is still running must not change what is stored.
    this.stored = new Map(this.stored);
    this.files = new Map(this.files);
  }

  private closePage(): void {
    this.page?.injector.destroy();
    this.page = undefined;
  }

  private async start(): Promise<void> {
    if (this.services) return;
    const quiet = async () => undefined;
    const failure = async (thrown: unknown) => void (this.failure = thrown);
    const toasts = { success: quiet, information: quiet, warning: quiet, error: quiet, failure };
    const { files } = this;
    const folder: Partial<DataFolderService> = {
      open: quiet,
      adopt: (file, address) => void files.set(address, file),
      move: quiet,
      remove: async (address) => void files.delete(address),
      isLost: async (address) => !files.has(address),
    };
    const read = async (path: string) => new Blob([files.get(path) ?? path]);
    this.services = await openPhone(this.server, this.who, {
      stored: this.stored,
      providers: [
        {
          provide: CameraService,
          useValue: { takePhoto: async () => `${this.name} ${++this.lastNumber}.jpg` },
        },
        { provide: DataFolderService, useValue: folder },
        { provide: FilesService, useValue: { read } },
        { provide: FocusService, useValue: { remember: () => () => undefined } },
        { provide: OverlayService, useValue: { during: (work: () => unknown) => work() } },
        { provide: QuestionsService, useValue: { closeAll: async () => undefined, tell: async () => true } },
        { provide: ToastsService, useValue: toasts },
      ],
    });
    await this.get(FormDraftsService).ready;
    this.get(PendingPhotosService);
    this.get(ApplicationRef).tick();
    await this.upload();
  }
}

const HOUR = 3_600_000;

/** A fault of the connection, in how many requests it begins, and whether it lasts. */
type Trouble = [does: keyof typeof LINE, first: number, isLong: boolean];
/** Which of the offered actions the user takes, over which connection, and what happens to photos from then on. */
type Step = [choice: number, trouble: Trouble | null, photos: PhotoTrouble | null];

const trouble = fc.tuple(fc.constantFrom(...Object.keys(LINE)), fc.nat(6), fc.boolean());
const photoTrouble = fc.option(fc.constantFrom<PhotoTrouble>('fails', 'is late'), { freq: 2 });
const steps = fc.array(fc.tuple(fc.nat(1000), fc.option(trouble, { freq: 2 }), photoTrouble), {
  maxLength: 24,
  size: 'max',
});
/** In every other story, the server's lists of role holders have gaps. */
const gaps = fc.option(fc.nat(), { nil: 0, freq: 2 });

/**
 * Runs the same stories each time. With `STORIES`, runs that many others, and prints how often each thing has happened. A failure
 * reports its seed; `SEED` repeats its stories.
 */
export function testStories<M extends WorkflowRecord, Open extends OpenRecord>(
  name: string,
  kind: Kind<M, Open>,
): void {
  test(`keeps the record and all phones consistent: ${name}`, { timeout: 3_600_000 }, async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const server = await startPermitServer();
    const tally: Record<string, number> = {};
    const begun = fc.constantFrom(...kind.begin);
    const story = fc.asyncProperty(begun, steps, gaps, async (begin, steps, gaps) => {
      vi.setSystemTime(new Date('2026-12-23T10:00'));
      Object.assign(server.world, demoWorld(), { gaps });
      await play(server, kind, begin(server.world), steps, tally);
    });
    try {
      const { STORIES, SEED = STORIES ? undefined : '1' } = process.env;
      const seed = SEED === undefined ? {} : { seed: Number(SEED) };
      await fc.assert(story, { numRuns: Number(STORIES ?? 50), ...seed });
    } finally {
      if (process.env['STORIES']) console.table(tally);
      vi.useRealTimers().unstubAllGlobals();
      await server.stop();
    }
  });
}

async function play<M extends WorkflowRecord, Open extends OpenRecord>(
  server: PermitServer,
  kind: Kind<M, Open>,
  record: M,
  steps: Step[],
  tally: Record<string, number>,
): Promise<void> {
  const count = (what: string) => (tally[what] = (tally[what] ?? 0) + 1);
  /** The requests that the server has accepted, by the last part of their path. */
  const accepted: string[] = [];
  const inFlight = new Set<Promise<Response>>();
  const answer: typeof fetch = async (address, options) => {
    const answered = server.answer(address, options);
    inFlight.add(answered);
    const response = await answered.finally(() => inFlight.delete(answered));
    const isDone = options?.method !== 'GET' && ((await response.clone().json()) as ApiResponse).status;
    if (isDone) accepted.push(String(address).split('/').at(-1)!);
    return response;
  };
  /** Delivers the delayed responses to photos. */
  const deliverLate = async () => {
    const late = [...inFlight];
    const isOver = () => {
      for (const answer of server.world.lateAnswers.splice(0)) answer();
      return !late.some((answer) => inFlight.has(answer));
    };
    await vi.waitUntil(isOver, { interval: 1, timeout: 5000 });
  };
  const repairConnection = () => vi.stubGlobal('fetch', answer);
  repairConnection();
  const phones = Object.entries(kind.phones).map(
    ([name, who]) => [name, new Phone(server, kind, record, who, name, accepted)] as const,
  );
  const isOffered = ({ open }: Phone<M, Open>) => !!open;
  const acts: typeof kind.acts = {
    ...kind.acts,
    'returns to the list': { isOffered, act: async (phone) => phone.leave() },
    'pulls to refresh': { isOffered, act: async (phone) => phone.pull() },
    'returns to the app': { isOffered, act: async (phone) => phone.resume() },
    'restarts the app': { isOffered, act: async (phone) => phone.drop() },
    'continues the next day': {
      isOffered,
      act: async () => {
        vi.advanceTimersByTime(20 * HOUR);
        for (const [, phone] of phones) phone.wake();
      },
    },
  };
  const log = [record.status];
  const check = (isSo: boolean, fault: string) => expect(isSo, [...log, fault].join('\n')).toBe(true);

  const isDone = async (phone: Phone<M, Open>, tap: Tap<M>, trouble?: Trouble | null) => {
    const about = tap.dependsOn ?? ((record: M) => record);
    const isSeen = phone.hasSeen(about);
    const contentBefore = comparable(about(record));
    const isAlreadySaved = phone.isAlreadySaved();
    const before = JSON.stringify(record);
    const parts = structuredClone(kind.parts(record));
    if (trouble) {
      count(`(the connection ${trouble[0]})`);
      breakConnection(answer, trouble);
    }
    // Only one response is lost: the client can reload the record at once.
    const isOnlyLost = trouble?.[0] === 'loses the response' && !trouble[2] && !server.world.gaps;
    const canBeChecked = tap.isDecision && isOnlyLost && !tap.isShown();
    const isDone = await phone.tap(tap);
    check(!canBeChecked || isDone || !tap.isShown(), 'An error was shown, but the record shows the result');
    const isAccepted = JSON.stringify(record) !== before;
    // After a decision without a response, the user first has to reload the record. A form remembers what it has sent.
    if (isAccepted && isSeen && (isDone || isSave(tap, record))) phone.rememberSaved(isDone);
    await phone.settle();
    repairConnection();
    log.push(`  ${trouble ? `while the connection ${trouble}: ` : ''}${isDone ? 'done' : phone.failure}`);
    check(!isDone || tap.isShown(), 'Success was shown, but the record lacks the result');
    // Saving what the record already contains overwrites nothing.
    const isUnchanged = isSave(tap, record) && comparable(about(record)) === contentBefore;
    check(
      !isAccepted || isSeen || isAlreadySaved || isUnchanged,
      'The user changed something that the screen had not shown',
    );
    check(!isAccepted || !tap.isWarned || tap.isWarned(), 'No screen showed the warnings');
    const overwritten = phone.overwrittenSince(parts, isDone);
    check(!overwritten.length, `Changes by a colleague were overwritten: ${overwritten}`);
    check(!isDone || !tap.call || phone.wasSent(tap.call), 'Success was shown, but nothing was sent');
    // Only this message reports a new change. That a permit can no longer be edited stays true after the user has read why.
    const isConflict = phone.failure instanceof UserError && /^This has changed/.test(phone.failure.message);
    check(!isConflict || !isSeen, 'A change was reported that no other user had made');
    check(!abandoned(server.world).length, 'The work was ended while an entrant was inside');
    return isDone;
  };

  /** Enters what is needed. A form can't be submitted until its photos are uploaded. */
  const prepare = async (phone: Phone<M, Open>, act: Act<M, Open>['act']) => {
    const tap = await act(phone);
    if (!tap || tap.stopsWork || !phone.waitsFor) return tap;
    log.push(`  waits: ${phone.waitsFor}`);
    count('(waits for a photo)');
    return undefined;
  };
  const checkPhotos = async () => {
    check(!missedPhotos(server.world).length, 'The record contains a deleted photo');
    const local = localPhotos(server.world);
    check(!local.length, `The record contains a photo that is only on a phone: ${local}`);
    for (const [name, phone] of phones) {
      for (const [address, isThere] of await phone.localPhotos()) {
        check(isThere, `${name} has lost the photo ${address}`);
      }
    }
  };

  for (const [choice, trouble, photoTrouble] of steps) {
    if (choice % 2) await deliverLate();
    server.world.photoTrouble = photoTrouble;
    if (photoTrouble) log.push(`(the next photo ${photoTrouble})`);
    // Each phone gets equally many turns, however little its user can do.
    const [name, phone] = phones[choice % phones.length];
    const offered = Object.entries(acts).filter(([, { isOffered }]) => isOffered(phone));
    if (!offered.length) continue;
    const [does, { isOffered, act }] = offered[Math.floor(choice / phones.length) % offered.length];
    log.push(`${name} ${does}`);
    count(does);
    let tap = await prepare(phone, act);
    // Some users try again at once, others later.
    const isPatient = choice % 3;
    const { length } = accepted;
    for (let tries = 0; tap && !(await isDone(phone, tap, tries ? null : trouble)); tries++) {
      const isIn = tap.isShown() && accepted.slice(length).includes(tap.call!);
      // While the list of role holders has gaps, it may not show a decision, which may be offered again then.
      const most = tap.isDecision && server.world.gaps ? 5 : isIn ? 1 : 2;
      check(tries < most, 'An error was shown again, but the record shows the result');
      if (isPatient || !tap.isShown() || !isOffered(phone)) break;
      tap = await prepare(phone, act);
    }
    await phone.settle();
    await checkPhotos();
  }
  server.world.photoTrouble = null;
  await deliverLate();
  for (const [name, phone] of phones) {
    phone.resume();
    await phone.upload();
    check(!(await phone.localPhotos()).length, `${name} has a photo that was never uploaded`);
  }
  // In the end, every user can finish: by the second tap, it succeeds, is no longer offered, or shows the server's reason.
  for (const [name, phone] of phones) {
    for (const [does, { isOffered, act }] of Object.entries(kind.acts)) {
      for (let tries = 0; isOffered(phone); tries++) {
        log.push(`In the end ${name} ${does}`);
        const tap = await prepare(phone, act);
        if (!tap || (await isDone(phone, tap)) || phone.failure instanceof Failure) break;
        check(!tries || !isOffered(phone), 'The user can neither finish nor learn why');
      }
    }
  }
  await checkPhotos();
  for (const [, phone] of phones) phone.drop();
}

/** Whether the tap saves a part of the record. */
function isSave<M extends WorkflowRecord>(tap: Tap<M> | undefined, record: M): boolean {
  return !tap?.isDecision && tap?.dependsOn?.(record) !== undefined;
}

/** The fields that the server maintains itself: whose turn it is, when something was changed, and by whom. */
const MAINTAINED =
  /^(events|role_action|in_app_action_needed|active|updated_at|activity_logs|\w+_fr_image_url)$/;

/** A text that is the same for equal parts of a record. */
function comparable(part: unknown): string {
  return JSON.stringify(part, (name, value) => (MAINTAINED.test(name) ? undefined : value)) ?? '';
}

/** Breaks the connection of all phones, after `first` more requests. */
function breakConnection(answer: typeof fetch, [does, first, isLong]: Trouble): void {
  let count = 0;
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
    const place = count++;
    const send = () => answer(...request);
    return place === first || (isLong && place > first) ? LINE[does](send) : send();
  });
}
