import type { Address, Position } from '../core/device/position.service';

/** The work site as the phone has found it. */
export interface Site extends Position {
  /** When the phone was there. Records don't have it. */
  locatedAt?: number;
  /** Missing while it is being looked up, null if none was found. */
  address?: string | null;
}

const DEGREES = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 7 });

/** Returns the position in a record, or undefined if it is missing or incomplete. */
export function storedPosition(lat: unknown, long: unknown): Position | undefined {
  const [latitude, longitude] = [lat, long].map((degrees) => parseFloat(`${degrees}`));
  return Number.isNaN(latitude + longitude) ? undefined : { latitude, longitude };
}

/** Returns a position as decimal texts. */
export function decimalPosition({ latitude, longitude }: Position) {
  return { lat: DEGREES.format(latitude), long: DEGREES.format(longitude) };
}

/** Returns a position with its compass directions, for the screen. */
export function directedPosition({ latitude, longitude }: Position): string {
  const { lat, long } = decimalPosition({ latitude: Math.abs(latitude), longitude: Math.abs(longitude) });
  return `${latitude < 0 ? 'S' : 'N'} ${lat} / ${longitude < 0 ? 'W' : 'E'} ${long}`;
}

/** Returns a position for the server's records, which always have these letters, whatever the direction. */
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
