import { DestroyRef, inject } from '@angular/core';

/** Calls `tick` every minute, and whenever the user leaves the app or returns: no timer runs while a phone sleeps. */
export function everyMinute(tick: () => void): void {
  const timer = setInterval(tick, 60_000);
  globalThis.document?.addEventListener('visibilitychange', tick);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(timer);
    globalThis.document?.removeEventListener('visibilitychange', tick);
  });
}
