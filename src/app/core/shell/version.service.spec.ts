/*
 * Checks the version comparison with parts that differ in size, number or format.
 */
import { expect, test } from 'vitest';
import { isNewerVersion } from './version.service';

// In the first row, 10 beats 9 as a number; as text, "10" would sort first.
test.each([
  ['1.2.9', '1.2.10', true],
  ['1.10.0', '1.9.9', false],
  ['1.2', '1.2.0', false],
  ['1.2', '1.2.1', true],
  ['1.2.0.5', '1.2.0', false],
  ['1.2.5', '1.3', true],
  ['1.2.0', '1.2', false],
  ['2.0.1', '2.0.0-beta', false],
  ['1.3a', '1.1', true],
  ['1.2', ' 1 . 3 ', true],
  ['0.1', '', false],
])('installed %s, current %s: current is newer: %s', (installed, current, isNewer) => {
  expect(isNewerVersion(installed, current)).toBe(isNewer);
});
