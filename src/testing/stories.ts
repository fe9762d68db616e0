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
import { type Matter, rowOf } from '../../permit-server/course.ts';
import { abandoned } from '../../permit-server/permits/decisions.ts';
import { type PhotoTrouble, localPhotos, missedPhotos } from '../../permit-server/photos.ts';
import { type PermitServer, startPermitServer } from '../../permit-server/server.ts';
import { type World, demoWorld } from '../../permit-server/world.ts';
import { type ApiResponse, Failure, UserError } from '../app/core/api/failure';
import { CameraService } from '../app/core/device/camera.service';
import { DataFolderService } from '../app/core/device/data-folder.service';
import { FilesService } from '../app/core/device/files.service';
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

// Stories about one record, told at random: several people act on it on their phones, over a bad line. The screens are the
// client's own, without their templates.

/** What a bad line does to a request. */
export const LINE: Record<string, (send: () => Promise<Response>) => Promise<Response>> = {
  'loses the answer': async (send) => {
    await send();
    throw new TypeError('No network');
  },
  'is dead': async () => {
    throw new TypeError('No network');
  },
  'belongs to a hotspot': async () => new Response('<h1>Sign in to use the network</h1>'),
  'has a busy server': async () => Response.json({ status: false, error: 'Not now' }, { status: 503 }),
};

/** What people can do about one kind of record. */
export interface Kind<M extends Matter, Open extends OpenRecord> {
  /** Each phone, who has signed in on it, and under which role. */
  phones: Record<string, string[]>;
  /** How the story may begin. */
  begin: ((world: World) => M)[];
  open: Type<Open>;
  /** As what pages ask for it, beside `OpenRecord`. */
  as?: AbstractType<OpenRecord>;
  acts: Record<string, Act<M, Open>>;
  /** What several people may change in it, by name. A colleague's change stands unless one `touches` that very thing. */
  things: (record: M) => Record<string, unknown>;
}

export interface Act<M extends Matter, Open extends OpenRecord> {
  /** What is on his screen, or would be if he looked, lets him do it. */
  isOffered: (phone: Phone<M, Open>) => boolean;
  /** Enters what is needed. What is sent after that, a tap sends. */
  act: (phone: Phone<M, Open>) => Promise<Tap<M> | void>;
}

/** On a button that tells how it went. */
export interface Tap<M extends Matter = Matter> {
  go: () => Promise<unknown>;
  /** The last call that makes it done, by the last part of its path: nothing is told as done that was never sent. */
  call?: string;
  /** The record shows just what he has sent. */
  isShown: () => boolean;
  /** What of the record he acts on, where that isn't all; nothing where stopping work waits for no display. */
  about?: (record: M) => unknown;
  /** What became of it without an answer, he has to learn first; a form knows what it has sent. */
  isDecision?: boolean;
  /** His screen tells what is wrong. */
  isWarned?: () => boolean;
  /** It waits for no photo. */
  stopsWork?: boolean;
}

