import { Injectable } from '@angular/core';

/** Work of which only one may be under way, also where the same store is open in several windows of a browser. */
@Injectable({ providedIn: 'root' })
export class MutexService {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Does it once all earlier work of this name has ended, however that ended. */
  runExclusive<T>(name: string, work: () => Promise<T>): Promise<T> {
    // Phones have a single window, and the older ones no locks.
    const alone = async () => {
      const locks = globalThis.navigator?.locks as LockManager | undefined;
      return locks ? ((await locks.request(name, work)) as T) : work();
    };
    const turn = (this.last.get(name) ?? Promise.resolve()).then(alone, alone);
    this.last.set(name, turn);
    return turn;
  }
}
