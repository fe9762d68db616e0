import { Injectable, inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';
import { UserError } from '../api/failure';
import { SETTINGS } from '../settings';

export interface Position {
  latitude: number;
  longitude: number;
  /** The possible error in metres, if the phone knows it. */
  accuracy?: number;
}

/** Parts that the phone doesn't know are missing. */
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

/** Implemented by `GeocoderPlugin` in both phone projects. */
interface Geocoder {
  addressesAt(position: Position): Promise<{ addresses: Address[] }>;
}
const phoneGeocoder = registerPlugin<Geocoder>('Geocoder');

/** The first precise position takes long if the phone was off, or is among buildings. */
const POSITION_TIMEOUT = 30_000;

/** Finds the phone's position, and the addresses there. */
@Injectable({ providedIn: 'root' })
export class PositionService {
  private readonly settings = inject(SETTINGS);

  async locate(): Promise<Position> {
    try {
      const { coords } = await Geolocation.getCurrentPosition({
        enableHighAccuracy: true,
        timeout: POSITION_TIMEOUT,
      });
      return { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy };
    } catch {
      throw new UserError(await this.reasonForFailure());
    }
  }

  /** The addresses known for a position, nearest first. */
  async addresses(position: Position): Promise<Address[]> {
    if (!Capacitor.isNativePlatform()) return this.browserAddresses(position);
    return (await phoneGeocoder.addressesAt(position)).addresses;
  }

  /**
   * Returns why no position was found. Only some phones report that, but on all, checking permissions fails if location is off.
   */
  private async reasonForFailure(): Promise<string> {
    const allowed = await Geolocation.checkPermissions().catch(() => undefined);
    if (!allowed) return "Location is switched off. Switch it on in this phone's settings, and try again";
    if (allowed.coarseLocation === 'granted') return 'Your position was not found. Try again outside.';
    return "Allow Zuvo to see where this phone is, in the phone's settings, and try again";
  }

  private async browserAddresses({ latitude, longitude }: Position): Promise<Address[]> {
    const place = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}` });
    const answer = await fetch(`${this.settings.browserGeocoderUrl}?${place}`);
    if (!answer.ok) throw new Error('No address was found');
    return (await answer.json()).addresses;
  }
}
