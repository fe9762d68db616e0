/*
 * Checks the texts made of positions and addresses, with tables that pair an input with its exact
 * text.
 */
import { expect, test } from 'vitest';
import { addressText, decimalPosition, markedPosition } from './site';

// Two decimals are the minimum and seven the maximum. An eighth decimal of 5 rounds away from
// zero, so -0.00000005 becomes -0.0000001.
test.each([
  [3.1, '3.10'],
  [2, '2.00'],
  [-1.5, '-1.50'],
  [101.97584321, '101.9758432'],
  [3.123456789, '3.1234568'],
  [101.68685005, '101.6868501'],
  [-0.00000005, '-0.0000001'],
])('formats %s degrees as %s', (latitude, text) => {
  expect(decimalPosition({ latitude, longitude: 0 }).lat).toBe(text);
});

// The letters are fixed, so the minus sign alone tells the hemisphere.
test('always writes N and W in positions for records', () => {
  expect(markedPosition({ latitude: -1.5, longitude: 101.68685 })).toEqual({
    lat: 'N -1.50',
    long: 'W 101.68685',
  });
});

const area = {
  subAdministrativeArea: 'Kuala Lumpur',
  postalCode: '50050',
  locality: 'Brickfields',
  administrativeArea: 'Wilayah Persekutuan',
  countryName: 'Malaysia',
};

// A missing or empty house number or street is dropped with its comma. The five area parts keep
// their places: Sabah has three empty ones before it.
test.each([
  [
    { ...area, subThoroughfare: '12', thoroughfare: 'Jalan Tun' },
    '12, Jalan Tun, Kuala Lumpur, 50050, Brickfields, Wilayah Persekutuan, Malaysia',
  ],
  [{ ...area, subThoroughfare: '12' }, '12, Kuala Lumpur, 50050, Brickfields, Wilayah Persekutuan, Malaysia'],
  [
    { ...area, subThoroughfare: '', thoroughfare: 'Jalan Tun' },
    'Jalan Tun, Kuala Lumpur, 50050, Brickfields, Wilayah Persekutuan, Malaysia',
  ],
  [{ administrativeArea: 'Sabah', countryName: 'Malaysia' }, ', , , Sabah, Malaysia'],
])('joins the parts of an address in their order', (address, text) => {
  expect(addressText(address)).toBe(text);
});
