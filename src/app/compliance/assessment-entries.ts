import { type Signal, computed, effect, inject, signal } from '@angular/core';
import { keyOf } from '../core/key-of';
import { mergeFields, mergeValue, isEquivalent } from '../core/merging';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import type { Assessment } from './assessment';
import { OpenChecklistService } from './open-checklist';
import type { AssessmentToSave } from './checklist-record';

interface AssessmentEntriesOf<T> {
  form: string;
  /** The id of the checklist. */
  record: string;
  /** The assessment from the record, or the unanswered questions. */
  begin: () => T;
  /** The server has answers already. */
  isBegun: () => boolean;
  toSave: (entered: T) => AssessmentToSave;
  /** What else the user relies on: a change to it has to be seen before submitting. */
  state?: () => unknown;
  isNeverShown?: boolean;
  /** It can be saved without any change. */
  savesUntouched?: boolean;
}

export interface AssessmentEntries<T> {
  entries: FormDraft<T>;
  /** The request's body. */
  toSave(): AssessmentToSave;
  /** The server has answers already. */
  isBegun: () => boolean;
  /** It can be saved. */
  isChanged: Signal<boolean>;
}

/** The draft of an assessment, which can be saved several times before it is submitted. */
export function assessmentEntries<T extends Assessment>(
  options: AssessmentEntriesOf<T>,
): AssessmentEntries<T> {
  const { form, record, begin, isBegun, toSave, state, isNeverShown, savesUntouched } = options;
  const unsent = inject(FormDraftsService);
  const open = unsent.storageKey(`${form}-open`, record);
  const entered = formDraft<T>({
    form,
    recordId: record,
    fromRecord: () => withOpenItems(begin(), unsent.read<string[]>(open)?.value),
    merge: mergedByName,
    compareBy: toSave,
    dependsOn: state,
    isWriteOnly: isNeverShown,
  });
  inject(OpenChecklistService).watch(entered);
  const untouched = signal(savesUntouched ? entered() : undefined);
  const isStored = computed(() => isBegun() && !entered.isDirty());
  const openItems = computed(() => openItemsOf(entered()), { equal: isEquivalent });
  effect(() => {
    if (isStored()) unsent.write(open, { value: openItems() });
  });
  return {
    entries: entered,
    toSave: () => {
      untouched.set(undefined);
      return toSave(entered());
    },
    isBegun,
    isChanged: computed(() => entered() === untouched() || !isStored()),
  };
}

/**
 * Merges each item's answer, and each segment's remark and photos, into the questions as they are now. An item that is still
 * unanswered here never removes a colleague's answer.
 */
function mergedByName<T extends Assessment>(entered: T, known: T, now: T): T {
  const segments = now.segments.map((segment, place) => {
    const [own, old] = [entered, known].map((held) => heldOf(now.segments, place, held.segments));
    const items = segment.items.map((item, number) => {
      const [answer, before] = [own, old].map(({ items }) => heldOf(segment.items, number, items).answer);
      return { ...item, answer: mergeValue(answer ?? before, before, item.answer) };
    });
    return { ...mergeFields(own, old, segment), items };
  });
  return { ...mergeFields(entered, known, now), segments };
}

/** Finds the segment or item of the same name in another version; without one, returns the unanswered question. */
function heldOf<Named extends { name: string }>(asked: Named[], place: number, held: Named[]): Named {
  return held.find((_, other) => keyOf(held, other) === keyOf(asked, place)) ?? asked[place];
}

/** The server returns unanswered items as "N/A". Only this phone knows which of them are still `open`. */
function withOpenItems<T extends Assessment>(assessment: T, open: string[] = []): T {
  const isOpen = (segment: number, item: number) => open.includes(`${segment} ${item}`);
  const segments = assessment.segments.map((segment, place) => ({
    ...segment,
    items: segment.items.map((item, itemsPlace) =>
      item.answer === 'N/A' && isOpen(place, itemsPlace) ? { ...item, answer: undefined } : item,
    ),
  }));
  return { ...assessment, segments };
}

function openItemsOf({ segments }: Assessment): string[] {
  return segments.flatMap(({ items }, place) =>
    items.flatMap(({ answer }, itemsPlace) => (answer ? [] : `${place} ${itemsPlace}`)),
  );
}
