import { Injectable } from '@angular/core';

/** Runs tasks of the same name one at a time, also across the windows of a browser. */
@Injectable({ providedIn: 'root' })
export class MutexService {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Runs `work` once all earlier work of this name has ended, even if that has failed. */
  runExclusive<T>(name: string, work: () => Promise<T>): Promise<T> {
    // Phones have a single window, and older ones have no locks.
    const alone = async () => {
      const locks = globalThis.navigator?.locks as LockManager | undefined;
      return locks ? ((await locks.request(name, work)) as T) : work();
    };
    const turn = (this.last.get(name) ?? Promise.resolve()).then(alone, alone);
    this.last.set(name, turn);
    return turn;
  }
}
