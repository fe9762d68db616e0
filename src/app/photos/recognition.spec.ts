import { describe, expect, test } from 'vitest';
import type { ObjectDetection } from './photo';
import { bestOf, recognitionLines } from './recognition';

const graded = (label_confidence: string, object = 'traffic_cone'): ObjectDetection => ({
  object,
  label_confidence,
});
const scored = (confidence?: number): ObjectDetection => ({ ...graded(''), confidence });

describe('what was recognised', () => {
  test.each<[string, ObjectDetection[], string[]]>([
    ['nothing', [], []],
    [
      'a line for each object, also of one kind',
      [graded('Recognised', 'safety_boot'), graded('Unrecognised', 'safety_boot'), graded('Almost', 'vest')],
      ['Recognised - safety boot', 'Unrecognised - safety boot', 'Almost - vest'],
    ],
    [
      'only the first underscore is a blank',
      [graded('Almost', 'fire_hose_reel')],
      ['Almost - fire hose_reel'],
    ],
    ['an object without a name', [graded('Almost', '')], ['Almost - Item']],
    ['the other spelling', [graded('Recognized')], ['Recognised - traffic cone']],
    ['confidence 0.86', [scored(0.86)], ['Recognised - traffic cone']],
    ['confidence 0.85', [scored(0.85)], ['Almost - traffic cone']],
    ['confidence 0.7', [scored(0.7)], ['Probably - traffic cone']],
    ['confidence 0.5', [scored(0.5)], ['Unrecognised - traffic cone']],
    ['no confidence', [scored()], ['Unrecognised - traffic cone']],
  ])('%s', (_, found, lines) => {
    expect(recognitionLines(found, 'Item').map(({ text }) => text)).toEqual(lines);
  });

  test.each<[string, ObjectDetection[], string[]]>([
    ['nothing', [], []],
    [
      'the best',
      ['Probably', 'Recognized', 'Almost'].map((word) => graded(word)),
      ['Recognised - traffic cone'],
    ],
    ['a confidence beside a word', [graded('Probably'), scored(0.8)], ['Almost - traffic cone']],
    ['a word that is no grade', [graded('Certain')], ['Unrecognised - traffic cone']],
    [
      "the first photo's object",
      [graded('Probably'), graded('Almost', 'barrier')],
      ['Almost - traffic cone'],
    ],
  ])('of photos that are judged together counts: %s', (_, found, lines) => {
    expect(recognitionLines(bestOf(found), 'Item').map(({ text }) => text)).toEqual(lines);
  });

  test('each grade has its colour, an unknown word none', () => {
    const words = ['Unrecognised', 'Probably', 'Almost', 'Recognised', 'Certain'];
    const colours = words.map((word) => recognitionLines([graded(word)], '')[0].colour);
    expect(new Set(colours).size).toBe(5);
    expect(colours.at(-1)).toBeUndefined();
  });
});
