import { type Signal, computed, effect, inject, signal } from '@angular/core';
import { keyOf } from '../core/key-of';
import { merged, mergedAsOne, same } from '../core/merging';
import { UnsentService } from '../core/session/unsent.service';
import { type Entries, entries } from '../core/ui/entries';
import type { Assessment } from './assessment';
import { OpenChecklistService } from './open-checklist';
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
  isNeverShown?: boolean;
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
  const { form, record, begin, isBegun, toSave, state, isNeverShown, savesUntouched } = options;
  const unsent = inject(UnsentService);
  const open = unsent.keyOf(`${form}-open`, record);
  const entered = entries<T>({
    form,
    record,
    begin: () => withOpenItems(begin(), unsent.read<string[]>(open)?.entries),
    merge: mergedByName,
    says: toSave,
    state,
    isNeverShown,
  });
  inject(OpenChecklistService).watch(entered);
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
 * Each item's answer, and each segment's remark and photos, as whoever changed them has left them: the segments and items are
 * those that are asked now. Whoever hasn't answered takes nobody's answer away.
 */
function mergedByName<T extends Assessment>(entered: T, known: T, now: T): T {
  const segments = now.segments.map((segment, place) => {
    const [own, old] = [entered, known].map((held) => heldOf(now.segments, place, held.segments));
    const items = segment.items.map((item, number) => {
      const [answer, before] = [own, old].map(({ items }) => heldOf(segment.items, number, items).answer);
      return { ...item, answer: mergedAsOne(answer ?? before, before, item.answer) };
    });
    return { ...merged(own, old, segment), items };
  });
  return { ...merged(entered, known, now), segments };
}

/** What somebody has held of one that is asked. */
function heldOf<Named extends { name: string }>(asked: Named[], place: number, held: Named[]): Named {
  return held.find((_, other) => keyOf(held, other) === keyOf(asked, place)) ?? asked[place];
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
