import { Injectable, inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';

/** The browser's "Back" leads nowhere while an answer is awaited, which would pull the user on from wherever he went. */
@Injectable({ providedIn: 'root' })
export class BackService {
  private awaited = 0;

  isHeld(): boolean {
    return this.awaited > 0;
  }

  async heldDuring<T>(work: () => Promise<T>): Promise<T> {
    this.awaited++;
    try {
      return await work();
    } finally {
      this.awaited--;
    }
  }
}

/** Stands around all screens. */
export const unlessBackIsHeld: CanActivateFn = () =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' || !inject(BackService).isHeld();
