import { inject } from '@angular/core';
import type { GasTest } from '../confined-work/gas-readings';
import { type AgtSegment, partsOf } from '../confined-work/record';
import { type Entries, entries } from '../core/ui/entries';
import { OpenPermitService } from '../permits/open-permit';
import { isOwnCorrection } from './correction';

/**
 * The gas test that is entered over two steps: a new one, or the one that was `sent`, to be corrected.
 */
export function gasTest(): { entered: Entries<GasTest>; sent?: AgtSegment } {
  const open = inject(OpenPermitService);
  const isCorrection = isOwnCorrection();
  const sent = () => (isCorrection ? partsOf(open.record).form_segment_agt : undefined);
  const entered = entries<GasTest>({
    form: 'gas-test',
    record: open.record._id,
    begin: () => ({ test: sent() ?? {} }),
    isWhole: true,
  });
  return { entered, sent: sent() };
}
