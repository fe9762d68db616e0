import { Injectable } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { Capacitor } from '@capacitor/core';
import { Preferences } from '@capacitor/preferences';

/** Stores JSON values on the phone, by key. */
@Injectable({ providedIn: 'root' })
export class StoreService {
  async get<T>(key: string): Promise<T | undefined> {
    const { value } = await Preferences.get({ key });
    return value === null ? undefined : (JSON.parse(value) as T);
  }

  async set(key: string, value: unknown): Promise<void> {
    await Preferences.set({ key, value: JSON.stringify(value) });
  }

  async remove(key: string): Promise<void> {
    await Preferences.remove({ key });
  }

  async keys(): Promise<string[]> {
    return (await Preferences.keys()).keys;
  }
}

/**
 * Stores secrets in the phone's Keychain or Keystore. A browser has neither, and stores them as plain text. Each of its windows
 * has its own, so that several users can be signed in side by side; a new window starts with the latest.
 */
@Injectable({ providedIn: 'root' })
export class SecureStoreService {
  private readonly window = Capacitor.isNativePlatform() ? undefined : sessionStorage;

  async get<T>(key: string): Promise<T | undefined> {
    const own = this.window?.getItem(key);
    return own ? JSON.parse(own) : (((await SecureStorage.get(key)) as T | null) ?? undefined);
  }

  async set(key: string, value: object): Promise<void> {
    this.window?.setItem(key, JSON.stringify(value));
    // Android doesn't report failed writes. Removing the value also deletes its encryption key, so that the old one can't come
    // back.
    await SecureStorage.remove(key);
    await SecureStorage.set(key, value as Record<string, unknown>);
  }

  async remove(key: string): Promise<void> {
    this.window?.removeItem(key);
    await SecureStorage.remove(key);
  }
}
