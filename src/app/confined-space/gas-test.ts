import { inject } from '@angular/core';
import { type GasTest, asMeasured } from '../confined-work/gas-readings';
import type { AgtSegment } from '../confined-work/record';
import { unmixed } from '../core/merging';
import { type Entries, entries } from '../core/ui/entries';
import { OpenPermitService } from '../permits/open-permit';
import { sentParts } from './correction';

/**
 * The gas test that is entered over two steps: a new one, or the one that was `sent`, to be corrected.
 */
export function gasTest(): { entered: Entries<GasTest>; sent: () => AgtSegment | undefined } {
  const parts = sentParts();
  const entered = entries<GasTest>({
    form: 'gas-test',
    record: inject(OpenPermitService).record._id,
    begin: () => ({ test: parts().form_segment_agt ?? {} }),
    merge: unmixed,
    told: ({ test }) => asMeasured(test),
  });
  const { form_segment_agt: sent } = parts();
  return { entered, sent: () => sent };
}
