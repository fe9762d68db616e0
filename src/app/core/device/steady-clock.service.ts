import { Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

/** The phone's own part is in `SteadyClockPlugin`, in both phone projects. */
interface SteadyClock {
  now(): Promise<{ milliseconds: number }>;
}

/** A browser measures from when the page was opened; later changes of its clock don't count. */
const browserClock: SteadyClock = {
  now: async () => ({ milliseconds: performance.timeOrigin + performance.now() }),
};
const phoneClock = registerPlugin<SteadyClock>('SteadyClock', { web: browserClock });

/** A clock for time that has to pass: nobody can set it, and on a phone it goes on while that sleeps. */
@Injectable({ providedIn: 'root' })
export class SteadyClockService {
  async now(): Promise<number> {
    return (await phoneClock.now()).milliseconds;
  }
}
