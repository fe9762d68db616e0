import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { StoreService } from './store.service';

const KEY = 'interruptedAt';
const HOUR = 3_600_000;

/**
 * An Android phone that is short of memory ends the client while the camera is in front of it; it then begins at its
 * first screen. This brings the user back to where he stood.
 */
@Injectable({ providedIn: 'root' })
export class InterruptionService {
  private readonly router = inject(Router);
  private readonly store = inject(StoreService);
  private readonly begun = Date.now();

  async during<T>(work: () => Promise<T>): Promise<T> {
    const place = { address: this.router.url, at: Date.now() };
    await this.store.set(KEY, place).catch(() => undefined);
    try {
      return await work();
    } finally {
      await this.store.remove(KEY).catch(() => undefined);
    }
  }

  /** After a start: goes back there if the last run ended so. */
  async resume(): Promise<void> {
    const place = await this.store.get<{ address: string; at: number }>(KEY).catch(() => undefined);
    // The camera may be open again before this run has come so far.
    if (!place || place.at >= this.begun) return;
    await this.store.remove(KEY).catch(() => undefined);
    if (this.router.url !== '/landing' || Date.now() - place.at > HOUR) return;
    await this.router.navigateByUrl(place.address, { replaceUrl: true });
  }
}
