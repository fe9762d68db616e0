import { type Signal, computed, inject, linkedSignal } from '@angular/core';
import { MinuteClockService } from '../device/minute-clock.service';

/**
 * A declaration that isn't stored. It has to be ticked again once what it is `about` has changed, or once it has expired.
 */
export function freshTick(about: () => unknown): Signal<boolean> & { set(isTicked: boolean): void } {
  const minuteClock = inject(MinuteClockService);
  const tickedAt = linkedSignal<unknown, number>({ source: about, computation: () => 0 });
  return Object.assign(
    computed(() => !minuteClock.isExpired(tickedAt())),
    { set: (isTicked: boolean) => tickedAt.set(isTicked ? Date.now() : 0) },
  );
}
