import { Injectable, inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';
import { UserError } from '../api/failure';
import { SETTINGS } from '../settings';

export interface Position {
  latitude: number;
  longitude: number;
  /** By how many metres it may be off, as long as the phone that found it knows. */
  accuracy?: number;
}

/** A phone leaves out what it doesn't know. */
export type Address = Partial<
  Record<
    | 'subThoroughfare'
    | 'thoroughfare'
    | 'subAdministrativeArea'
    | 'postalCode'
    | 'locality'
    | 'administrativeArea'
    | 'countryName',
    string
  >
>;

/** The phone's own part is in `GeocoderPlugin`, in both phone projects. */
interface Geocoder {
  addressesAt(position: Position): Promise<{ addresses: Address[] }>;
}
const phoneGeocoder = registerPlugin<Geocoder>('Geocoder');

/** A phone that was off, or among buildings, needs long for its first precise position. */
const FIX_TIME = 30_000;

/** Where the phone is, and which address that is. */
@Injectable({ providedIn: 'root' })
export class PositionService {
  private readonly settings = inject(SETTINGS);

  async locate(): Promise<Position> {
    try {
      const { coords } = await Geolocation.getCurrentPosition({
        enableHighAccuracy: true,
        timeout: FIX_TIME,
      });
      return { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy };
    } catch {
      throw new UserError(await this.obstacle());
    }
  }

  /** The addresses known for a position, nearest first. */
  async addresses(position: Position): Promise<Address[]> {
    if (!Capacitor.isNativePlatform()) return this.askBrowserGeocoder(position);
    return (await phoneGeocoder.addressesAt(position)).addresses;
  }

  /** A failed search says why on some phones only; asked for its permissions, each says whether location is on. */
  private async obstacle(): Promise<string> {
    const allowed = await Geolocation.checkPermissions().catch(() => undefined);
    if (!allowed) return "Location is switched off. Switch it on in this phone's settings, and try again";
    if (allowed.coarseLocation === 'granted') return 'Your position was not found. Try again outside.';
    return "Allow Zuvo to see where this phone is, in the phone's settings, and try again";
  }

  private async askBrowserGeocoder({ latitude, longitude }: Position): Promise<Address[]> {
    const place = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}` });
    const answer = await fetch(`${this.settings.browserGeocoderUrl}?${place}`);
    if (!answer.ok) throw new Error('No address was found');
    return (await answer.json()).addresses;
  }
}
