import { inject } from '@angular/core';
import { type GasTest, readIn } from '../confined-work/gas-readings';
import type { AgtSegment } from '../confined-work/record';
import { type Entries, entries } from '../core/ui/entries';
import { OpenPermitService } from '../permits/open-permit';
import { sentParts } from './correction';

/**
 * The gas test that is entered over two steps: a new one, or the one that was `sent`, to be corrected.
 */
export function gasTest(): { entered: Entries<GasTest>; sent: () => AgtSegment | undefined } {
  const parts = sentParts();
  const begin = (): GasTest => {
    const { form_segment_agt: test } = parts();
    return test ? { test } : { test: {}, isNew: true };
  };
  const entered = entries<GasTest>({
    form: 'gas-test',
    record: inject(OpenPermitService).record._id,
    begin,
    isWhole: true,
    says: ({ test }) => readIn(test),
  });
  const { form_segment_agt: sent } = parts();
  // A new test whose answer got lost is a recorded one by now.
  if (sent && entered().isNew && !entered.isChanged()) entered.set({ test: sent });
  return { entered, sent: () => sent };
}
