import type { Address, Position } from '../core/device/position.service';

/** Where work is done, as the phone found it. */
export interface Site extends Position {
  /** Missing while it is looked up, null when none was found. */
  address?: string | null;
}

const DEGREES = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 7 });

/** A position as a record has it; nothing where that is empty, or only half a one. */
export function storedPosition(lat: unknown, long: unknown): Position | undefined {
  const [latitude, longitude] = [lat, long].map((degrees) => parseFloat(`${degrees}`));
  return Number.isNaN(latitude + longitude) ? undefined : { latitude, longitude };
}

/** A position as decimal text. */
export function decimalPosition({ latitude, longitude }: Position) {
  return { lat: DEGREES.format(latitude), long: DEGREES.format(longitude) };
}

/** A position as people read it. */
export function directedPosition({ latitude, longitude }: Position): string {
  const { lat, long } = decimalPosition({ latitude: Math.abs(latitude), longitude: Math.abs(longitude) });
  return `${latitude < 0 ? 'S' : 'N'} ${lat} / ${longitude < 0 ? 'W' : 'E'} ${long}`;
}

/** A position as the server's records have it: their letters are fixed, whatever the direction. */
export function markedPosition(position: Position) {
  const { lat, long } = decimalPosition(position);
  return { lat: `N ${lat}`, long: `W ${long}` };
}

export function addressText(address: Address): string {
  const { subThoroughfare: houseNumber, thoroughfare: street } = address;
  const { subAdministrativeArea, postalCode, locality, administrativeArea, countryName } = address;
  const area = [subAdministrativeArea, postalCode, locality, administrativeArea, countryName];
  return [...[houseNumber, street].filter(Boolean), ...area].join(', ');
}
