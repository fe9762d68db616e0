import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { inTime } from '../api/once';

/** The phone's own part is in `SteadyClockPlugin`, in both phone projects. */
interface SteadyClock {
  now(): Promise<{ milliseconds: number }>;
}

/** A browser measures from when the page was opened; later changes of its clock don't count. */
const browserClock: SteadyClock = {
  now: async () => ({ milliseconds: performance.timeOrigin + performance.now() }),
};
const phoneClock = registerPlugin<SteadyClock>('SteadyClock', { web: browserClock });

/** So soon it answers, in milliseconds. A phone that takes longer has slept in between, or its own clock was set. */
const SOON = 5000;

/** A clock for time that has to pass: nobody can set it, and on a phone it goes on while that sleeps. */
@Injectable({ providedIn: 'root' })
export class SteadyClockService {
  /** What it said at some moments, each by the phone's own clock. They are never kept: a phone that was off begins anew. */
  private readonly marked = new Map<number, number>();

  async now(): Promise<number> {
    return (await phoneClock.now()).milliseconds;
  }

  /** This moment by the phone's own clock. As long as the client runs its age is known, whatever that clock is set to. */
  mark(): number {
    const moment = Date.now();
    // A browser's clock may stand still while the computer sleeps: what is old would look new.
    if (Capacitor.isNativePlatform()) {
      void this.at(moment).then((said) => said !== undefined && this.marked.set(moment, said));
    }
    return moment;
  }

  /** How long ago a moment was; by the phone's own clock where nobody knows better. */
  async age(moment: number): Promise<number> {
    const then = this.marked.get(moment);
    const passed = then && ((await this.at(Date.now())) ?? 0) - then;
    return passed && passed > 0 ? passed : Math.abs(Date.now() - moment);
  }

  /** What it says at this moment, unless that is over when it answers. */
  private async at(moment: number): Promise<number | undefined> {
    const now = await inTime(this.now());
    return Math.abs(Date.now() - moment) < SOON ? now : undefined;
  }
}
