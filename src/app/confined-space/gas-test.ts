import { effect, inject } from '@angular/core';
import { GASES, isTaken } from '../confined-work/gas';
import { type GasTest, readIn } from '../confined-work/gas-readings';
import type { AgtSegment } from '../confined-work/confined-space-work';
import { mergeValue } from '../core/merging';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import { OpenPermitService } from '../permits/open-permit';
import { sentParts } from './correction';

/**
 * The gas test that is entered over two steps: a new one, or the one that was `sent`, to be corrected.
 */
export function gasTest(): { entered: FormDraft<GasTest>; sent: () => AgtSegment | undefined } {
  const parts = sentParts();
  /** Without a second reading there is none: whoever takes that waits for it. */
  const sent = () => {
    const { form_segment_agt: test } = parts();
    return test && GASES.some(({ second }) => isTaken(test[second])) ? test : undefined;
  };
  const begin = (): GasTest => {
    const test = sent();
    return test ? { test } : { test: {}, isNew: true };
  };
  const entered = formDraft<GasTest>({
    form: 'gas-test',
    recordId: inject(OpenPermitService).record._id,
    fromRecord: begin,
    merge: mergeValue,
    compareBy: ({ test }) => readIn(test),
  });
  // A new test whose answer got lost is a recorded one as soon as the record has it.
  effect(() => {
    if (sent() && entered().isNew && !entered.isDirty()) entered.set(begin());
  });
  return { entered, sent };
}
