/*
 * Builds the demo records under two run ids and checks that the runs have no id or photo name in
 * common.
 */
import { expect, test } from 'vitest';
import { demoWorld } from '../world.ts';
import { demoChecklists } from './checklists.ts';
import { demoPermits } from './permits.ts';

test('gives no record or photo of one run an id of another', () => {
  const [before, after] = ['a', 'b'].map((runId) => {
    const world = { ...demoWorld(), runId };
    // Files that exist before the demo runs belong to no run, so they are left out below.
    const shared = new Set(world.files.keys());
    demoPermits(world);
    demoChecklists(world);
    const { permits, changes, checklists, siteChecklists, files } = world;
    const records = [...permits, ...changes, ...checklists, ...siteChecklists];
    const photos = [...files.keys()].filter((name) => !shared.has(name));
    return new Set([...records.map(({ _id }) => _id), ...photos]);
  });
  // Two empty sets would pass the next check too.
  expect(before.size).toBeGreaterThan(100);
  expect(after.intersection(before)).toEqual(new Set());
});
