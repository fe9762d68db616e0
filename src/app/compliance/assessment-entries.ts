import { type Signal, computed, signal } from '@angular/core';
import { type Entries, entries } from '../core/ui/entries';
import type { Assessment } from './assessment';
import type { AssessmentToSave } from './checklist-record';

interface AssessmentEntriesOf<T> {
  form: string;
  /** The id of the checklist. */
  record: string;
  /** As the server has it, or as it is asked for. */
  begin: () => T;
  /** The server has answers already. */
  isBegun: () => boolean;
  toSave: (entered: T) => AssessmentToSave;
  /** It can be saved as it opens. */
  savesUntouched?: boolean;
}

export interface AssessmentEntries<T> {
  entries: Entries<T>;
  /** As it is sent. */
  toSave(): AssessmentToSave;
  /** The server lacks something of it. */
  isChanged: Signal<boolean>;
}

/** What somebody enters about a work site, saves as often as he wants, and hands in at last. */
export function assessmentEntries<T extends Assessment>(
  options: AssessmentEntriesOf<T>,
): AssessmentEntries<T> {
  const { form, record, begin, isBegun, toSave, savesUntouched } = options;
  // What nobody has answered comes back as "N/A".
  const entered = entries<T>({ form, record, begin, told: toSave });
  const untouched = signal(savesUntouched ? entered() : undefined);
  return {
    entries: entered,
    toSave: () => toSave(entered()),
    isChanged: computed(() => entered() === untouched() || !isBegun() || entered.isChanged()),
  };
}
