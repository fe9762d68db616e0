import { describe, expect, test } from 'vitest';
import type { ObjectDetection } from './photo';
import { recognitionLines } from './recognition';

const graded = (label_confidence: string, object = 'traffic_cone'): ObjectDetection => ({
  object,
  label_confidence,
});
const scored = (confidence?: number): ObjectDetection => ({ ...graded(''), confidence });

describe('what was recognised', () => {
  test.each<[string, ObjectDetection[], string[]]>([
    ['nothing', [], []],
    [
      'the best grade of several photos',
      ['Probably', 'Recognised', 'Almost'].map((word) => graded(word)),
      ['Recognised - traffic cone'],
    ],
    [
      'an unknown word never counts as best',
      [graded('Certain'), graded('Unrecognised')],
      ['Unrecognised - traffic cone'],
    ],
    [
      'a line for each object',
      [graded('Almost', 'safety_boot'), graded('Probably', 'safety_helmet')],
      ['Almost - safety boot', 'Probably - safety helmet'],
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

  test('each grade has its colour, an unknown word none', () => {
    const words = ['Unrecognised', 'Probably', 'Almost', 'Recognised', 'Certain'];
    const colours = words.map((word) => recognitionLines([graded(word)], '')[0].colour);
    expect(new Set(colours).size).toBe(5);
    expect(colours.at(-1)).toBeUndefined();
  });
});
