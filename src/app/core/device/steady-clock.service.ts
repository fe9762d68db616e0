import { Injectable, inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { bestEffort } from '../api/timeouts';
import { StoreService } from './store.service';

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
const KEY = 'steady-clock';
/** What is asked for is among the latest. */
const MOST = 200;

/** A clock for time that has to pass: nobody can set it, and on a phone it goes on while that sleeps. */
@Injectable({ providedIn: 'root' })
export class SteadyClockService {
  private readonly store = inject(StoreService);
  /** What it said at some moments, each by the phone's own clock. */
  private readonly marked = this.readMarked();

  async now(): Promise<number> {
    return (await phoneClock.now()).milliseconds;
  }

  /** This moment by the phone's own clock. Its age is known from now on, whatever that clock is set to. */
  mark(): number {
    const moment = Date.now();
    // A browser's clock may stand still while the computer sleeps: what is old would look new.
    if (Capacitor.isNativePlatform()) void this.keep(moment);
    return moment;
  }

  /** How long ago a moment was; by the phone's own clock where nobody knows better. */
  async age(moment: number): Promise<number> {
    const then = (await this.marked).get(moment);
    const now = then && (await this.at(Date.now()));
    return now ? now - then : Math.abs(Date.now() - moment);
  }

  /** What it says at this moment, unless that is over when it answers. */
  private async at(moment: number): Promise<number | undefined> {
    const now = await bestEffort(this.now());
    return Math.abs(Date.now() - moment) < SOON ? now : undefined;
  }

  private async keep(moment: number): Promise<void> {
    const said = await this.at(moment);
    const marked = await this.marked;
    if (said === undefined) return;
    marked.set(moment, said);
    await this.store.set(KEY, [...marked].slice(-MOST)).catch(() => undefined);
  }

  /** Since an earlier run the phone may have been started anew: then the clock has, too. */
  private async readMarked(): Promise<Map<number, number>> {
    const kept = await this.store.get<[number, number][]>(KEY).catch(() => undefined);
    const now = kept && (await bestEffort(this.now()));
    return new Map(now ? kept.map(([moment, said]) => [moment, now - ageOf(moment, said, now)]) : []);
  }
}

/**
 * Either the phone has run all the time, or it was off in between, and by its own clock that was before its start. The
 * older answer counts. Where neither can be, its own clock was set meanwhile, and nobody knows.
 */
function ageOf(moment: number, said: number, now: number): number {
  const passed = Date.now() - moment;
  const age = Math.max(now - said, passed < now ? -1 : passed);
  return age < 0 ? Number.MAX_SAFE_INTEGER : age;
}
