/*
 * Tests `formDraft` through restarts, reloaded records and the passing of time. A test creates a
 * `phone`, which holds the store and the record, and `open()` builds fresh services on top of
 * them, so calling it twice acts like a page reload. In between, the test changes the record
 * through `remote`, what declarations depend on through `state`, or the time through the fake
 * clock, and then reads the form again. Tests of earlier draft layouts put an object straight into
 * `stored` before they open the form.
 */
import { RendererFactory2, signal } from '@angular/core';
import { TestBed, TestComponentRenderer } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../../testing/calls';
import { DurableStoreService } from '../device/durable-store.service';
import type { StoreService } from '../device/store.service';
import { AuthService } from '../session/auth.service';
import { FormDraftsService } from '../session/form-drafts.service';
import { mergeValue } from '../merging';
import { formDraft } from './form-draft';
import { ToastsService } from './toasts.service';

interface Form {
  note?: string;
  photos?: string[];
  /** A declaration, which expires. */
  agreed?: boolean;
  /**
   * The default `expire` below drops this too. It serves as a field that a stored draft doesn't
   * have yet.
   */
  tools?: string[];
}

const HOUR = 3_600_000;
const information = vi.fn();
const getCurrentUser = async () => undefined;

beforeEach(() => {
  // Just `Date` is faked, so promises and real timers go on working while a test moves the clock.
  // The time has no zone and is therefore local: midnight falls after the same number of hours on
  // every machine.
  vi.useFakeTimers({ now: new Date('2026-12-23T10:00'), toFake: ['Date'] });
  information.mockReset();
});
afterEach(() => vi.useRealTimers());

/** A phone with its store, and the record as the server has it. */
function phone(record: Form = {}) {
  // Belongs to the phone and not to the test module, so it outlives the reset in `open()`.
  const stored = new Map<string, unknown>();
  const store: Partial<StoreService> = {
    keys: async () => [...stored.keys()],
    // Copies on reading and writing, as a real store would. A reopened form gets equal but not
    // identical objects, so comparing by identity would show up as a failure.
    get: async <T>(key: string) => structuredClone(stored.get(key)) as T | undefined,
    set: async (key, value) => void stored.set(key, structuredClone(value)),
    remove: async (key) => void stored.delete(key),
  };
  const remote = signal(record);
  const state = signal<unknown>('all are outside');
  return {
    remote,
    state,
    stored,
    /** Reloads the page and opens the form. */
    open: async <T = Form>(more: Partial<Parameters<typeof formDraft<T>>[0]> = {}) => {
      // Discards the services of the previous `open()`. Whatever the next form knows of a draft
      // must come from `stored`.
      TestBed.resetTestingModule().configureTestingModule({
        providers: [
          // There is no page.
          TestComponentRenderer,
          { provide: RendererFactory2, useValue: {} },
          {
            provide: AuthService,
            useValue: { currentUserHR: () => ({ user: { _id: 'aminah' } }), getCurrentUser },
          },
          { provide: DurableStoreService, useValue: store },
          { provide: ToastsService, useValue: { information } },
        ],
      });
      // The store answers asynchronously, but `formDraft` returns its form at once, so this wait
      // has to come first.
      await TestBed.inject(FormDraftsService).ready;
      return TestBed.runInInjectionContext(() =>
        formDraft<T>({
          form: 'test',
          recordId: '1',
          fromRecord: () => remote() as T,
          dependsOn: state,
          // Keeps notes and photos, and drops `agreed` and `tools`. A missing photo list becomes
          // an undefined member, which `toEqual` treats as absent: that is why tests can expect
          // just `{ note: 'mine' }`.
          expire: (value) => {
            const { note, photos } = value as Form;
            return { note, photos } as T;
          },
          ...more,
        }),
      );
    },
  };
}

/**
 * One member that survives expiry and one that doesn't, so a single comparison tells whether
 * declarations have expired.
 */
const LOCAL: Form = { note: 'mine', agreed: true };

