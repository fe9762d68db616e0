/*
 * Feeds detections to `recognitionLines`, directly in the first table and by way of `bestOf` in
 * the second, and compares the texts of the resulting lines. The last test looks at the colours
 * alone. 'Item' is the name to fall back on in both tables.
 */
import { describe, expect, test } from 'vitest';
import type { ObjectDetection } from './photo';
import { bestOf, recognitionLines } from './recognition';

const graded = (label_confidence: string, object = 'traffic_cone'): ObjectDetection => ({
  object,
  label_confidence,
});
/**
 * The empty word is falsy, so the grade comes from `confidence`. Without one, `Number(undefined)`
 * is NaN, which is above no threshold, and the grade falls back to 'Unrecognised'.
 */
const scored = (confidence?: number): ObjectDetection => ({ ...graded(''), confidence });

describe('recognition', () => {
  // Thresholds are exclusive: 0.85 isn't above 0.85, so the last grade that matches is 'Almost',
  // above 0.7.
  test.each<[string, (ObjectDetection | null)[], string[]]>([
    ['nothing if no object was found', [], []],
    [
      'a line for each object, also if two are of one kind',
      [graded('Recognised', 'safety_boot'), graded('Unrecognised', 'safety_boot'), graded('Almost', 'vest')],
      ['Recognised - safety boot', 'Unrecognised - safety boot', 'Almost - vest'],
    ],
    [
      'a space in place of the first underscore only',
      [graded('Almost', 'fire_hose_reel')],
      ['Almost - fire hose_reel'],
    ],
    ['the given name for an object without one', [graded('Almost', '')], ['Almost - Item']],
    ['the American spelling as the British one', [graded('Recognized')], ['Recognised - traffic cone']],
    ['confidence 0.86', [scored(0.86)], ['Recognised - traffic cone']],
    ['confidence 0.85', [scored(0.85)], ['Almost - traffic cone']],
    ['confidence 0.7', [scored(0.7)], ['Probably - traffic cone']],
    ['confidence 0.5', [scored(0.5)], ['Unrecognised - traffic cone']],
    ['no confidence', [scored()], ['Unrecognised - traffic cone']],
    ['an unrecognised object for a missing entry', [null], ['Unrecognised - Item']],
  ])('shows %s', (_, found, lines) => {
    expect(recognitionLines(found, 'Item').map(({ text }) => text)).toEqual(lines);
  });

  // The highest rank wins: 'Probably' is 1 and a confidence of 0.8 gives 'Almost', 2. An unknown
  // word ranks -1, which `bestOf` raises to 0. The name comes from the first entry that isn't
  // null.
  test.each<[string, (ObjectDetection | null)[], string[]]>([
    ['no objects', [], []],
    [
      'the best grade counts',
      ['Probably', 'Recognized', 'Almost'].map((word) => graded(word)),
      ['Recognised - traffic cone'],
    ],
    ['a confidence is compared with a word', [graded('Probably'), scored(0.8)], ['Almost - traffic cone']],
    ['an unknown word counts as unrecognised', [graded('Certain')], ['Unrecognised - traffic cone']],
    [
      "the first photo's object gives the name",
      [graded('Probably'), graded('Almost', 'barrier')],
      ['Almost - traffic cone'],
    ],
    ['nothing was recognised on the first photo', [null, graded('Almost')], ['Almost - traffic cone']],
    ['nothing was recognised on any photo', [null, null], ['Unrecognised - Item']],
  ])('grades photos of the same thing together: %s', (_, found, lines) => {
    expect(recognitionLines(bestOf(found), 'Item').map(({ text }) => text)).toEqual(lines);
  });

  test('has a colour for each grade, and none for an unknown word', () => {
    const words = ['Unrecognised', 'Probably', 'Almost', 'Recognised', 'Certain'];
    const colours = words.map((word) => recognitionLines([graded(word)], '')[0].colour);
    // Four colours and one undefined, which a Set counts as a value too.
    expect(new Set(colours).size).toBe(5);
    expect(colours.at(-1)).toBeUndefined();
  });
});
