import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { SteadyClockService } from './steady-clock.service';
import { StoreService } from './store.service';

const KEY = 'interruptedAt';
const HOUR = 3_600_000;

/**
 * When an Android phone is short of memory, it ends the client while the camera is open, and restarts it on the first screen.
 * This brings the user back to the previous screen.
 */
@Injectable({ providedIn: 'root' })
export class InterruptionService {
  private readonly clock = inject(SteadyClockService);
  private readonly router = inject(Router);
  private readonly store = inject(StoreService);
  private hasBegun = false;
  private open = 0;

  /** Whether the camera, the gallery or a file picker is in front of the client. */
  get isOpen(): boolean {
    return this.open > 0;
  }

  async during<T>(work: () => Promise<T>): Promise<T> {
    this.hasBegun = true;
    this.open++;
    const place = { address: this.router.url, at: this.clock.mark() };
    await this.store.set(KEY, place).catch(() => undefined);
    try {
      return await work();
    } finally {
      this.open--;
      await this.store.remove(KEY).catch(() => undefined);
    }
  }

  /** After a start: opens the screen on which the last run was interrupted, unless that was more than an hour ago. */
  async resume(): Promise<void> {
    const place = await this.store.get<{ address: string; at: number }>(KEY).catch(() => undefined);
    // The user may have opened the camera again before this is called.
    if (!place || this.hasBegun) return;
    await this.store.remove(KEY).catch(() => undefined);
    if (this.router.url !== '/landing' || (await this.clock.age(place.at)) > HOUR) return;
    await this.router.navigateByUrl(place.address, { replaceUrl: true });
  }
}
