import { Injectable, inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';

/** Blocks the browser's "Back" while an action runs, because the action may navigate when it ends. */
@Injectable({ providedIn: 'root' })
export class BackService {
  private running = 0;

  isBlocked(): boolean {
    return this.running > 0;
  }

  async blockDuring<T>(work: () => Promise<T>): Promise<T> {
    this.running++;
    try {
      return await work();
    } finally {
      this.running--;
    }
  }
}

/** The guard of all screens. `popstate` is the browser's "Back". */
export const unlessBackIsBlocked: CanActivateFn = () =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' || !inject(BackService).isBlocked();
