import { Injectable } from '@angular/core';
import { Capacitor, type PluginListenerHandle } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { UserError } from '../api/failure';
import { deviceFacts } from './device-facts';

/** `npm run phone` says in which apps Firebase's file lies. Without it, asking for a token would end an Android app. */
declare const PHONES_WITH_FIREBASE: string;

/** Without a network an iPhone says nothing until it has one. Android always answers. */
const IPHONES_TIME = 20_000;

interface PushMessage {
  title?: string;
  body?: string;
}

/** Push messages. A browser gets none: its own id serves as its token, and a page can post a message to itself. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly isPhone = Capacitor.isNativePlatform();
  private readonly isWithout = this.isPhone && !PHONES_WITH_FIREBASE.includes(Capacitor.getPlatform());

  /** Asks the user to allow notifications, as often as his phone lets the client ask. */
  async requestPermission(): Promise<void> {
    if (this.isPhone && !this.isWithout) await PushNotifications.requestPermissions();
  }

  /** Messages that arrive while the client is in use. */
  async listen(show: (message: PushMessage) => void): Promise<void> {
    if (this.isPhone) {
      await PushNotifications.addListener('pushNotificationReceived', show);
    } else {
      addEventListener('push-message', (event) => show((event as CustomEvent<PushMessage>).detail));
    }
  }

  /**
   * What the server sends messages to. Throws for the user where there can be none. Before version 13, Android doesn't tell
   * the plugin whether notifications are blocked.
   */
  async token(): Promise<string> {
    if (this.isWithout) throw new UserError('This app was installed without notifications');
    if (!this.isPhone) return `browser-${(await deviceFacts()).uniqueId}`;
    const { receive } = await PushNotifications.checkPermissions();
    if (receive !== 'granted') {
      throw new UserError("Allow Zuvo to send notifications, in the phone's settings, and try again");
    }
    const handles: Promise<PluginListenerHandle>[] = [];
    const answer = new Promise<string>((resolve, reject) => {
      const fail = () =>
        reject(new UserError('This phone could not be registered. Try again with a good network'));
      if (Capacitor.getPlatform() === 'ios') setTimeout(fail, IPHONES_TIME);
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
