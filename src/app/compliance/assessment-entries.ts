import { type Signal, computed, effect, inject, signal } from '@angular/core';
import { merged, same } from '../core/merging';
import { UnsentService } from '../core/session/unsent.service';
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
  /** What else he has to have seen before he sends it. */
  state?: () => unknown;
  /** It can be saved as it opens. */
  savesUntouched?: boolean;
}

export interface AssessmentEntries<T> {
  entries: Entries<T>;
  /** As it is sent. */
  toSave(): AssessmentToSave;
  /** The server has answers already. */
  isBegun: () => boolean;
  /** It can be saved. */
  isChanged: Signal<boolean>;
}

/** What somebody enters about a work site, saves as often as he wants, and hands in at last. */
export function assessmentEntries<T extends Assessment>(
  options: AssessmentEntriesOf<T>,
): AssessmentEntries<T> {
  const { form, record, begin, isBegun, toSave, state, savesUntouched } = options;
  const unsent = inject(UnsentService);
  const open = unsent.keyOf(`${form}-open`, record);
  const entered = entries<T>({
    form,
    record,
    begin: () => withOpenItems(begin(), unsent.read<string[]>(open)?.entries),
    merge: (entered, began, now) => merged(asAsked(entered, now), asAsked(began, now), now),
    says: toSave,
    state,
  });
  const untouched = signal(savesUntouched ? entered() : undefined);
  const isStored = computed(() => isBegun() && !entered.isChanged());
  const openItems = computed(() => openItemsOf(entered()), { equal: same });
  effect(() => {
    if (isStored()) unsent.write(open, { entries: openItems() });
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
 * What isn't asked any more is nowhere; all else stands in the order in which it is asked now. An item that isn't answered
 * here takes nobody's answer away.
 */
function asAsked<T extends Assessment>(held: T, now: T): T {
  const segments = inOrderOf(now.segments, held.segments).map((segment, place) => ({
    ...segment,
    items: inOrderOf(now.segments[place].items, segment.items).map((item, number) => ({
      ...item,
      answer: item.answer ?? now.segments[place].items[number].answer,
    })),
  }));
  return { ...held, segments };
}

function inOrderOf<Named extends { name: string }>(now: Named[], held: Named[]): Named[] {
  return now.map((asked, place) => [held[place], ...held].find((one) => one?.name === asked.name) ?? asked);
}

/** What nobody has answered comes back as "N/A": only this phone can tell. */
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
