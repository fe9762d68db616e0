import { Injector } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SteadyClockService } from './steady-clock.service';
import { StoreService } from './store.service';

const MINUTE = 60_000;
/** What the clock says that nobody can set: so long the phone runs. */
let steady: number;
let kept: Map<string, unknown>;
let clock: SteadyClockService;

const pass = (minutes: number) => {
  steady += minutes * MINUTE;
  set(minutes);
};
/** Somebody, or the network, moves the phone's own clock. */
const set = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);
/** The phone has ended the client, and it begins anew. */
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

async function mark(): Promise<number> {
  const moment = clock.mark();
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
  [40, 'nobody touches the clock', () => pass(40)],
  [5, 'it was two hours slow and is put right', () => (pass(5), set(120))],
  [70, 'it is set back, and what is old would look new', () => (pass(70), set(-60))],
  [70, 'it is set back, and the client was ended', () => (pass(70), set(-120), restart())],
  [5, 'it is put right, and the client was ended', () => (pass(5), set(120), restart())],
  [70, 'it is set back after that', () => (pass(70), restart().then(() => set(-60)))],
  [30, 'the phone was off', async () => (pass(9), await switchOff(20), pass(1))],
  // Nobody knows: it counts as old.
  [1e6, 'the phone was off, and its clock was set back', () => (pass(50), set(-120), switchOff(20))],
])('a moment is %d minutes old when %s', async (age, _, happens) => {
  const moment = await mark();
  await happens();
  const found = (await clock.age(moment)) / MINUTE;
  expect(Math.min(found, 1e6)).toBe(age);
});

test('nothing looks newer after a sleep in the middle of a question', async () => {
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    pass(90);
    return steady;
  });
  expect(await clock.age(await mark())).toBe(90 * MINUTE);

  const moment = await mark();
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    const said = steady;
    pass(90);
    return said;
  });
  expect(await clock.age(moment)).toBe(90 * MINUTE);

  vi.mocked(clock.now).mockRejectedValueOnce(new Error('The phone does not answer'));
  expect(await clock.age(moment)).toBe(90 * MINUTE);
});
