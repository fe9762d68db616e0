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
  /** He has read it. */
  agreed?: boolean;
  tools?: string[];
}

const HOUR = 3_600_000;
const information = vi.fn();
const getCurrentUser = async () => undefined;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-23T10:00'), toFake: ['Date'] });
  information.mockReset();
});
afterEach(() => vi.useRealTimers());

/** A phone that keeps what was written, with the record as the server has it. */
function phone(record: Form = {}) {
  const stored = new Map<string, unknown>();
  const store: Partial<StoreService> = {
    keys: async () => [...stored.keys()],
    get: async <T>(key: string) => structuredClone(stored.get(key)) as T | undefined,
    set: async (key, value) => void stored.set(key, structuredClone(value)),
    remove: async (key) => void stored.delete(key),
  };
  const now = signal(record);
  const state = signal<unknown>('nobody is inside');
  return {
    now,
    state,
    stored,
    /** The page is loaded anew, with the form on it. */
    open: async (more: Partial<Parameters<typeof formDraft<Form>>[0]> = {}) => {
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
      await TestBed.inject(FormDraftsService).ready;
      const begin = () => now();
      const anew = ({ note, photos }: Form) => ({ note, photos });
      return TestBed.runInInjectionContext(() =>
        formDraft<Form>({
          form: 'test',
          recordId: '1',
          fromRecord: begin,
          dependsOn: state,
          expire: anew,
          ...more,
        }),
      );
    },
  };
}

const ENTERED: Form = { note: 'mine', agreed: true };

test.each<[what: string, since: (on: ReturnType<typeof phone>) => void, found: Form, isTold: boolean]>([
  ['nothing has happened', () => undefined, ENTERED, false],
  ['the server has it, but its answer was lost', ({ now }) => now.set(ENTERED), ENTERED, false],
  [
    'somebody else has added a photo',
    ({ now }) => now.set({ note: 'old', photos: ['his'] }),
    { note: 'mine', photos: ['his'] },
    true,
  ],
  ['somebody has gone in', ({ state }) => state.set('Kumar is inside'), { note: 'mine' }, false],
  ['nobody can tell who is inside', ({ state }) => state.set(undefined), ENTERED, false],
  ['a night has passed', () => vi.advanceTimersByTime(20 * HOUR), { note: 'mine' }, false],
])('%s between two looks at a form', async (_what, since, found, isTold) => {
  const on = phone({ note: 'old' });
  (await on.open()).set(ENTERED);
  since(on);
  expect((await on.open())()).toEqual(found);
  expect(information).toHaveBeenCalledTimes(isTold ? 1 : 0);
});

test('an open form follows its record', async () => {
  const { now, open } = phone({ note: 'old' });
  const form = await open();
  form.set(ENTERED);
  expect(form.isDirty()).toBe(true);
  now.set(ENTERED);
  expect([form(), form.isDirty()]).toEqual([ENTERED, false]);
  now.set({ ...ENTERED, photos: ['his'] });
  expect(form()).toEqual({ note: 'mine', photos: ['his'] });
});

test('what nobody could tell for a while is compared afterwards', async () => {
  const { state, open } = phone();
  const form = await open();
  form.set(ENTERED);
  state.set(undefined);
  expect(form()).toEqual(ENTERED);
  state.set('Kumar is inside');
  expect(form()).toEqual({ note: 'mine' });
});

test('what was corrected after a lost answer stays, also back to what was stored before', async () => {
  const { now, open } = phone({ note: 'old' });
  const form = await open();
  form.set(ENTERED);
  form.markSent();
  form.set({ note: 'old' });
  now.set(ENTERED);
  expect([form(), (await open())()]).toEqual([{ note: 'old' }, { note: 'old' }]);
  expect(information).not.toHaveBeenCalled();
});

