import { Injectable } from '@angular/core';
import { everyMinute } from './every-minute';

/** Writes to the phone's storage, and retries what has failed: a full phone may have room later. */
@Injectable({ providedIn: 'root' })
export class RetriedWritesService {
  /** The writes that have failed, by key. */
  private readonly failed = new Map<string, () => Promise<void>>();

  constructor() {
    everyMinute(() => {
      for (const [key, write] of this.failed) void this.persist(key, write);
    });
  }

  /** Whether a write has failed, and hasn't been retried since. */
  get hasFailed(): boolean {
    return this.failed.size > 0;
  }

  /**
   * Runs `write` now, and again each minute if it fails, unless a later write with the same key takes its place. Resolves to
   * whether it has succeeded now.
   */
  async persist(key: string, write: () => Promise<void>): Promise<boolean> {
    // While it is retried, it still counts as failed.
    const isRetry = this.failed.get(key) === write;
    if (!isRetry) this.failed.delete(key);
    try {
      await write();
      if (this.failed.get(key) === write) this.failed.delete(key);
      return true;
    } catch {
      if (!isRetry) this.failed.set(key, write);
      return false;
    }
  }
}
