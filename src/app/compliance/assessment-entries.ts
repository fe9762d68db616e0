import { type Signal, computed, signal } from '@angular/core';
import { type Entries, entries } from '../core/ui/entries';
import type { Assessment } from './assessment';
import type { AssessmentToSave } from './checklist-record';

interface AssessmentEntriesOf<T> {
  form: string;
  /** The id of the checklist. */
  record: string;
  /** As it opens. */
  opened: T;
  /** The server has it so. */
  isSaved?: boolean;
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
  /** It is about to be sent: the server may hold it from now on, whatever answer comes. */
  sending(): void;
  /** The server has accepted it. */
  saved(): void;
}

/** What somebody enters about a work site, saves as often as he wants, and hands in at last. */
export function assessmentEntries<T extends Assessment>(
  options: AssessmentEntriesOf<T>,
): AssessmentEntries<T> {
  const { form, record, opened, isSaved, toSave, savesUntouched } = options;
  const entered = entries<T>({ form, record, stored: toSave(opened), begin: () => opened });

  const textOf = (assessment: T) => JSON.stringify(toSave(assessment));
  const accepted = signal(isSaved ? textOf(opened) : undefined);
  const untouched = signal(savesUntouched ? entered() : undefined);
  return {
    entries: entered,
    toSave: () => toSave(entered()),
    isChanged: computed(() => entered() === untouched() || textOf(entered()) !== accepted()),
    sending: () => entered.savingAs(toSave(entered())),
    saved: () => {
      accepted.set(textOf(entered()));
      untouched.set(undefined);
      entered.savedAs(toSave(entered()));
    },
  };
}
