/*
 * Loads the list of signs, then its second sign alone, and checks that both calls agree and which
 * requests they sent, in order. The service unwraps the single sign from a list.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient } from '../../testing/calls';
import { RajahService } from './traffic-signs.service';

test('loads a sign by its id', async () => {
  const { received } = await startClient();
  const signs = TestBed.inject(RajahService);
  const [, second] = await signs.getRajah();
  expect(await signs.getRajahById(second._id)).toEqual(second);
  expect(received()).toEqual(['GET traffic-control-sign', `GET traffic-control-sign/${second._id}`]);
});
