import { expect, test } from 'vitest';
import { merged, same } from './merging';

test.each<[one: unknown, other: unknown, isSame: boolean]>([
  [{ remark: '', photos: [] }, {}, true],
  [{ remark: null, segments: [{ name: 'Housekeeping' }] }, { segments: [{ name: 'Housekeeping' }] }, true],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
  // Somebody has said so.
  [{ ticked: false }, {}, false],
  [{ quantity: 0 }, {}, false],
  [['a', 'b'], ['b', 'a'], false],
])('%j says the same as %j: %s', (one, other, isSame) => {
  expect(same(one, other)).toBe(isSame);
});

const photo = (url: string, grade = 'Recognised') => ({ url, grade });

/** Two people are at one form: what one entered, how it began, and how the other has left it. */
test.each<[what: string, entered: unknown, began: unknown, now: unknown, both: unknown]>([
  ['each ticks something', { welding: true }, {}, { grinding: true }, { welding: true, grinding: true }],
  [
    'what one took back stays so',
    { welding: false, harness: 1 },
    { welding: true, harness: 1 },
    { welding: true, harness: 2 },
    { welding: false, harness: 2 },
  ],
  ['both change the same', { depth: 'deep' }, { depth: '' }, { depth: 'shallow' }, { depth: 'deep' }],
  [
    'a photo keeps its own grade',
    { tools: photo('mine') },
    { tools: photo('old') },
    { tools: photo('his', 'Unrecognised') },
    { tools: photo('mine') },
  ],
  [
    'each adds to a list, and one takes something away',
    { others: [{ name: 'Crane' }, { name: 'Pump' }] },
    { others: [{ name: 'Crane' }, { name: 'Saw' }] },
    { others: [{ name: 'Crane' }, { name: 'Saw' }, { name: 'Drill' }] },
    { others: [{ name: 'Crane' }, { name: 'Drill' }, { name: 'Pump' }] },
  ],
  [
    'each begins a list',
    { others: [{ name: 'Crane' }] },
    {},
    { others: [{ name: 'Pump' }] },
    { others: [{ name: 'Pump' }, { name: 'Crane' }] },
  ],
  [
    'one takes the last thing away, the other adds one',
    { others: [{ name: 'Lance' }, { name: 'Saw' }] },
    { others: [{ name: 'Lance' }] },
    undefined,
    { others: [{ name: 'Saw' }] },
  ],
  [
    'the same, the other way round',
    undefined,
    { others: [{ name: 'Lance' }] },
    { others: [{ name: 'Lance' }, { name: 'Saw' }] },
    { others: [{ name: 'Saw' }] },
  ],
  [
    'what one has changed stays whole where the other took it away',
    { ticked: true, photos: [photo('mine')] },
    { ticked: true, photos: [photo('old')] },
    undefined,
    { ticked: true, photos: [photo('mine')] },
  ],
  [
    'named things are merged one by one, whatever id their server gives them',
    [
      { _id: 1, name: 'Cones', quantity: 3 },
      { _id: 2, name: 'Ropes', quantity: 0 },
    ],
    [
      { _id: 1, name: 'Cones', quantity: 0 },
      { _id: 2, name: 'Ropes', quantity: 0 },
    ],
    [
      { _id: 3, name: 'Cones', quantity: 0 },
      { _id: 4, name: 'Ropes', quantity: 2 },
    ],
    [
      { _id: 3, name: 'Cones', quantity: 3 },
      { _id: 4, name: 'Ropes', quantity: 2 },
    ],
  ],
])('%s', (_what, entered, began, now, both) => {
  expect(merged(entered, began, now)).toEqual(both);
});
