import { Injectable } from '@angular/core';
import { Capacitor, type PluginListenerHandle } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { UserError } from '../api/failure';
import { deviceFacts } from './device-facts';

/**
 * The platforms whose apps contain Firebase's file, set by `npm run phone`. Without it, requesting a token crashes an Android
 * app.
 */
declare const PHONES_WITH_FIREBASE: string;

/** An iPhone without a network doesn't respond until it has one. Android always responds. */
const REGISTRATION_TIMEOUT = 20_000;

interface PushMessage {
  title?: string;
  body?: string;
}

/** Push messages. A browser has none: there, the device's id serves as the token, and a `push-message` event as a message. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly isPhone = Capacitor.isNativePlatform();
  private readonly lacksFirebase = this.isPhone && !PHONES_WITH_FIREBASE.includes(Capacitor.getPlatform());

  /** Asks the user to allow notifications, unless the phone doesn't let the client ask again. */
  async requestPermission(): Promise<void> {
    if (this.isPhone && !this.lacksFirebase) await PushNotifications.requestPermissions();
  }

  /** Calls `show` for messages that arrive while the client is in use. */
  async listen(show: (message: PushMessage) => void): Promise<void> {
    if (this.isPhone) {
      await PushNotifications.addListener('pushNotificationReceived', show);
    } else {
      addEventListener('push-message', (event) => show((event as CustomEvent<PushMessage>).detail));
    }
  }

  /**
   * Returns the token to which the server sends messages. Throws a message for the user if there can't be one. Before version
   * 13, Android doesn't tell the plugin whether notifications are blocked.
   */
  async token(): Promise<string> {
    if (this.lacksFirebase) throw new UserError("This version of Zuvo can't receive notifications");
    if (!this.isPhone) return `browser-${(await deviceFacts()).uniqueId}`;
    const { receive } = await PushNotifications.checkPermissions();
    if (receive !== 'granted') {
      throw new UserError("Allow Zuvo to send notifications, in the phone's settings, and try again");
    }
    const handles: Promise<PluginListenerHandle>[] = [];
    const answer = new Promise<string>((resolve, reject) => {
      const fail = () =>
        reject(new UserError('This phone could not be registered. Try again with a good network'));
      if (Capacitor.getPlatform() === 'ios') setTimeout(fail, REGISTRATION_TIMEOUT);
      handles.push(
        PushNotifications.addListener('registration', ({ value }) => resolve(value)),
        PushNotifications.addListener('registrationError', fail),
      );
    });
    try {
      await Promise.all(handles);
      const [token] = await Promise.all([answer, PushNotifications.register()]);
      return token;
    } finally {
      for (const handle of await Promise.all(handles)) void handle.remove();
    }
  }
}
