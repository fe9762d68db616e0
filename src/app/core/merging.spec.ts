/*
 * Checks how two form values are compared and how three versions of a form are merged, with one
 * test for each table row. The first table passes pairs to `isEquivalent`, the second passes
 * `local`, `base` and `remote` to `mergeFields`. The rows share no state, so their order doesn't
 * matter. The merge asks `isEquivalent` which side has changed a value, so a mistake in the
 * comparison can also make rows of the second table fail.
 */
import { expect, test } from 'vitest';
import { mergeFields, isEquivalent } from './merging';

/**
 * `isEquivalent` looks only at the `url` of such an object, so two grades never make photos differ
 * there. `toEqual` in the merge test does compare the grade.
 */
const photo = (url: string, grade = 'Recognised') => ({ url, objDetection: [{ label_confidence: grade }] });

// Entries are sorted before they are compared, so order is ignored, but duplicates count: ['a',
// 'a'] has two texts, ['a'] one. A list hands its field name down to its entries, which is why the
// texts in `image_urls` lose what follows the "?", and those in `remark` don't. `false` and 0
// become the texts "false" and "0", and only an empty text counts as missing.
test.each<[one: unknown, other: unknown, isSame: boolean]>([
  [{ remark: '', photos: [] }, {}, true],
  [{ remark: null, segments: [{ name: 'Housekeeping' }] }, { segments: [{ name: 'Housekeeping' }] }, true],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
  [['a', 'b'], ['b', 'a'], true],
  [['a', 'a'], ['a'], false],
  // Signed again, and with details that the server adds.
  [photo('https://files/1?signed=1'), photo('https://files/1?signed=2', 'Probably'), true],
  [photo('https://files/1'), photo('https://files/2'), false],
  [{ image_urls: ['https://files/1?signed=1'] }, { image_urls: ['https://files/1?signed=2'] }, true],
  // Text that users enter has no signature.
  [{ remark: '/ 3 ropes? 2 are worn' }, { remark: '/ 3 ropes? All are worn' }, false],
  [{ remark: 'https://map/?site=1' }, { remark: 'https://map/?site=2' }, false],
  // An explicit "no" or 0 differs from a missing answer.
  [{ ticked: false }, {}, false],
  [{ quantity: 0 }, {}, false],
])('compares %j with %j: %s', (one, other, isSame) => {
  expect(isEquivalent(one, other)).toBe(isSame);
});

/**
 * Two users edit the same form: `local` is what one has entered, `base` what both started from, `remote` what the other has
 * saved.
 */
test.each<[what: string, local: object, base: object, remote: object, merged: object]>([
  [
    'keeps what each user has ticked',
    { welding: true },
    {},
    { grinding: true },
    { welding: true, grinding: true },
  ],
  [
    'keeps it unticked if one user has unticked it',
    { welding: false, harness: 1 },
    { welding: true, harness: 1 },
    { welding: true, harness: 2 },
    { welding: false, harness: 2 },
  ],
  [
    'prefers the local version of a field that both have changed',
    { depth: 'deep' },
    { depth: '' },
    { depth: 'shallow' },
    { depth: 'deep' },
  ],
  [
    'takes the remote version of a field that the local user hasn’t changed',
    { tools: photo('https://files/1?signed=1') },
    { tools: photo('https://files/1?signed=2') },
    { tools: photo('https://files/2') },
    { tools: photo('https://files/2') },
  ],
  [
    'doesn’t mix two versions of one field',
    { site: { at: 'mine' } },
    { site: { at: 'old', address: 'old' } },
    { site: { at: 'theirs', address: 'theirs' } },
    { site: { at: 'mine' } },
  ],
  [
    'merges the entries that were added to a list, and those that were removed',
    { others: [{ name: 'Crane' }, { name: 'Pump' }] },
    { others: [{ name: 'Crane' }, { name: 'Saw' }] },
    { others: [{ name: 'Saw' }, { name: 'Crane' }, { name: 'Drill' }] },
    { others: [{ name: 'Crane' }, { name: 'Drill' }, { name: 'Pump' }] },
  ],
  [
    'merges two new lists',
    { others: [{ name: 'Crane' }] },
    {},
    { others: [{ name: 'Pump' }] },
    { others: [{ name: 'Pump' }, { name: 'Crane' }] },
  ],
  [
    'prefers the local photo if both have replaced the photo of an entry',
    { others: [{ name: 'Crane', photo: photo('mine') }, { name: 'Pump' }] },
    { others: [{ name: 'Crane', photo: photo('old') }, { name: 'Pump' }] },
    { others: [{ name: 'Crane', photo: photo('theirs') }, { name: 'Pump' }] },
    { others: [{ name: 'Pump' }, { name: 'Crane', photo: photo('mine') }] },
  ],
  [
    'keeps both new photos of two entries with the same name',
    {
      others: [
        { name: 'Crane', photo: photo('mine') },
        { name: 'Crane', photo: photo('2') },
      ],
    },
    {
      others: [
        { name: 'Crane', photo: photo('1') },
        { name: 'Crane', photo: photo('2') },
      ],
    },
    {
      others: [
        { name: 'Crane', photo: photo('1') },
        { name: 'Crane', photo: photo('theirs') },
      ],
    },
    {
      others: [
        { name: 'Crane', photo: photo('theirs') },
        { name: 'Crane', photo: photo('mine') },
      ],
    },
  ],
  [
    'keeps both entries if each user has added one of the same name',
    { others: [{ name: 'Crane', photo: photo('mine') }] },
    {},
    { others: [{ name: 'Crane', photo: photo('theirs') }] },
    {
      others: [
        { name: 'Crane', photo: photo('theirs') },
        { name: 'Crane', photo: photo('mine') },
      ],
    },
  ],
  [
    'keeps a new entry if the other user has removed all that were there before',
    {},
    { others: [{ name: 'Lance' }] },
    { others: [{ name: 'Lance' }, { name: 'Saw' }] },
    { others: [{ name: 'Saw' }] },
  ],
])('%s', (_what, local, base, remote, merged) => {
  // `toEqual` ignores the order of fields, but not that of list entries: what stays of the remote
  // list comes first, then what the local user added. With two entries named Crane, only the local
  // user's new photo counts as added. The old photo "1" is still in the remote list, so no entry
  // counts as changed by both, and "theirs" stays beside "mine".
  expect(mergeFields(local, base, remote)).toEqual(merged);
});
