import { effect, inject } from '@angular/core';
import { GASES, isTaken } from '../confined-work/gas';
import { type GasTest, readIn } from '../confined-work/gas-readings';
import type { AgtSegment } from '../confined-work/confined-space-work';
import { mergeValue } from '../core/merging';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import { OpenPermitService } from '../permits/open-permit';
import { sentParts } from './correction';

/** The draft of a gas test, which two steps share. It is a new test, or a correction of the one that was `sent`. */
export function gasTest(): { draft: FormDraft<GasTest>; sent: () => AgtSegment | undefined } {
  const parts = sentParts();
  /** A recorded test without a second reading doesn't count: in a new test, that reading is locked until the wait is over. */
  const sent = () => {
    const { form_segment_agt: test } = parts();
    return test && GASES.some(({ second }) => isTaken(test[second])) ? test : undefined;
  };
  const fromRecord = (): GasTest => {
    const test = sent();
    return test ? { test } : { test: {}, isNew: true };
  };
  const draft = formDraft<GasTest>({
    form: 'gas-test',
    recordId: inject(OpenPermitService).record._id,
    fromRecord,
    merge: mergeValue,
    compareBy: ({ test }) => readIn(test),
  });
  // The response to a new test may be lost. Once the record has the test, the draft becomes a correction of it.
  effect(() => {
    if (sent() && draft().isNew && !draft.isDirty()) draft.set(fromRecord());
  });
  return { draft, sent };
}