// `since` happens between two openings. In the row with the added photo, the record's note is
// still "old", so the user's "mine" stays and the photo is taken in; `agreed` goes, because it was
// declared on other content. The user is informed in that row alone. An unknown state doesn't
// count as a change.
test.each<[what: string, since: (on: ReturnType<typeof phone>) => void, found: Form, isInformed: boolean]>([
  ['nothing has changed', () => undefined, LOCAL, false],
  ['it was saved, but the response was lost', ({ remote }) => remote.set(LOCAL), LOCAL, false],
  [
    'another user has added a photo',
    ({ remote }) => remote.set({ note: 'old', photos: ['remote'] }),
    { note: 'mine', photos: ['remote'] },
    true,
  ],
  ['an entrant has gone in', ({ state }) => state.set('Kumar is inside'), { note: 'mine' }, false],
  ['it is unknown who is inside', ({ state }) => state.set(undefined), LOCAL, false],
  ['a night has passed', () => vi.advanceTimersByTime(20 * HOUR), { note: 'mine' }, false],
])('reopens a draft after a restart when %s', async (_what, since, found, isInformed) => {
  const on = phone({ note: 'old' });
  (await on.open()).set(LOCAL);
  since(on);
  expect((await on.open())()).toEqual(found);
  expect(information).toHaveBeenCalledTimes(isInformed ? 1 : 0);
});

test('merges a reloaded record into an open form', async () => {
  const { remote, open } = phone({ note: 'old' });
  const form = await open();
  form.set(LOCAL);
  expect(form.isDirty()).toBe(true);
  remote.set(LOCAL);
  expect([form(), form.isDirty()]).toEqual([LOCAL, false]);
  // The note is the same on both sides and the photo is new, so the form takes the photo in. That
  // changes what was agreed to, and `agreed` is dropped.
  remote.set({ ...LOCAL, photos: ['remote'] });
  expect(form()).toEqual({ note: 'mine', photos: ['remote'] });
});

test('expires declarations once it is known again who is inside, and that has changed', async () => {
  const { state, open } = phone();
  const form = await open();
  form.set(LOCAL);
  state.set(undefined);
  // Reading the form here matters: it is evaluated while the state is unknown, and must still
  // remember "all are outside" to compare with later.
  expect(form()).toEqual(LOCAL);
  state.set('Kumar is inside');
  expect(form()).toEqual({ note: 'mine' });
});

test('keeps a correction after a lost response, even if it restores the old value', async () => {
  const { remote, open } = phone({ note: 'old' });
  const form = await open();
  form.set(LOCAL);
  // From here on `LOCAL` may have reached the server. When the record shows it below, it is the
  // user's own earlier version and not somebody else's news, so the correction to "old" stays and
  // nobody is informed.
  form.markSent();
  form.set({ note: 'old' });
  remote.set(LOCAL);
  expect([form(), (await open())()]).toEqual([{ note: 'old' }, { note: 'old' }]);
  expect(information).not.toHaveBeenCalled();
});

test('expires declarations on another day once they are more than 8 hours old, also in an open form', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-23T14:00') });
  const { open } = phone();
  const form = await open();
  // It is 23:00 now, and `agreed` is set for the first time. Adding the note at midnight doesn't
  // restart its age: at 06:00 it is 7 hours old and stays, at 08:00 it is 9 hours old, on another
  // day, and expires.
  vi.advanceTimersByTime(9 * HOUR);
  form.set({ agreed: true });
  vi.advanceTimersByTime(HOUR);
  form.set(LOCAL);
  vi.advanceTimersByTime(6 * HOUR);
  expect(form()).toEqual(LOCAL);
  vi.advanceTimersByTime(2 * HOUR);
  expect([form(), (await open())()]).toEqual([{ note: 'mine' }, { note: 'mine' }]);
});

const [kumar, jamal] = ['kumar', 'jamal'].map((_id) => ({ _id, company: 'Zuvo' }));

interface Kind {
  /** The form when it is opened, with notes, with the declaration, and with other notes beside that. */
  versions: unknown[];
  expire(value: unknown): unknown;
  compareBy?: () => unknown;
}

