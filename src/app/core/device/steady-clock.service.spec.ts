import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SteadyClockService } from './steady-clock.service';

const MINUTE = 60_000;
/** What the clock says that nobody can set. */
let steady: number;

const pass = (minutes: number) => {
  steady += minutes * MINUTE;
  set(minutes);
};
/** Somebody, or the network, moves the phone's own clock. */
const set = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);

async function mark(clock: SteadyClockService): Promise<number> {
  const moment = clock.mark();
  await vi.advanceTimersByTimeAsync(0);
  return moment;
}

function startPhone(): SteadyClockService {
  const clock = new SteadyClockService();
  vi.spyOn(clock, 'now').mockImplementation(async () => steady);
  return clock;
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 8) });
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  steady = 500 * MINUTE;
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each<[why: string, passed: number, moved: number]>([
  ['nobody touches the clock', 40, 0],
  ['it was two hours slow and is put right', 5, 120],
  ['it is set back, and what is old would look new', 70, -60],
])('a moment has its age when %s', async (_, passed, moved) => {
  const clock = startPhone();
  const moment = await mark(clock);
  pass(passed);
  set(moved);
  expect(await clock.age(moment)).toBe(passed * MINUTE);
});

test('nothing looks newer after a sleep in the middle of a question, or after a start', async () => {
  const clock = startPhone();
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    pass(90);
    return steady;
  });
  expect(await clock.age(await mark(clock))).toBe(90 * MINUTE);

  const moment = await mark(clock);
  vi.mocked(clock.now).mockImplementationOnce(async () => {
    const said = steady;
    pass(90);
    return said;
  });
  expect(await clock.age(moment)).toBe(90 * MINUTE);

  vi.mocked(clock.now).mockRejectedValueOnce(new Error('The phone does not answer'));
  expect(await clock.age(moment)).toBe(90 * MINUTE);

  // The phone was off for a day, and counts from zero.
  steady = MINUTE;
  set(1440);
  expect(await startPhone().age(moment)).toBe((90 + 1440) * MINUTE);
});
