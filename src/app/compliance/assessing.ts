import { type Signal, computed, signal } from '@angular/core';
import { type Entries, entries } from '../core/ui/entries';
import type { Assessment } from './assessment';
import type { AssessmentToSave } from './checklist-cm.service';
import type { CmAssessment, CmChecklistRecord } from './checklist-record';

interface Assessing<T> {
  form: string;
  record: CmChecklistRecord;
  /** What the server has of it. */
  stored: (record: CmChecklistRecord) => CmAssessment | null | undefined;
  begin: () => T;
  toSave: (entered: T) => AssessmentToSave;
  /** It can be saved as it opens. */
  savesUntouched?: boolean;
}

export interface Entered<T> {
  entries: Entries<T>;
  /** As it is sent. */
  toSave(): AssessmentToSave;
  /** The server lacks something of it. */
  isChanged: Signal<boolean>;
  /** It is about to be sent: the server may hold it from now on, whatever answer comes. */
  sending(): void;
  /** The server has accepted it. */
  saved(): void;
}

/** What somebody enters about a work site, saves as often as he wants, and hands in at last. */
export function assessing<T extends Assessment>(options: Assessing<T>): Entered<T> {
  const { form, record, begin, toSave, savesUntouched } = options;
  const opened = begin();
  const entered = entries<T>({ form, record: record._id, stored: toSave(opened), begin: () => opened });

  const textOf = (assessment: T) => JSON.stringify(toSave(assessment));
  const accepted = signal(options.stored(record)?.assessment?.length ? textOf(opened) : undefined);
  const untouched = signal(savesUntouched ? entered() : undefined);
  return {
    entries: entered,
    toSave: () => toSave(entered()),
    isChanged: computed(() => entered() === untouched() || textOf(entered()) !== accepted()),
    sending: () => entered.savedAs(toSave(entered()), false),
    saved: () => {
      accepted.set(textOf(entered()));
      untouched.set(undefined);
      entered.savedAs(toSave(entered()));
    },
  };
}
