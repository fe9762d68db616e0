/*
 * Checks how warnings are worded, ordered and shortened: dangers first and always by name, gaps by
 * name only while the whole list is short. Each case runs through both functions, so the dangers
 * must be the same texts in the same order.
 */
import { expect, test } from 'vitest';
import { type Detail, dangersIn, warningsIn } from './section';

const distance: Detail = { label: 'Safe distance', warning: 'Not kept', isDanger: true };
const certificate: Detail = { label: 'Tower Climbing', warning: 'Expired', isDanger: true };
const valid: Detail = { label: 'Scaffolding', isDanger: true };
const [gloves, boots, harness] = ['Gloves', 'Boots', 'Harness'].map((label) => ({
  label,
  warning: 'No photo',
}));
/**
 * Has no warning text of its own: it counts as a gap through what was found on its photo.
 */
const helmet: Detail = { label: 'Helmet', found: [{ object: '', label_confidence: 'Unrecognised' }] };

test.each<[string, Detail[], string[]]>([
  [
    'names a few',
    [gloves, helmet, distance],
    ['Safe distance: Not kept', 'Gloves: No photo', 'Helmet: Unrecognised'],
  ],
  [
    'names a danger, and counts the others',
    [gloves, boots, harness, distance, valid],
    ['Safe distance: Not kept', '3 other things to check'],
  ],
  ['counts gaps', [gloves, boots, harness, helmet], ['4 things to check']],
  [
    'names all dangers, each once',
    [certificate, distance, certificate, { ...certificate, label: 'PMA' }, gloves],
    ['Tower Climbing: Expired', 'Safe distance: Not kept', 'PMA: Expired', 'Gloves: No photo'],
  ],
])('%s', (_, details, warnings) => {
  expect(warningsIn([{ heading: '', details }])).toEqual(warnings);
  // In these cases only dangers contain "kept" or "Expired", so this leaves out the named gaps and
  // the counting line.
  expect(dangersIn([{ heading: '', details }])).toEqual(warnings.filter((text) => /kept|Expired/.test(text)));
});
