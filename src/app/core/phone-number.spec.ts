/*
 * Checks which phone numbers `shortNumber` shortens, and which come back whole.
 */
import { expect, test } from 'vitest';
import { shortNumber } from './phone-number';

// '012-345 6789' keeps its separators because it has exactly 12 characters, the longest length
// accepted.
test.each([
  ['+60 12-345 6789', '0123456789'],
  ['+60 (0)12-345 6789', '0123456789'],
  ['0060 12 345 6789', '0123456789'],
  ['\u202D+60 12\u2011345 6789\u202C', '0123456789'], // as some address books copy it
  ['+65 9123 4567', '+6591234567'],
  ['012-345 6789', '012-345 6789'],
  ['012-345 6789 ext. 12', '012-345 6789 ext. 12'],
  ['0123456789 0198765432', '0123456789 0198765432'],
])('shortens the phone number %s to %s, and never cuts it', (typed, short) => {
  expect(shortNumber(typed)).toBe(short);
});
