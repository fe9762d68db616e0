import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { same } from '../core/merging';
import { GASES, gasWarnings, isOutOfRange, readingWarning } from './gas';
import { readIn } from './gas-readings';
import type { PermitRecord } from '../permits/permit-record';
import type { AgtSegment, Reading } from './confined-space-work';

const permit = (form_segment_agt?: AgtSegment) =>
  ({ permit_forms: { permit_form_work_type_confined_space: { form_segment_agt } } }) as PermitRecord;

const EXPIRED = 'Please note that PGD calibration is expired!';
const UNSAFE = 'Gas reading out of safe range!';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 22, 14, 5) }));
afterEach(() => void vi.useRealTimers());

test.each<[gas: string, safe: Reading[], unsafe: Reading[]]>([
  ['Methane', [10, '10', 0, -1, null, '', ' '], [10.1, '10.5', '12,5']],
  ['Oxygen', [19.5, 23.5, '20.9', '20,9', '20,', null, ''], [19.4, 23.6, '23.6', 0]],
  ['Carbon Monoxide', [25, 0, null], [25.1, '1,500', '2.5.1', 'O']],
  ['Hydrogen Sulfide', [10, 0, null], [10.1]],
])('%s is safe within its limits', (name, safe, unsafe) => {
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
  ['0,125', 'Write a plain number, such as 0.125'],
  ['0x5', 'Write a plain number, such as 0.125'],
  ['1e1', 'Write a plain number, such as 0.125'],
])('methane entered as %j: %s', (reading, warning) => {
  expect(readingWarning(GASES[0], reading)).toBe(warning);
});

test('two readings that change places are another gas test', () => {
  const oxygen = (first_intake_oxygen: Reading, second_intake_oxygen: Reading) =>
    readIn({ first_intake_oxygen, second_intake_oxygen });
  expect(same(oxygen(20.9, 16.5), oxygen('20,9', '16.5'))).toBe(true);
  expect(same(oxygen(20.9, 16.5), oxygen(16.5, 20.9))).toBe(false);
});

test.each<[why: string, test: AgtSegment | undefined, warnings: string[]]>([
  ['no gas test yet', undefined, []],
  ['a gas test without a date or readings', {}, []],
  ['empty values', { PGD_calibration_expiry_date: null, second_intake_oxygen: null }, []],
  ['calibrated until today', { PGD_calibration_expiry_date: +new Date(2026, 11, 22) }, []],
  ['calibrated until yesterday', { PGD_calibration_expiry_date: +new Date(2026, 11, 22) - 1 }, [EXPIRED]],
  ['calibrated until a day in words', { PGD_calibration_expiry_date: '2026-12-21' as never }, [EXPIRED]],
  ['calibrated until nobody knows when', { PGD_calibration_expiry_date: 'soon' as never }, [EXPIRED]],
  ['a text in place of a gas test', 'oxygen 16.5' as never, ["The gas test can't be read"]],
  ['a list of gas tests', [{ first_intake_oxygen: 16.5 }] as never, ["The gas test can't be read"]],
  ['only the second reading is unsafe', { first_intake_oxygen: 20, second_intake_oxygen: 24 }, [UNSAFE]],
  ['both', { PGD_calibration_expiry_date: 1, first_carbon_monoxide: '40' }, [EXPIRED, UNSAFE]],
])('warnings: %s', (_, test, warnings) => {
  expect(gasWarnings(permit(test))).toEqual(warnings);
});

test('a reading that is missing from a permit that was handed in is told', () => {
  const readings = GASES.flatMap(({ first, second }) => [first, second]);
  const measured: AgtSegment = Object.fromEntries(
    readings.map((key) => [key, key.includes('oxygen') ? 20.9 : 0]),
  );
  const told = (test?: AgtSegment) => gasWarnings({ ...permit(test), permit_status: 'SUBMITTED' });
  expect(told(measured)).toEqual([]);
  expect(told({ ...measured, second_intake_oxygen: null })).toEqual(['A gas reading is missing']);
  expect(told()).toEqual(['A gas reading is missing']);
});
