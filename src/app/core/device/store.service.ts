import { Injectable } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { Capacitor } from '@capacitor/core';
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

  async remove(key: string): Promise<void> {
    await Preferences.remove({ key });
  }

  async keys(): Promise<string[]> {
    return (await Preferences.keys()).keys;
  }
}

/**
 * The same for secrets: in the phone's Keychain or Keystore. A browser has none and keeps them plainly; there each
 * window has its own, so that several people can be tried side by side, and a new one begins with the latest.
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
    // Android never says that it could not write. Without its key, what it wrote before can't be read any more.
    await SecureStorage.remove(key);
    await SecureStorage.set(key, value as Record<string, unknown>);
  }

  async remove(key: string): Promise<void> {
    this.window?.removeItem(key);
    await SecureStorage.remove(key);
  }
}
