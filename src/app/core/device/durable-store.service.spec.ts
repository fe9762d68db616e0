/*
 * Checks FileStoreService against an in-memory phone whose files and preferences outlive each
 * service instance, as storage outlives a run of the app. The tests make writes run out of room,
 * or folders and files unreadable, then compare what the running instance and a freshly started
 * one return. The phone object is shared by all tests and reset before each one.
 */
import { Injector } from '@angular/core';
import { beforeEach, expect, test, vi } from 'vitest';
import { FileStoreService } from './durable-store.service';
import { StoreService } from './store.service';
import { MutexService } from './mutex.service';

/** The phone's storage, which is kept between starts. `room` is how many characters fit into a file. */
const phone = vi.hoisted(() => ({
  files: new Map<string, string>(),
  preferences: new Map<string, string>(),
  room: Infinity,
  writes: 0,
  /** Whether folders can't be listed, and which files can't be read. */
  isLocked: false,
  unread: /^$/,
}));

vi.mock('@capacitor/filesystem', () => ({
  Directory: {},
  Encoding: {},
  Filesystem: {
    // Android returns an empty list for a folder that it can't read.
    readdir: async ({ path }: { path: string }) => ({
      files: [...(phone.isLocked ? [] : phone.files.keys())].map((file) => ({
        name: file.replace(`${path}/`, ''),
      })),
    }),
    readFile: async ({ path }: { path: string }) => {
      // The default pattern /^$/ matches only an empty path, so no record's file fails.
      if (phone.unread.test(path)) throw new Error('Input/output error');
      return { data: phone.files.get(path) };
    },
    // Like both systems: deletes the old content first, then writes as much as fits.
    writeFile: async ({ path, data }: { path: string; data: string }) => {
      phone.writes++;
      phone.files.set(path, '');
      await Promise.resolve();
      phone.files.set(path, data.slice(0, phone.room));
      if (data.length > phone.room) throw new Error('No space left on device');
    },
    deleteFile: async ({ path }: { path: string }) => {
      // A record that was written once has one file, yet removing it tries both names, so the
      // service has to tolerate this error.
      if (!phone.files.delete(path)) throw new Error('Does not exist');
    },
  },
}));
vi.mock('@capacitor/preferences', () => ({
  Preferences: {
    get: async ({ key }: { key: string }) => ({ value: phone.preferences.get(key) ?? null }),
    remove: async ({ key }: { key: string }) => void phone.preferences.delete(key),
    keys: async () => ({ keys: [...phone.preferences.keys()] }),
  },
}));

beforeEach(() => {
  phone.files.clear();
  phone.preferences.clear();
  Object.assign(phone, { room: Infinity, writes: 0, isLocked: false, unread: /^$/ });
});

/**
 * Simulates a start of the app: a new injector gives a service with empty maps, which knows only
 * what the phone holds.
 */
function start(): FileStoreService {
  const services = [FileStoreService, StoreService, MutexService];
  const providers = services.map((provide) => ({ provide, deps: [] }));
  return Injector.create({ providers }).get(FileStoreService);
}

// The failing write has count 2 and goes to the file ending in .0, while .1 keeps count 1. With
// room for 12 characters, .0 ends up as [2,["first", which isn't valid JSON, so it counts as 0 and
// loses to .1.
test.each([0, 1, 12])(
  'keeps the previous version of a record if a write fails after %i characters',
  async (room) => {
    await start().set('offline-permits', ['first', 'second']);
    phone.room = room;
    const records = start();
    await records.get('offline-permits');
    await expect(records.set('offline-permits', ['first', 'second', 'third'])).rejects.toThrow('No space');
    for (const run of [records, start()])
      expect(await run.get('offline-permits')).toEqual(['first', 'second']);

    // The failed write didn't raise the count in memory, so this one has count 2 again and
    // replaces the broken file, not the good one.
    phone.room = Infinity;
    await records.set('offline-permits', ['third']);
    expect(await start().get('offline-permits')).toEqual(['third']);
    await records.remove('offline-permits');
    expect(await start().keys()).toEqual([]);
  },
);

