import { Injectable, inject } from '@angular/core';
import { AppLauncher } from '@capacitor/app-launcher';
import { Capacitor } from '@capacitor/core';
import { UserError } from '../api/failure';
import { numberToDial } from '../phone-number';
import { SETTINGS } from '../settings';

/** Opens other apps: the phone's browser, maps and dialer. */
@Injectable({ providedIn: 'root' })
export class LinksService {
  private readonly settings = inject(SETTINGS);

  constructor() {
    // In a browser, the first call loads the plugin's code. Safari opens nothing after a tap that has to wait for that.
    if (!Capacitor.isNativePlatform()) AppLauncher.canOpenUrl({ url: '' }).catch(() => undefined);
  }

  /**
   * Opens a web address in the phone's browser, because the client itself can't install packages. Ignores any other kind of
   * address that a server may send.
   */
  async open(address: string): Promise<void> {
    if (isWebAddress(address)) await AppLauncher.openUrl({ url: address });
  }

  async openMap(latitude: number | string, longitude: number | string): Promise<void> {
    const place = `${latitude},${longitude}`;
    if (Capacitor.getPlatform() === 'ios') await AppLauncher.openUrl({ url: `maps://?q=${place}` });
    else await this.open(`${this.settings.mapUrl}/maps/search/${place}`);
  }

  async call(phoneNumber: string): Promise<void> {
    const number = numberToDial(phoneNumber);
    const { completed } = await AppLauncher.openUrl({ url: `tel:${number}` }).catch(() => ({
      completed: false,
    }));
    if (!completed) throw new UserError(`Error launching dialer. This phone can't call ${number}.`);
  }
}

export function isWebAddress(text: string | undefined): text is string {
  return /^https?:\/\//i.test(text ?? '');
}