test.each<[what: string, kind: Kind]>([
  [
    'chosen people, with a field that the empty form lacks',
    {
      versions: [
        { AE: [] },
        { AE: [], entrants: 1 },
        { AE: [kumar], entrants: 1 },
        { AE: [kumar], entrants: 2 },
      ],
      // Adds a false member that the versions lack. The form with notes must still count as free
      // of declarations, or the age would run from the wrong moment.
      expire: (team: object) => ({ ...team, AE: [], areRolesCopied: false }),
    },
  ],
  [
    'a decision, which the record never shows',
    {
      versions: [
        { choice: '', comment: '' },
        { choice: '', comment: 'Wet' },
        { choice: 'approved', comment: 'Wet' },
        { choice: 'approved', comment: 'Dry' },
      ],
      expire: ({ comment }: { comment: string }) => ({ choice: '', comment }),
      // Gives the same for every version, so it can't tell the declared form from the one with
      // notes. The declaration must be dated all the same.
      compareBy: () => undefined,
    },
  ],
  [
    'a confirmation that is asked for again',
    {
      versions: [
        { photos: [] },
        { photos: ['cone'], asks: true },
        { photos: ['cone'], asks: false, isConfirmed: true },
        { photos: ['sign'], asks: false, isConfirmed: true },
      ],
      // `asks` turns true again instead of disappearing, so an expired form isn't simply one with
      // fewer members.
      expire: ({ photos }: { photos: string[] }) => ({ photos, asks: photos.length > 0, isConfirmed: false }),
    },
  ],
  [
    'an answer in a list',
    {
      versions: [
        [{ name: 'Kumar' }],
        [{ name: 'Jamal' }],
        [{ name: 'Jamal', isHealthy: false }],
        [{ name: 'Jamal bin Idris', isHealthy: false }],
      ],
      expire: (entrants: { name: string }[]) => entrants.map(({ name }) => ({ name })),
    },
  ],
  [
    'a tick within the work',
    {
      versions: [
        {},
        { tower: { photo: 'mast' } },
        { tower: { photo: 'mast', ticked: true } },
        { tower: { photo: 'pole', ticked: true } },
      ],
      expire: ({ tower }: { tower?: object }) => (tower ? { tower: { ...tower, ticked: false } } : {}),
    },
  ],
  [
    'conditions without notes',
    {
      versions: [
        [false, false],
        [false, false],
        [false, true],
        [false, true],
      ],
      expire: () => [false, false],
    },
  ],
  ['a face check', { versions: ['', '', 'noraini', 'noraini'], expire: () => '' }],
])('counts the age of a declaration from when it was made: %s', async (_what, kind) => {
  const { versions, ...options } = kind;
  const [empty, noted, declared, edited] = versions;
  // The first pass keeps one form open throughout; the second reopens it after each wait, so the
  // time of the declaration must also survive in the store.
  for (const isRestarted of [false, true]) {
    vi.useFakeTimers({ now: new Date('2026-12-23T09:00') });
    const { open } = phone();
    const reopen = () => open<unknown>({ ...options, fromRecord: () => empty });
    let form = await reopen();
    const after = async (hours: number) => {
      vi.advanceTimersByTime(hours * HOUR);
      if (isRestarted) form = await reopen();
      return form();
    };
    form.set(noted);
    // Declared at 23:00, after 14 hours with notes only. Counted from 09:00, the declaration would
    // already be gone at 01:00. Counted from the edit at 01:00, it would still be there at 08:00,
    // when it is 9 hours old and has to expire.
    await after(14);
    form.set(declared);
    expect(await after(2)).toEqual(declared);
    form.set(edited);
    expect(await after(5)).toEqual(edited);
    expect(await after(2)).toEqual(options.expire(edited));
  }
});

test('counts the age of declarations from the oldest one that is still there', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-23T09:00') });
  const { open } = phone();
  const reopen = () => open<object[]>({ fromRecord: () => [], expire: () => [] });
  (await reopen()).set([kumar]);
  vi.advanceTimersByTime(14 * HOUR);
  (await reopen()).set([kumar, jamal]);
  // The entry from 09:00 is removed, so the one from 23:00 is now the oldest. At 01:00 it is 2
  // hours old and stays.
  (await reopen()).set([jamal]);
  vi.advanceTimersByTime(2 * HOUR);
  const form = await reopen();
  expect(form()).toEqual([jamal]);
  // This new entry is only 7 hours old at 08:00, but the other is 9 hours old, and the two expire
  // together.
  form.set([jamal, kumar]);
  vi.advanceTimersByTime(7 * HOUR);
  expect(form()).toEqual([]);
});

test('adds the new fields of a form to a draft from the previous version', async () => {
  const { stored, open } = phone({ photos: ['old'] });
  const keptAt = Date.now();
  const day = new Date().toDateString();
  // This layout has `day` in place of `declaredAt`. As the day is today, `agreed` stays. The draft
  // lacks the photo that `known` has, so the user has removed it, and it must not come back from
  // the record.
  const old = { entries: { note: 'mine', agreed: true }, known: { photos: ['old'] }, day, keptAt };
  stored.set('unsent aminah test 1', old);
  const form = await open({ fromRecord: () => ({ photos: ['old'], tools: [] }) as Form });
  expect(form()).toEqual({ note: 'mine', agreed: true, tools: [] });
  expect(information).not.toHaveBeenCalled();
});

