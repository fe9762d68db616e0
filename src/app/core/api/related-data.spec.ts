import { expect, onTestFinished, test, vi } from 'vitest';
import { relatedData } from './related-data';

test('shows the parts that have loaded while others hang or fail, and adds late ones', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const late = Promise.withResolvers<string>();
  const details = relatedData({
    name: Promise.resolve('Aminah'),
    rows: late.promise,
    face: Promise.reject<string>(new Error('Gone')),
  });
  const shown = details.waitBriefly();
  await vi.advanceTimersByTimeAsync(5000);
  await shown;
  expect(details()).toEqual({ name: 'Aminah', face: undefined });

  late.resolve('two');
  await vi.advanceTimersByTimeAsync(0);
  expect(details().rows).toBe('two');
});
