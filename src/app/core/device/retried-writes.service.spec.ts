import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { startClient } from '../../../testing/calls';
import { RetriedWritesService } from './retried-writes.service';

const MINUTE = 60_000;

test('counts a write as failed until it has succeeded, and never repeats it after a later one', async () => {
  await startClient();
  vi.useFakeTimers();
  const writes = TestBed.inject(RetriedWritesService);
  const { promise, reject } = Promise.withResolvers<void>();
  const old = vi.fn().mockRejectedValueOnce(new Error('Full')).mockReturnValueOnce(promise);
  expect(await writes.persist('note', old)).toBe(false);

  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(old).toHaveBeenCalledTimes(2);
  expect(writes.hasFailed).toBe(true);
  expect(await writes.persist('note', async () => undefined)).toBe(true);
  reject(new Error('Full'));
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(old).toHaveBeenCalledTimes(2);
  expect(writes.hasFailed).toBe(false);
});