test('reads and writes drafts with the member names of the previous version', async () => {
  const { stored, open } = phone({ note: 'old' });
  const previous = {
    entries: LOCAL,
    known: { note: 'old' },
    tried: LOCAL,
    isOvertaken: true,
    state: 'all are outside',
    declaredAt: Date.now(),
    keptAt: Date.now(),
  };
  stored.set('unsent aminah test 1', previous);
  const form = await open();
  // The record still equals `known`, so the remote change can only come from the stored
  // `isOvertaken`.
  expect([form(), form.isUnconfirmed(), form.hasRemoteChanges()]).toEqual([LOCAL, true, true]);
  stored.clear();
  // Changes nothing but causes a write. The store was emptied before, so what is found there next
  // was written under the current member names.
  form.patch({});
  await vi.waitFor(() => expect(stored.get('unsent aminah test 1')).toEqual(previous));
});

test('expires declarations in a draft from the previous version that has no time for them', async () => {
  const { stored, open } = phone();
  // With neither `declaredAt` nor `day`, the age is unknown and counts as expired.
  stored.set('unsent aminah test 1', { entries: LOCAL, keptAt: Date.now() });
  expect((await open())()).toEqual({ note: 'mine' });
});

test('replaces a photo in all drafts without expiring declarations, and in later changes, too', async () => {
  const { stored, open } = phone();
  const form = await open();
  form.set({ note: 'mine', agreed: true, photos: ['local'] });
  const rename = (text: string) => text.replace('local', 'url');
  TestBed.inject(FormDraftsService).replace((draft) => JSON.parse(rename(JSON.stringify(draft))));
  expect(form()).toEqual({ note: 'mine', agreed: true, photos: ['url'] });
  expect(stored.get('unsent aminah test 1')).toMatchObject({ entries: { photos: ['url'] } });
  // A dialog that was open still returns the old photo.
  form.set({ ...form(), photos: ['local', 'other'] });
  // The replacement is remembered and applied to values that are set later, while "other" is left
  // alone.
  expect(form().photos).toEqual(['url', 'other']);
});

test('never mixes the values of two measurements', async () => {
  const { remote, open } = phone();
  (await open({ merge: mergeValue })).set({ note: 'mine' });
  // Member by member, the remote photo would join the local note. `mergeValue` keeps the local
  // value whole, and the form reports the remote change instead.
  remote.set({ note: 'remote', photos: ['remote'] });
  const measurement = await open({ merge: mergeValue });
  expect([measurement(), measurement.hasRemoteChanges()]).toEqual([{ note: 'mine' }, true]);
});

test('deletes the old drafts about a record only together', async () => {
  const { open } = phone();
  (await open({ form: 'first' })).set({ note: 'declared' });
  vi.advanceTimersByTime(5 * 24 * HOUR);
  (await open({ form: 'second' })).set({ note: 'later' });
  vi.advanceTimersByTime(5 * 24 * HOUR);
  // The first draft is 10 days old and still there. On day 18 both are gone, although the second
  // is just 13 days old.
  expect((await open({ form: 'first' }))()).toEqual({ note: 'declared' });
  vi.advanceTimersByTime(8 * 24 * HOUR);
  expect((await open({ form: 'first' }))()).toEqual({});
  expect((await open({ form: 'second' }))()).toEqual({});
});

test('keeps a rework for three months', async () => {
  const { open } = phone();
  // The form's name makes the difference: the drafts in the test above were gone by day 18, this
  // one is still there after 90 days and gone after 92.
  (await open({ form: 'rework' })).set({ note: 'corrected' });
  vi.advanceTimersByTime(90 * 24 * HOUR);
  expect((await open({ form: 'rework' }))()).toEqual({ note: 'corrected' });
  vi.advanceTimersByTime(2 * 24 * HOUR);
  expect((await open({ form: 'rework' }))()).toEqual({});
});

test('deletes a discarded draft', async () => {
  const { open } = phone();
  const form = await open();
  form.set(LOCAL);
  form.discard();
  expect((await open())()).toEqual({});
});