test('declarations expire on another day, once they are more than 8 hours old, also on a form that stays open', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-23T14:00') });
  const { open } = phone();
  const form = await open();
  vi.advanceTimersByTime(9 * HOUR);
  form.set({ agreed: true });
  vi.advanceTimersByTime(HOUR);
  form.set(ENTERED);
  vi.advanceTimersByTime(6 * HOUR);
  expect(form()).toEqual(ENTERED);
  vi.advanceTimersByTime(2 * HOUR);
  expect([form(), (await open())()]).toEqual([{ note: 'mine' }, { note: 'mine' }]);
});

test('a draft of the previous version opens with the fields that are new in the form', async () => {
  const { stored, open } = phone({ photos: ['old'] });
  const keptAt = Date.now();
  const day = new Date().toDateString();
  const old = { entries: { note: 'mine', agreed: true }, known: { photos: ['old'] }, day, keptAt };
  stored.set('unsent aminah test 1', old);
  const form = await open({ fromRecord: () => ({ photos: ['old'], tools: [] }) as Form });
  expect(form()).toEqual({ note: 'mine', agreed: true, tools: [] });
  expect(information).not.toHaveBeenCalled();
});

test('opens and stores drafts with the names that the previous version gave them', async () => {
  const { stored, open } = phone({ note: 'old' });
  const previous = {
    entries: ENTERED,
    known: { note: 'old' },
    tried: ENTERED,
    isOvertaken: true,
    state: 'nobody is inside',
    declaredAt: Date.now(),
    keptAt: Date.now(),
  };
  stored.set('unsent aminah test 1', previous);
  const form = await open();
  expect([form(), form.isUnconfirmed(), form.hasRemoteChanges()]).toEqual([ENTERED, true, true]);
  stored.clear();
  form.patch({});
  await vi.waitFor(() => expect(stored.get('unsent aminah test 1')).toEqual(previous));
});

test('a draft of the previous version that was to be declared again still is', async () => {
  const { stored, open } = phone();
  stored.set('unsent aminah test 1', { entries: ENTERED, keptAt: Date.now() });
  expect((await open())()).toEqual({ note: 'mine' });
});

test('something that is replaced in all drafts changes no declaration, and nothing older comes back', async () => {
  const { stored, open } = phone();
  const form = await open();
  form.set({ note: 'mine', agreed: true, photos: ['local'] });
  const rename = (text: string) => text.replace('local', 'url');
  TestBed.inject(FormDraftsService).replace((draft) => JSON.parse(rename(JSON.stringify(draft))));
  expect(form()).toEqual({ note: 'mine', agreed: true, photos: ['url'] });
  expect(stored.get('unsent aminah test 1')).toMatchObject({ entries: { photos: ['url'] } });
  // A dialog still had the old one.
  form.set({ ...form(), photos: ['local', 'other'] });
  expect(form().photos).toEqual(['url', 'other']);
});

test('a measurement takes no value from another one', async () => {
  const { now, open } = phone();
  (await open({ merge: mergeValue })).set({ note: 'mine' });
  now.set({ note: 'his', photos: ['his'] });
  const measurement = await open({ merge: mergeValue });
  expect([measurement(), measurement.hasRemoteChanges()]).toEqual([{ note: 'mine' }, true]);
});

test('the steps of one record are kept as long as one of them is, or go together', async () => {
  const { open } = phone();
  (await open({ form: 'first' })).set({ note: 'declared' });
  vi.advanceTimersByTime(5 * 24 * HOUR);
  (await open({ form: 'second' })).set({ note: 'later' });
  vi.advanceTimersByTime(5 * 24 * HOUR);
  expect((await open({ form: 'first' }))()).toEqual({ note: 'declared' });
  vi.advanceTimersByTime(8 * 24 * HOUR);
  expect((await open({ form: 'first' }))()).toEqual({});
  expect((await open({ form: 'second' }))()).toEqual({});
});

test('what was sent is forgotten', async () => {
  const { open } = phone();
  const form = await open();
  form.set(ENTERED);
  form.discard();
  expect((await open())()).toEqual({});
});
