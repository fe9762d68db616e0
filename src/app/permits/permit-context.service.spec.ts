/*
 * Checks that sections filled in for a permit survive a reload of it, but are emptied once another
 * is selected.
 */
import { expect, test } from 'vitest';
import { PermitContextService } from './permit-context.service';
import type { PermitRecord } from './permit-record';

test('what was prepared for one permit never reaches another', () => {
  const context = new PermitContextService();
  const open = (_id: string) => context.selectedActivePermit.set({ _id } as PermitRecord);
  open('first');
  context.agtPermit.set({ first_intake_methane: 2 });
  context.esPermitData.set({ welding_selected: true });

  // A new object with the same `_id`: the computed id stays equal, so nothing is reset.
  open('first'); // loaded again
  expect(context.agtPermit()).toEqual({ first_intake_methane: 2 });

  open('second');
  expect([context.agtPermit(), context.esPermitData()]).toEqual([{}, {}]);
});
