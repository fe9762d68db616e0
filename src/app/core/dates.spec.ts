import { expect, test } from 'vitest';
import { dateText } from './dates';

const noon = new Date(2027, 0, 5, 12).getTime();

test.each([
  [noon, '05/01/2027'],
  [String(noon), '05/01/2027'],
  [new Date(noon).toISOString(), '05/01/2027'],
  ['2027-01-05', '05/01/2027'],
  ['2027-01-05 23:59:59', '05/01/2027'],
  ['05-01-2027', '05/01/2027'],
  ['05/01/2027', '05/01/2027'],
  // As American dates, these would be valid.
  ['01/15/2027', ''],
  ['2027-15-01', ''],
  ['30-02-2027', ''],
  ['2027-02-30T10:00:00Z', ''],
  ['soon', ''],
  [' ', ''],
  [null, ''],
  [{}, ''],
])('reads %j as "%s"', (written, day) => {
  expect(dateText(written, 'day')).toBe(day);
});
