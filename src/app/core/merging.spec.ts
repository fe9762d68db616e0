import { expect, test } from 'vitest';
import { mergeFields, isEquivalent } from './merging';

const photo = (url: string, grade = 'Recognised') => ({ url, objDetection: [{ label_confidence: grade }] });

test.each<[one: unknown, other: unknown, isSame: boolean]>([
  [{ remark: '', photos: [] }, {}, true],
  [{ remark: null, segments: [{ name: 'Housekeeping' }] }, { segments: [{ name: 'Housekeeping' }] }, true],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
  [['a', 'b'], ['b', 'a'], true],
  [['a', 'a'], ['a'], false],
  // Signed anew, and with what the server notes by itself.
  [photo('https://files/1?signed=1'), photo('https://files/1?signed=2', 'Probably'), true],
  [photo('https://files/1'), photo('https://files/2'), false],
  [{ image_urls: ['https://files/1?signed=1'] }, { image_urls: ['https://files/1?signed=2'] }, true],
  // What people write has no signature.
  [{ remark: '/ 3 ropes? 2 are worn' }, { remark: '/ 3 ropes? All are worn' }, false],
  [{ remark: 'https://map/?site=1' }, { remark: 'https://map/?site=2' }, false],
  // Somebody has said so.
  [{ ticked: false }, {}, false],
  [{ quantity: 0 }, {}, false],
])('%j says the same as %j: %s', (one, other, isSame) => {
  expect(isEquivalent(one, other)).toBe(isSame);
});

/** Two people are at one form: what one entered, how both knew it, and how the other has left it. */
test.each<[what: string, entered: object, known: object, now: object, both: object]>([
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
    'who only looked changes nothing',
    { tools: photo('https://files/1?signed=1') },
    { tools: photo('https://files/1?signed=2') },
    { tools: photo('https://files/2') },
    { tools: photo('https://files/2') },
  ],
  [
    'one thing stays whole',
    { site: { at: 'mine' } },
    { site: { at: 'old', address: 'old' } },
    { site: { at: 'his', address: 'his' } },
    { site: { at: 'mine' } },
  ],
  [
    'each adds to a list, and one takes something away',
    { others: [{ name: 'Crane' }, { name: 'Pump' }] },
    { others: [{ name: 'Crane' }, { name: 'Saw' }] },
    { others: [{ name: 'Saw' }, { name: 'Crane' }, { name: 'Drill' }] },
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
    'both photograph the same named thing anew',
    { others: [{ name: 'Crane', photo: photo('mine') }, { name: 'Pump' }] },
    { others: [{ name: 'Crane', photo: photo('old') }, { name: 'Pump' }] },
    { others: [{ name: 'Crane', photo: photo('his') }, { name: 'Pump' }] },
    { others: [{ name: 'Pump' }, { name: 'Crane', photo: photo('mine') }] },
  ],
  [
    'each photographs another one of the same name anew',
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
        { name: 'Crane', photo: photo('his') },
      ],
    },
    {
      others: [
        { name: 'Crane', photo: photo('his') },
        { name: 'Crane', photo: photo('mine') },
      ],
    },
  ],
  [
    'each names a thing that the other has, too',
    { others: [{ name: 'Crane', photo: photo('mine') }] },
    {},
    { others: [{ name: 'Crane', photo: photo('his') }] },
    {
      others: [
        { name: 'Crane', photo: photo('his') },
        { name: 'Crane', photo: photo('mine') },
      ],
    },
  ],
  [
    'one takes the last thing away, the other adds one',
    {},
    { others: [{ name: 'Lance' }] },
    { others: [{ name: 'Lance' }, { name: 'Saw' }] },
    { others: [{ name: 'Saw' }] },
  ],
])('%s', (_what, entered, known, now, both) => {
  expect(mergeFields(entered, known, now)).toEqual(both);
});
