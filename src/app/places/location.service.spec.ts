/*
 * Checks the requests for one state and for the list of states, and the order in which the list is
 * returned.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient, testCalls } from '../../testing/calls';
import { LocationService } from './location.service';

testCalls(LocationService, [
  [(location) => location.getSelectedHighRiskDivision('s'), 'GET administrative-division/s'],
]);

// The server's list is reversed first, so that one already in order can't pass without the sort.
test('sorts the states by name', async () => {
  const { received, server } = await startClient();
  server.world.states.reverse();
  const names = (await TestBed.inject(LocationService).getHRStates()).map(({ name }) => name);
  expect(names.slice(0, 3)).toEqual(['Johor', 'Kedah', 'Kelantan']);
  expect(received()).toEqual(['GET administrative-division?type=state']);
});
