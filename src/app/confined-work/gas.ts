import { isExpired } from '../core/dates';
import { plainNumber } from '../core/plain-number';
import type { AgtSegment, Reading } from './confined-space-work';

export interface Gas {
  label: string;
  unit: string;
  /** How the form names it, where that differs between the readings. */
  wording?: Record<'first' | 'second', Pick<Gas, 'label' | 'unit'>>;
  /** The safe range, including both limits. */
  min?: number;
  max: number;
  /** The safe range in words. */
  range: string;
  /** The record's fields for the gas tester's two readings. */
  first: ReadingKey;
  second: ReadingKey;
}
type ReadingKey = Extract<keyof AgtSegment, `${string}_${'methane' | 'oxygen' | 'monoxide' | 'sulfide'}`>;

/** What has to be measured before an entrant goes into a confined space. */
export const GASES: Gas[] = [
  {
    label: 'Flammable Gas (Methane)',
    unit: '% LEL',
    wording: {
      first: { label: 'Flammable Gas (Methane)', unit: '%LEL' },
      second: { label: 'Flammable Gas Methane', unit: '% LEL' },
    },
    max: 10,
    range: 'less than 10% LEL',
    first: 'first_intake_methane',
    second: 'second_intake_methane',
  },
  {
    label: 'Gas Oxygen',
    unit: '%',
    min: 19.5,
    max: 23.5,
    range: '19.5% - 23.5%',
    first: 'first_intake_oxygen',
    second: 'second_intake_oxygen',
  },
  {
    label: 'Toxic Gas (Carbon Monoxide)',
    unit: 'ppm',
    max: 25,
    range: 'less than 25ppm',
    first: 'first_carbon_monoxide',
    second: 'second_carbon_monoxide',
  },
  {
    label: 'Toxic Gas (Hydrogen Sulfide)',
    unit: 'ppm',
    max: 10,
    range: 'less than 10ppm',
    first: 'first_hydrogen_sulfide',
    second: 'second_hydrogen_sulfide',
  },
];

/** Whether a reading was taken. Zero counts. */
export function isTaken(reading: Reading | undefined): reading is number | string {
  return !!String(reading ?? '').trim();
}

/** Whether a reading was taken and isn't safe. One that isn't a number counts as unsafe. */
export function isOutOfRange({ min = -Infinity, max }: Gas, reading: Reading | undefined): boolean {
  const value = plainNumber(reading);
  return isTaken(reading) && !(value >= min && value <= max);
}

/** What is wrong with a reading in a form. Once the user has edited a field, it needs a safe value, even if it was cleared. */
export function readingWarning(gas: Gas, reading: Reading | undefined): string | undefined {
  if (reading === undefined) return undefined;
  if (isTaken(reading) && Number.isNaN(plainNumber(reading))) return 'Enter a number, such as 0.125';
  return !isTaken(reading) || isOutOfRange(gas, reading) ? 'Input out of safe range' : undefined;
}

export function calibrationWarning(expiry: number | null | undefined): string | undefined {
  return isExpired(expiry) ? 'PGD Calibration date is expired!' : undefined;
}

/** Removes readings that are too old. Only the detector's data stays. */
export function withoutReadings(test: AgtSegment): AgtSegment {
  const members = Object.entries(test).filter(([name]) => name.startsWith('PGD_'));
  return Object.fromEntries(members);
}
