import { Injectable, inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { bestEffort } from '../api/timeouts';
import { StoreService } from './store.service';

/** Implemented by `SteadyClockPlugin` in both phone projects. */
interface SteadyClock {
  now(): Promise<{ milliseconds: number }>;
}

/** Measures from when the page was opened: later changes of the computer's clock don't count. */
const browserClock: SteadyClock = {
  now: async () => ({ milliseconds: performance.timeOrigin + performance.now() }),
};
const phoneClock = registerPlugin<SteadyClock>('SteadyClock', { web: browserClock });

/** In milliseconds. If a reading takes longer, the phone has slept meanwhile, or its clock was set: the reading is discarded. */
const MAX_DELAY = 5000;
const KEY = 'steady-clock';
/** How many readings are stored. Only the latest are needed. */
const MAX_READINGS = 200;

/** Measures how much time has passed, even if the phone's clock is set meanwhile, or the phone sleeps. */
@Injectable({ providedIn: 'root' })
export class SteadyClockService {
  private readonly store = inject(StoreService);
  /** Readings of the steady clock, by the time on the phone's own clock. */
  private readonly readings = this.loadReadings();

  async now(): Promise<number> {
    return (await phoneClock.now()).milliseconds;
  }

  /**
   * Returns a time on the phone's own clock, by default the current one. `age` can tell its age later, even if that clock is set
   * meanwhile.
   */
  mark(moment = Date.now()): number {
    // A browser's steady clock may stop while the computer sleeps, which would make old data look new.
    if (Capacitor.isNativePlatform()) void this.keep(moment);
    return moment;
  }

  /** Returns how long ago a marked time was. Without a reading, this relies on the phone's own clock. */
  async age(moment: number): Promise<number> {
    const then = (await this.readings).get(moment);
    const now = then && (await this.at(Date.now()));
    return now ? now - then : Math.abs(Date.now() - moment);
  }

  /** Reads the steady clock at this moment. Returns undefined if the response comes too late. */
  private async at(moment: number): Promise<number | undefined> {
    const now = await bestEffort(this.now());
    return Math.abs(Date.now() - moment) < MAX_DELAY ? now : undefined;
  }

  private async keep(moment: number): Promise<void> {
    const now = Date.now();
    const reading = await this.at(now);
    const readings = await this.readings;
    // The first reading stays: the phone's clock may have been set since.
    if (reading === undefined || readings.has(moment)) return;
    readings.set(moment, reading - (now - moment));
    await this.store.set(KEY, [...readings].slice(-MAX_READINGS)).catch(() => undefined);
  }

  /** Loads the readings of earlier runs. They are converted, because the steady clock begins at 0 when the phone starts. */
  private async loadReadings(): Promise<Map<number, number>> {
    const kept = await this.store.get<[number, number][]>(KEY).catch(() => undefined);
    const now = kept && (await bestEffort(this.now()));
    return new Map(now ? kept.map(([moment, reading]) => [moment, now - ageOf(moment, reading, now)]) : []);
  }
}

/**
 * The age of a reading from an earlier run. The steady clock shows it, unless that has restarted with the phone since: then the
 * difference is negative. The phone's own clock counts only if it shows more time than the phone has been running. The higher
 * age wins. If neither clock can tell, the data counts as very old.
 */
function ageOf(moment: number, reading: number, now: number): number {
  const passed = Date.now() - moment;
  const age = Math.max(now - reading, passed < now ? -1 : passed);
  return age < 0 ? Number.MAX_SAFE_INTEGER : age;
}
