import { Capacitor } from '@capacitor/core';
import { PushNotifications } from '@capacitor/push-notifications';
import { expect, test, vi } from 'vitest';
import { PushService } from './push.service';

vi.mock('@capacitor/push-notifications', () => ({
  PushNotifications: {
    addListener: vi.fn(async (event: string, answer: (given: { value: string }) => void) => {
      if (event === 'registration') answer({ value: 'token' });
      return { remove: async () => undefined };
    }),
    checkPermissions: vi.fn(async () => ({ receive: 'granted' })),
    register: vi.fn(),
  },
}));

test('requests a token only in apps with Firebase: without it, that would crash an Android app', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android');

  vi.stubGlobal('PHONES_WITH_FIREBASE', 'ios');
  await expect(new PushService().token()).rejects.toThrow("This version of Zuvo can't receive notifications");
  expect(PushNotifications.register).not.toHaveBeenCalled();

  vi.stubGlobal('PHONES_WITH_FIREBASE', 'android,ios');
  expect(await new PushService().token()).toBe('token');
  expect(PushNotifications.register).toHaveBeenCalled();
});
