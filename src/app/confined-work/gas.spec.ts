/*
 * Checks how gas readings, typed as text or given as numbers, are judged. Samples go through the
 * range check, then methane entries through the form's message, and finally whole gas tests are
 * compared after `readIn`.
 */
import { expect, test } from 'vitest';
import { isEquivalent } from '../core/merging';
import { GASES, isOutOfRange, readingWarning } from './gas';
import { readIn } from './gas-readings';
import type { Reading } from './confined-space-work';

// Blank readings pass because they count as not taken, while 0 is a real reading and fails for
// oxygen. Methane has no `min`, so even -1 passes. `1,500` must not be read as 1.5, which would
// pass the limit of 25.
test.each<[gas: string, safe: Reading[], unsafe: Reading[]]>([
  ['Methane', [10, '10', 0, -1, null, '', ' '], [10.1, '10.5', '12,5']],
  ['Oxygen', [19.5, 23.5, '20.9', '20,9', '20,', null, ''], [19.4, 23.6, '23.6', 0]],
  ['Carbon Monoxide', [25, 0, null], [25.1, '1,500', '2.5.1', 'O']],
  ['Hydrogen Sulfide', [10, 0, null], [10.1]],
])('accepts %s only within its limits', (name, safe, unsafe) => {
  const gas = GASES.find(({ label }) => label.includes(name))!;
  expect(safe.filter((reading) => isOutOfRange(gas, reading))).toEqual([]);
  expect(unsafe.filter((reading) => !isOutOfRange(gas, reading))).toEqual([]);
});

test.each<[reading: Reading | undefined, warning: string | undefined]>([
  [undefined, undefined],
  ['2,5', undefined],
  ['.5', undefined],
  ['', 'Input out of safe range'],
  ['11', 'Input out of safe range'],
  ['0,125', 'Enter a number, such as 0.125'],
  ['0x5', 'Enter a number, such as 0.125'],
  ['1e1', 'Enter a number, such as 0.125'],
])('shows for methane entered as %j: %s', (reading, warning) => {
  expect(readingWarning(GASES[0], reading)).toBe(warning);
});

test('tells two gas tests apart if only their readings are swapped', () => {
  const oxygen = (first_intake_oxygen: Reading, second_intake_oxygen: Reading) =>
    readIn({ first_intake_oxygen, second_intake_oxygen });
  // A comma text equals the number, but each value stays tied to its own intake.
  expect(isEquivalent(oxygen(20.9, 16.5), oxygen('20,9', '16.5'))).toBe(true);
  expect(isEquivalent(oxygen(20.9, 16.5), oxygen(16.5, 20.9))).toBe(false);
});
