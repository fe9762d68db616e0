import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { UserError } from '../api/failure';
import { deviceFacts } from './device-facts';

/** `npm run phone` says so: without Firebase's file in the Android app, asking for a token would end it. */
declare const ANDROID_HAS_FIREBASE: boolean;

export interface PushMessage {
  title?: string;
  body?: string;
}

/** Push messages. A browser gets none: its own id serves as its token, and a page can post a message to itself. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly isPhone = Capacitor.isNativePlatform();
  private readonly isWithout = Capacitor.getPlatform() === 'android' && !ANDROID_HAS_FIREBASE;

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

  /** What the server sends messages to. Throws for the user where there can be none. */
  async token(): Promise<string> {
    if (this.isWithout) throw new UserError('This app was installed without notifications');
    if (!this.isPhone) return `browser-${(await deviceFacts()).uniqueId}`;
    const answers = Promise.withResolvers<string>();
    const handles = await Promise.all([
      PushNotifications.addListener('registration', ({ value }) => answers.resolve(value)),
      PushNotifications.addListener('registrationError', ({ error }) => answers.reject(new Error(error))),
    ]);
    try {
      await PushNotifications.register();
      return await answers.promise;
    } finally {
      handles.forEach((handle) => void handle.remove());
    }
  }
}
