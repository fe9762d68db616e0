import { inject } from '@angular/core';
import type { GasTest } from '../confined-work/gas-readings.component';
import { type AgtSegment, partsOf } from '../confined-work/record';
import { type Entries, entries } from '../core/ui/entries';
import { OpenPermitService } from '../permits/open-permit';

/**
 * The gas test that is entered over two steps: a new one, or with `isCorrection` the one that was sent, to be corrected.
 */
export function gasTest(isCorrection: boolean): { entered: Entries<GasTest>; sent?: AgtSegment } {
  const permit = inject(OpenPermitService).record;
  const stored = partsOf(permit).form_segment_agt;
  const sent = isCorrection ? stored : undefined;
  const entered = entries<GasTest>({
    form: sent ? 'gas-test-correction' : 'gas-test',
    record: permit._id,
    stored,
    begin: () => ({ test: sent ?? {} }),
  });
  return { entered, sent };
}
