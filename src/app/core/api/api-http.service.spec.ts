/*
 * Checks that `ApiHttpService` refuses a body with a photo's local address before anything goes
 * out, but lets the address through as `fileUrl` beside the uploaded photo's `serverUrl`.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient } from '../../../testing/calls';
import { ApiHttpService } from './api-http.service';

test('sends no local address of a photo, except as the place where the photo was on the phone', async () => {
  const { received } = await startClient();
  const api = TestBed.inject(ApiHttpService);
  const address = '/pending/1798020000000_1.jpg';
  await expect(api.post({ photos: [address] }, 'voc')).rejects.toThrow('not uploaded yet');
  expect(received()).toEqual([]);
  const images = [{ fileUrl: address, serverUrl: 'https://zuvo.example/1.jpg' }];
  // The answer doesn't matter here, only that the request went out unchanged.
  await api.post({ images }, 'voc').catch(() => undefined);
  expect(received()).toEqual(['POST voc', { images }]);
});
