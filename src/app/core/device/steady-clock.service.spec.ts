import { Injector } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SteadyClockService } from './steady-clock.service';
import { StoreService } from './store.service';

const MINUTE = 60_000;
/** What the steady clock returns: how long the phone has been running. */
let steady: number;
let kept: Map<string, unknown>;
let clock: SteadyClockService;

const pass = (minutes: number) => {
  steady += minutes * MINUTE;
  set(minutes);
};
/** The user or the network sets the phone's own clock. */
const set = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);
/** The phone has ended the client, which starts again. */
const restart = async () => {
  await vi.advanceTimersByTimeAsync(0);
  const store = {
    get: async (key: string) => kept.get(key),
    set: async (key: string, value: unknown) => void kept.set(key, JSON.parse(JSON.stringify(value))),
  };
  const providers = [SteadyClockService, { provide: StoreService, useValue: store }];
  clock = Injector.create({ providers }).get(SteadyClockService);
  vi.spyOn(clock, 'now').mockImplementation(async () => steady);
  await vi.advanceTimersByTimeAsync(0);
};
/** The phone was off for a while. */
const switchOff = (minutes: number) => {
  set(minutes);
  steady = MINUTE;
  return restart();
};

async function mark(earlier?: number): Promise<number> {
  const moment = clock.mark(earlier);
  await vi.advanceTimersByTimeAsync(0);
  return moment;
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 8) });
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  steady = 500 * MINUTE;
  kept = new Map();
  await restart();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each<[age: number, why: string, happens: () => unknown]>([
  [40, 'the clock isn’t changed', () => pass(40)],
  [5, 'the clock was two hours slow and is corrected', () => (pass(5), set(120))],
  [70, 'the clock is set back', () => (pass(70), set(-60))],
  [70, 'the clock is set back and the client restarts', () => (pass(70), set(-120), restart())],
  [5, 'the clock is corrected and the client restarts', () => (pass(5), set(120), restart())],
  [70, 'the client restarts and the clock is set back', () => (pass(70), restart().then(() => set(-60)))],
  [30, 'the phone was off', async () => (pass(9), await switchOff(20), pass(1))],
  // The age is unknown, and counts as very old.
  [1e6, 'the phone was off, and its clock was set back', () => (pass(50), set(-120), switchOff(20))],
])('measures an age of %d minutes when %s', async (age, _, happens) => {
  const moment = await mark();
  await happens();
  const found = (await clock.age(moment)) / MINUTE;
  expect(Math.min(found, 1e6)).toBe(age);
});

test('measures the age of an earlier time, also if it is marked again after the clock was set', async () => {
  const moment = await mark(Date.now() - 30 * MINUTE);
  pass(10);
  set(-60);
  await mark(moment);
  expect(await clock.age(moment)).toBe(40 * MINUTE);
});

test('measures the full age if the phone sleeps while the clock is read, or can’t read it', async () => {
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    pass(90);
    return steady;
  });
  expect(await clock.age(await mark())).toBe(90 * MINUTE);

  const moment = await mark();
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    const reading = steady;
    pass(90);
    return reading;
  });
  expect(await clock.age(moment)).toBe(90 * MINUTE);

  vi.mocked(clock.now).mockRejectedValueOnce(new Error('The phone does not answer'));
  expect(await clock.age(moment)).toBe(90 * MINUTE);
});