export class Phone<M extends Matter = Matter, Open extends OpenRecord = OpenRecord> {
  private stored = new Map<string, unknown>();
  /** The files in its data folder, by their addresses. */
  private files = new Map<string, string>();
  private services?: EnvironmentInjector;
  private frame?: { name: string; injector: EnvironmentInjector };
  private page?: { type: object; injector: EnvironmentInjector; parts: Map<object, object> };
  private sayings = 0;
  /** What he has changed himself, and the record doesn't show yet. */
  private touched = new Set<string>();
  /** How many calls the server had accepted when he read the record last, and what he then tried in vain. */
  private readAfter = 0;
  private readonly triedAfter = new Map<string, number>();
  /** How the record stood when each answer was given, and as he has left it himself since. */
  private readonly states = new WeakMap<object, M[]>();
  /** What he was told last, where that was a failure. */
  failure?: unknown;
  /** What he has tried last without success. */
  private tried?: Tap<M>;
  /** The answer to his last pull comes once he has tapped something. */
  private answerPull?: () => void;
  private pulled?: Promise<void>;
  private reading?: Promise<unknown>;
  /** Leads him from page to page, as far as their addresses name what they are about. */
  readonly router = {
    url: '/',
    events: new Subject<NavigationEnd>(),
    currentNavigation: () => null,
    parseUrl: (url: string) => new DefaultUrlSerializer().parse(url),
    navigate: async ([to]: string[], { queryParams, queryParamsHandling }: NavigationExtras = {}) => {
      // Never while a page is being drawn.
      await Promise.resolve();
      const { url, parseUrl, events } = this.router;
      const query = { ...(queryParamsHandling && parseUrl(url).queryParams), ...queryParams };
      if (to?.startsWith('/')) this.leave();
      else if (to) this.turn();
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

  /** What the record asks of him now. */
  get duty(): M['rows'][number] {
    const person = this.world.people.find(({ username }) => username === this.who[0])!;
    return rowOf(this.record, { role: this.role, person })!;
  }

  /** What is on screen; nothing before he has looked. */
  get open(): Open | undefined {
    return this.frame?.injector.get(OpenRecord) as Open | undefined;
  }

  readonly isIn = (frame: string) => this.frame?.name === frame;

  get<T>(service: Type<T>): T {
    return this.services!.get(service);
  }

  /** Words that nobody has said before. They begin as an address does. */
  words(): string {
    return `/? ${this.name} ${++this.sayings}`;
  }

  /** On it, the server recognises something. It is uploaded, unless the line carries no photos now. */
  async photograph(objects = 'fire_extinguisher'): Promise<UploadResult> {
    const wish = { label: 'Photo', size: 'evidence', filedAs: 'evidence', objects } as const;
    const photo = await this.get(PhotosService).take(wish);
    await this.upload();
    return this.get(PendingPhotosService).latest(photo);
  }

  /** What is on a photo, whether it is on the phone or on the server by now. */
  readonly seenOn = (address: string): string => {
    const [name] = /[^/]*$/.exec(address.split('?')[0])!;
    return this.files.get(address) ?? String(this.world.files.get(name)?.bytes ?? address);
  };

  /** As a form does it that takes a new photo in place of others. */
  async replace(old: (UploadResult | undefined)[], photo: UploadResult): Promise<void> {
    for (const each of old) if (each) await this.get(PendingPhotosService).replace(each, photo);
  }

  /** Waits for its uploads, unless a response is late. */
  async upload(): Promise<void> {
    const pending = this.services?.get(PendingPhotosService);
    const isOver = () => !pending?.['tried']() || this.world.lateAnswers.length > 0;
    await vi.waitUntil(isOver, { interval: 1, timeout: 5000 });
  }

  /** Why the open forms can't be submitted yet. */
  get waitsFor(): string | undefined {
    return this.services?.get(PhotosService).missing()?.text;
  }

  /** The photos that drafts name and the server doesn't have, and whether each of them is on the phone. */
  async localPhotos(): Promise<[address: string, isThere: boolean][]> {
    const addresses = (await this.services?.get(FormDraftsService).localPhotos()) ?? [];
    return addresses.map((address) => [address, this.files.has(address)]);
  }

  /** He changes this himself. */
  touches(...things: string[]): void {
    for (const thing of things) this.touched.add(this.nameOf(thing));
  }

  /** A photo is one thing, on the phone as on the server. */
  private readonly nameOf = (thing: string) => thing.replace(/(http|\/pending\/)\S+/, this.seenOn);

  /** What he has changed of the record since then though he never touched it. Until he is answered, it is his to change. */
  spoiltSince(before: Record<string, unknown>, isAnswered: boolean): string[] {
    const now = this.kind.things(this.record);
    const changed = Object.keys({ ...before, ...now })
      .filter((name) => said(before[name]) !== said(now[name]))
      .map(this.nameOf);
    return changed.filter((name) => !(isAnswered ? this.touched.delete(name) : this.touched.has(name)));
  }

  /**
   * A page, which stays until he goes to another one. The record is read when he comes from elsewhere; where he acts on
   * something else that belongs to it, `open` reads that. `around` all pages of the frame there may stand something, too.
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
      this.turn();
      this.page = { type, injector: createEnvironmentInjector([], this.frame!.injector), parts: new Map() };
    }
    return this.part(type, inputs);
  }

  /** What stands on the page, as long as that does. */
  part<T extends object>(type: Type<T>, inputs: object): T {
    const { injector, parts } = this.page!;
    const given = Object.entries(inputs).map(([name, value]) => [name, () => value]);
    const part = parts.get(type) ?? runInInjectionContext(injector, () => new type());
    parts.set(type, Object.assign(part, Object.fromEntries(given)));
    return part as T;
  }

  /** Chooses one of the two, and says why he rejects it, in words that stay until they are sent. */
  decide(choice: 'approved' | 'rejected', inputs: object) {
    const page = this.part(DecisionComponent, inputs);
    const comment = page['entered']().comment || (choice === 'rejected' ? this.words() : '');
    page['entered'].patch({ choice, comment });
    return { comment, isDecision: true, go: () => page['submit']() };
  }

  /** The record is as his screen shows it, as far as he acts on it. */
  hasSeen(about: (record: M) => unknown): boolean {
    const seen = this.states.get(this.open!.current as object)!;
    return seen.some((state) => said(about(state)) === said(about(this.record)));
  }

  /** Somebody else has made of it just what he has tried to save himself. */
  isHis(): boolean {
    return isSave(this.tried, this.record) && this.tried!.isShown();
  }

  /** What he has saved himself he knows, whether he was answered or not; how it stands since, only if he was. */
  knows(isAnswered: boolean): void {
    if (!this.open) return;
    const seen = this.states.get(this.open.current as object)!;
    const state = structuredClone(this.record);
    // Without an answer, it may as well not have arrived.
    const states = isAnswered ? [state] : [{ ...state, status: seen[0].status }, ...seen];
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

  /** He looks again on a line so slow that he taps before the answer: what that says, his screen hasn't shown. */
  pull(): void {
    this.pulled = new Promise((answer) => (this.answerPull = answer));
    void this.open!.refresh().catch(() => undefined);
    this.pulled = undefined;
  }

  /** Whether the tap was told as done. */
  async tap(tap: Tap<M>): Promise<boolean> {
    this.failure = undefined;
    const { call = '' } = tap;
    vi.advanceTimersByTime(1000);
    if (!this.triedAfter.has(call)) this.triedAfter.set(call, this.readAfter);
    const going = tap.go();
    this.answer();
    const result = await going.catch((thrown) => void (this.failure = thrown));
    this.tried = this.failure ? tap : undefined;
    if (!this.failure) return result !== false;
    if (this.failure instanceof Failure || this.failure instanceof UserError) return false;
    throw this.failure;
  }

  /** He was told that it is done: the server has accepted it since he read the record, or tried first. */
  wasSent(call: string): boolean {
    const calls = this.accepted.slice(this.triedAfter.get(call));
    this.triedAfter.delete(call);
    return calls.includes(call);
  }

  private answer(): void {
    this.answerPull?.();
    this.answerPull = undefined;
  }

  /** His screen shows how the record stands: nobody taps faster, unless he has just pulled. */
  async settle(): Promise<void> {
    if (!this.answerPull) await this.reading?.catch(() => undefined);
    const client = this.services?.get(ApplicationRef);
    client?.tick();
    await client?.whenStable();
  }

  /** A page on screen looks at its clock now and then. */
  wake(): void {
    this.services?.get(FormDraftsService)['clock'].set(Date.now());
  }

  /** The phone comes out of a pocket, or gets another connection. */
  resume(): void {
    if (!this.services) return;
    this.answer();
    const { refreshDue } = this.get(NetworkService) as unknown as { refreshDue: WritableSignal<number> };
    refreshDue.update((count) => count + 1);
    // Starts the refresh, for which `settle()` waits.
    this.get(ApplicationRef).tick();
  }

  /** Back to his list. */
  leave(): void {
    this.close();
    this.router.url = '/';
  }

  private close(): void {
    this.answer();
    this.turn();
    this.frame?.injector.destroy();
    this.frame = undefined;
  }

  /** The phone drops the client, and keeps what it has stored, and his address. */
  drop(): void {
    this.close();
    this.services?.destroy();
    this.services = undefined;
    // What was still under way writes nothing any more.
    this.stored = new Map(this.stored);
    this.files = new Map(this.files);
  }

  private turn(): void {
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
        { provide: CameraService, useValue: { takePhoto: async () => `${this.name} ${++this.sayings}.jpg` } },
        { provide: DataFolderService, useValue: folder },
        { provide: FilesService, useValue: { read } },
        { provide: FocusService, useValue: { remember: () => () => undefined } },
        { provide: OverlayService, useValue: { during: (work: () => unknown) => work() } },
        { provide: QuestionsService, useValue: { closeAll: () => undefined } },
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

/** What the line does from one of his requests on, to that one or to all. */
type Trouble = [does: keyof typeof LINE, first: number, isLong: boolean];
/** Which of the things that can be done is done, over which line, and what happens to photos from then on. */
type Step = [choice: number, trouble: Trouble | null, photos: PhotoTrouble | null];

const trouble = fc.tuple(fc.constantFrom(...Object.keys(LINE)), fc.nat(6), fc.boolean());
const photoTrouble = fc.option(fc.constantFrom<PhotoTrouble>('fails', 'is late'), { freq: 2 });
const steps = fc.array(fc.tuple(fc.nat(1000), fc.option(trouble, { freq: 2 }), photoTrouble), {
  maxLength: 24,
  size: 'max',
});
/** In every other story nobody can count on the list of who has to do what. */
const gaps = fc.option(fc.nat(), { nil: 0, freq: 2 });

/**
 * Tells the same stories each time. `STORIES` says how many others are told instead, and what happened in them how often; a
 * failure says its seed, and `SEED` tells those again.
 */
export function testStories<M extends Matter, Open extends OpenRecord>(
  name: string,
  kind: Kind<M, Open>,
): void {
  test(name, { timeout: 3_600_000 }, async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const server = await startPermitServer();
    const tally: Record<string, number> = {};
    const begun = fc.constantFrom(...kind.begin);
    const story = fc.asyncProperty(begun, steps, gaps, async (begin, steps, gaps) => {
      vi.setSystemTime(new Date('2026-12-23T10:00'));
      Object.assign(server.world, demoWorld(), { gaps });
      await tell(server, kind, begin(server.world), steps, tally);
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

async function tell<M extends Matter, Open extends OpenRecord>(
  server: PermitServer,
  kind: Kind<M, Open>,
  record: M,
  steps: Step[],
  tally: Record<string, number>,
): Promise<void> {
  const count = (what: string) => (tally[what] = (tally[what] ?? 0) + 1);
  /** What the server has done, by the last parts of the calls' paths. */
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
  /** The responses to photos that were late arrive. */
  const answerLate = async () => {
    const late = [...inFlight];
    const isOver = () => {
      for (const answer of server.world.lateAnswers.splice(0)) answer();
      return !late.some((answer) => inFlight.has(answer));
    };
    await vi.waitUntil(isOver, { interval: 1, timeout: 5000 });
  };
  const mendLine = () => vi.stubGlobal('fetch', answer);
  mendLine();
  const phones = Object.entries(kind.phones).map(
    ([name, who]) => [name, new Phone(server, kind, record, who, name, accepted)] as const,
  );
  const isOffered = ({ open }: Phone<M, Open>) => !!open;
  const acts: typeof kind.acts = {
    ...kind.acts,
    'looks anew': { isOffered, act: async (phone) => phone.leave() },
    'pulls to refresh': { isOffered, act: async (phone) => phone.pull() },
    'takes the phone out of his pocket': { isOffered, act: async (phone) => phone.resume() },
    'loses the page': { isOffered, act: async (phone) => phone.drop() },
    'sleeps a night': {
      isOffered,
      act: async () => {
        vi.advanceTimersByTime(20 * HOUR);
        for (const [, phone] of phones) phone.wake();
      },
    },
  };
  const told = [record.status];
  const holds = (isSo: boolean, fault: string) => expect(isSo, [...told, fault].join('\n')).toBe(true);

  const isDone = async (phone: Phone<M, Open>, tap: Tap<M>, trouble?: Trouble | null) => {
    const about = tap.about ?? ((record: M) => record);
    const isSeen = phone.hasSeen(about);
    const stood = said(about(record));
    const isHis = phone.isHis();
    const before = JSON.stringify(record);
    const things = structuredClone(kind.things(record));
    if (trouble) {
      count(`(the line ${trouble[0]})`);
      breakLine(answer, trouble);
    }
    // Only one answer gets lost: how things stand can be learnt at once.
    const isOnlyLost = trouble?.[0] === 'loses the answer' && !trouble[2] && !server.world.gaps;
    const isClear = tap.isDecision && isOnlyLost && !tap.isShown();
    const isDone = await phone.tap(tap);
    holds(!isClear || isDone || !tap.isShown(), 'He was told as failed what the record shows');
    const isAccepted = JSON.stringify(record) !== before;
    // Of a decision without an answer he has to learn first; a form knows what it has sent.
    if (isAccepted && isSeen && (isDone || isSave(tap, record))) phone.knows(isDone);
    await phone.settle();
    mendLine();
    told.push(`  ${trouble ? `while the line ${trouble}: ` : ''}${isDone ? 'done' : phone.failure}`);
    holds(!isDone || tap.isShown(), 'The record lacks what he was told as done');
    // Whoever saves what the record says already saves over nothing.
    const isAsItStood = isSave(tap, record) && said(about(record)) === stood;
    holds(!isAccepted || isSeen || isHis || isAsItStood, 'He had not seen on what he acted');
    holds(!isAccepted || !tap.isWarned || tap.isWarned(), 'No screen told him what is wrong');
    const spoilt = phone.spoiltSince(things, isDone);
    holds(!spoilt.length, `He has undone what a colleague left: ${spoilt}`);
    holds(!isDone || !tap.call || phone.wasSent(tap.call), 'He was told as done what was never sent');
    // Only this claims news: that a permit can no longer be corrected stays true after the user has read why.
    const isNews = phone.failure instanceof UserError && /changed meanwhile/.test(phone.failure.message);
    holds(!isNews || !isSeen, 'He was told of a change that nobody else has made');
    holds(!abandoned(server.world).length, 'Its work has ended with somebody inside');
    return isDone;
  };

  /** A form whose photos aren't uploaded can't be submitted. */
  const prepare = async (phone: Phone<M, Open>, act: Act<M, Open>['act']) => {
    const tap = await act(phone);
    if (!tap || tap.stopsWork || !phone.waitsFor) return tap;
    told.push(`  waits: ${phone.waitsFor}`);
    count('(waits for a photo)');
    return undefined;
  };
  const checkPhotos = async () => {
    holds(!missedPhotos(server.world).length, 'The record names a deleted photo');
    const local = localPhotos(server.world);
    holds(!local.length, `The record names a photo on a phone: ${local}`);
    for (const [name, phone] of phones) {
      for (const [address, isThere] of await phone.localPhotos()) {
        holds(isThere, `${name} has lost the photo ${address}`);
      }
    }
  };

  for (const [choice, trouble, photoTrouble] of steps) {
    if (choice % 2) await answerLate();
    server.world.photoTrouble = photoTrouble;
    if (photoTrouble) told.push(`(the next photo ${photoTrouble})`);
    // Whoever has little to do does it as often as all others do theirs.
    const [name, phone] = phones[choice % phones.length];
    const offered = Object.entries(acts).filter(([, { isOffered }]) => isOffered(phone));
    if (!offered.length) continue;
    const [does, { isOffered, act }] = offered[Math.floor(choice / phones.length) % offered.length];
    told.push(`${name} ${does}`);
    count(does);
    let tap = await prepare(phone, act);
    // Some try again at once, others when more has happened.
    const isPatient = choice % 3;
    const { length } = accepted;
    for (let tries = 0; tap && !(await isDone(phone, tap, tries ? null : trouble)); tries++) {
      const isIn = tap.isShown() && accepted.slice(length).includes(tap.call!);
      holds(tries < (isIn ? 1 : 2), 'He was told again that what the record shows has failed');
      if (isPatient || !tap.isShown() || !isOffered(phone)) break;
      tap = await prepare(phone, act);
    }
    await phone.settle();
    await checkPhotos();
  }
  server.world.photoTrouble = null;
  await answerLate();
  for (const [name, phone] of phones) {
    phone.resume();
    await phone.upload();
    holds(!(await phone.localPhotos()).length, `${name} has a photo that was never uploaded`);
  }
  // In the end nobody is stuck: by the second tap it is done or can't be any more, or the server says why not.
  for (const [name, phone] of phones) {
    for (const [does, { isOffered, act }] of Object.entries(kind.acts)) {
      for (let tries = 0; isOffered(phone); tries++) {
        told.push(`In the end ${name} ${does}`);
        const tap = await prepare(phone, act);
        if (!tap || (await isDone(phone, tap)) || phone.failure instanceof Failure) break;
        holds(!tries || !isOffered(phone), 'He is stuck');
      }
    }
  }
  await checkPhotos();
  for (const [, phone] of phones) phone.drop();
}

/** It is about a part of the record. */
function isSave<M extends Matter>(tap: Tap<M> | undefined, record: M): boolean {
  return !tap?.isDecision && tap?.about?.(record) !== undefined;
}

/** Whose turn it is, when something was changed and who had signed in then, the server notes by itself. */
const NOTED = /^(events|role_action|in_app_action_needed|active|updated_at|activity_logs|\w+_fr_image_url)$/;

function said(part: unknown): string {
  return JSON.stringify(part, (name, value) => (NOTED.test(name) ? undefined : value)) ?? '';
}

/** For all phones, from the first of so many requests on. */
function breakLine(answer: typeof fetch, [does, first, isLong]: Trouble): void {
  let count = 0;
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
    const place = count++;
    const send = () => answer(...request);
    return place === first || (isLong && place > first) ? LINE[does](send) : send();
  });
}
