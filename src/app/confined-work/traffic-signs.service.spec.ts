import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient } from '../../testing/calls';
import { TrafficSignsService } from './traffic-signs.service';

test('a sign by its id', async () => {
  const { received } = await startClient();
  const signs = TestBed.inject(TrafficSignsService);
  const [, second] = await signs.getSigns();
  expect(await signs.getSign(second._id)).toEqual(second);
  expect(received()).toEqual(['GET traffic-control-sign', `GET traffic-control-sign/${second._id}`]);
});