test.each([
  ['can’t list the files', { isLocked: true }],
  ['can’t read any file', { unread: /./ }],
  ['can’t read the latest file', { unread: /permits.1/ }],
])('neither loses nor overwrites records while the phone %s', async (_, trouble) => {
  // Three writes alternate between the files: count 3 is in .1 and count 2 in .0. If only .1 is
  // unreadable, get must fail instead of returning the older ['1', '2'].
  const before = start();
  for (const permits of [['1'], ['1', '2'], ['1', '2', '3']]) await before.set('offline-permits', permits);
  Object.assign(phone, trouble);
  const records = start();
  await expect(records.get('offline-permits')).rejects.toThrow("can't read");
  await expect(records.set('offline-permits', [])).rejects.toThrow("can't read");

  Object.assign(phone, { isLocked: false, unread: /^$/ });
  // Access alone isn't enough: the key stays in the unread map until a get succeeds, and without
  // the latest count a write could pick the wrong file.
  await expect(records.set('offline-permits', []), 'not read yet').rejects.toThrow("can't read");
  expect(await records.get('offline-permits')).toEqual(['1', '2', '3']);
  await records.set('offline-permits', ['4']);
  expect(await start().get('offline-permits')).toEqual(['4']);
});

// Removal needs no count: an unread record is taken as 0, and turns 1 and 0 still name both of its
// files.
test('removes a draft for good while the phone can’t read it', async () => {
  const before = start();
  for (const text of ['9', '9.5']) await before.set('unsent 1 gas 2', text);
  phone.unread = /gas/;
  const records = start();
  await records.remove('unsent 1 gas 2');
  phone.unread = /^$/;
  for (const run of [records, start()]) expect(await run.get('unsent 1 gas 2')).toBeUndefined();
});

// In file names, "~" replaces the "%" of URL encoding, so a real "~" must be encoded first:
// "~20/50%" becomes "~7E20~2F50~25". Otherwise its "~20" would come back as a space.
test('stores records whose keys contain special characters', async () => {
  const names = ['offline-permits', 'unsent anybody Noraini ~ Ali 2', 'unsent anybody ~20/50% 2'];
  for (const name of names) await start().set(name, name);
  const records = start();
  expect(await records.keys()).toEqual(names);
  for (const name of names) expect(await records.get(name)).toBe(name);
});

// All changes join the write of the empty text, which is still pending after one microtask. That
// makes three writes: the marker file, "begun" and the final text.
test('stores the last of many quick changes, in few writes', async () => {
  const records = start();
  const changes = [...'Mast 7 at the river'].map((_, end, letters) => letters.slice(0, end + 1).join(''));
  await records.set('unsent 1 a/b 2', 'begun');
  const first = records.set('unsent 1 a/b 2', '');
  await Promise.resolve();
  await Promise.all([first, ...changes.map((text) => records.set('unsent 1 a/b 2', text))]);
  expect(phone.writes).toBeLessThan(4);
  expect(await start().get('unsent 1 a/b 2')).toBe('Mast 7 at the river');
});

test('migrates the records of an earlier version once there is room', async () => {
  const earlier = { 'offline-permits': '["permit"]', 'unsent 1 a 2': '{"entries":"ü"}', tenants: '[]' };
  for (const [key, text] of Object.entries(earlier)) phone.preferences.set(key, text);
  // Too little for [1,["permit"]], so the migration fails: the record is served from memory, and
  // its preference must remain for the next start.
  phone.room = 9;
  expect(await start().get('offline-permits')).toEqual(['permit']);
  expect([...phone.preferences.keys()]).toEqual(Object.keys(earlier));

  phone.room = Infinity;
  expect(await start().keys()).toEqual(['offline-permits', 'unsent 1 a 2']);
  expect([...phone.preferences.keys()]).toEqual(['tenants']);
  const records = start();
  expect(await records.get('unsent 1 a 2')).toEqual({ entries: 'ü' });
  // Other letters are escaped: an iPhone can't read a file that ends in the middle of one.
  expect([...phone.files.values()].join()).toMatch(/^[ -~]+$/);
  // If the old version of a record is still in the store, it must not replace the new one.
  phone.preferences.set('offline-permits', '["permit"]');
  // The set needs this get, since the file is still unread in this run. It then writes count 2,
  // and the next start finds that record in the files and just drops the preference.
  await records.get('offline-permits');
  await records.set('offline-permits', []);
  expect(await start().get('offline-permits')).toEqual([]);
});
