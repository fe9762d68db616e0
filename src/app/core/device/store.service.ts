import { Injectable } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { Preferences } from '@capacitor/preferences';

/** What the phone keeps between runs, as JSON under a key. */
@Injectable({ providedIn: 'root' })
export class StoreService {
  async get<T>(key: string): Promise<T | undefined> {
    const { value } = await Preferences.get({ key });
    return value === null ? undefined : (JSON.parse(value) as T);
  }

  async set(key: string, value: unknown): Promise<void> {
    await Preferences.set({ key, value: JSON.stringify(value) });
  }
}

/** The same for secrets: in the phone's Keychain or Keystore. A browser has none and keeps them plainly. */
@Injectable({ providedIn: 'root' })
export class SecureStoreService {
  async get<T>(key: string): Promise<T | undefined> {
    return ((await SecureStorage.get(key)) as T | null) ?? undefined;
  }

  async set(key: string, value: object): Promise<void> {
    await SecureStorage.set(key, value as Record<string, unknown>);
  }
}
