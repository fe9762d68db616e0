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
    register: vi.fn(),
  },
}));

test('an Android app asks for a token only with Firebase: without, that would end it', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android');

  vi.stubGlobal('ANDROID_HAS_FIREBASE', false);
  await expect(new PushService().token()).rejects.toThrow('This app was installed without notifications');
  expect(PushNotifications.register).not.toHaveBeenCalled();

  vi.stubGlobal('ANDROID_HAS_FIREBASE', true);
  expect(await new PushService().token()).toBe('token');
  expect(PushNotifications.register).toHaveBeenCalled();
});
