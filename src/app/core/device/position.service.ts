import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';
import { type Address, NativeGeocoder } from '@capgo/nativegeocoder';
import { UserError } from '../api/failure';
import { SETTINGS } from '../settings';

export interface Position {
  latitude: number;
  longitude: number;
}

const FORBIDDEN = "Allow Zuvo to see where this phone is, in the phone's settings, and try again";

const MOST_ADDRESSES = 5;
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
      return { latitude: coords.latitude, longitude: coords.longitude };
    } catch (error) {
      throw new UserError(
        isForbidden(error as Error) ? FORBIDDEN : 'Your position was not found. Try again outside.',
      );
    }
  }

  /** The addresses known for a position, nearest first. */
  async addresses({ latitude, longitude }: Position): Promise<Partial<Address>[]> {
    if (!Capacitor.isNativePlatform()) return this.askBrowserGeocoder(latitude, longitude);
    const options = { latitude, longitude, useLocale: true, maxResults: MOST_ADDRESSES };
    return (await NativeGeocoder.reverseGeocode(options)).addresses;
  }

  private async askBrowserGeocoder(latitude: number, longitude: number): Promise<Partial<Address>[]> {
    const place = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}` });
    const answer = await fetch(`${this.settings.browserGeocoderUrl}?${place}`);
    if (!answer.ok) throw new Error('No address was found');
    return (await answer.json()).addresses;
  }
}

/** What a browser says, and what the plugin says on a phone. */
function isForbidden({ code, message = '' }: { code?: unknown; message?: string }): boolean {
  return code === 1 || code === 'OS-PLUG-GLOC-0003' || /denied/i.test(message);
}
