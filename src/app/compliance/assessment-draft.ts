import { type Signal, computed, effect, inject, signal } from '@angular/core';
import { keyOf } from '../core/key-of';
import { mergeFields, mergeValue, isEquivalent } from '../core/merging';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import type { Assessment } from './assessment';
import { OpenChecklistService } from './open-checklist';
import type { AssessmentToSave } from './checklist-record';

interface AssessmentDraftOptions<T> {
  form: string;
  /** The id of the checklist. */
  recordId: string;
  /** The assessment from the record, or the unanswered questions. */
  fromRecord: () => T;
  /** The server has answers already. */
  hasSavedAnswers: () => boolean;
  toSave: (assessment: T) => AssessmentToSave;
  /** What else the user relies on. If it changes, the user has to see that before submitting. */
  dependsOn?: () => unknown;
  /** The server never returns what was sent. */
  isWriteOnly?: boolean;
  /** It can be saved without any change. */
  canSaveUnchanged?: boolean;
}

export interface AssessmentDraft<T> {
  entries: FormDraft<T>;
  /** The request's body. */
  toSave(): AssessmentToSave;
  /** The server has answers already. */
  hasSavedAnswers: () => boolean;
  canSave: Signal<boolean>;
}

/** The draft of an assessment, which can be saved several times before it is submitted. */
export function assessmentDraft<T extends Assessment>(
  options: AssessmentDraftOptions<T>,
): AssessmentDraft<T> {
  const { form, recordId, fromRecord, hasSavedAnswers, toSave, dependsOn, isWriteOnly } = options;
  const formDrafts = inject(FormDraftsService);
  const openItemsKey = formDrafts.storageKey(`${form}-open`, recordId);
  const entries = formDraft<T>({
    form,
    recordId,
    fromRecord: () => withOpenItems(fromRecord(), formDrafts.read<string[]>(openItemsKey)?.value),
    merge: mergeAnswers,
    compareBy: toSave,
    dependsOn,
    isWriteOnly,
  });
  inject(OpenChecklistService).watch(entries);
  const unchanged = signal(options.canSaveUnchanged ? entries() : undefined);
  const isSaved = computed(() => hasSavedAnswers() && !entries.isDirty());
  const openItems = computed(() => openItemsOf(entries()), { equal: isEquivalent });
  effect(() => {
    if (isSaved()) formDrafts.write(openItemsKey, { value: openItems() });
  });
  return {
    entries,
    toSave: () => {
      unchanged.set(undefined);
      return toSave(entries());
    },
    hasSavedAnswers,
    canSave: computed(() => entries() === unchanged() || !isSaved()),
  };
}

/**
 * Merges each item's answer, and each segment's remark and photos, into the latest questions. An item that is still unanswered
 * on this phone never removes a colleague's answer.
 */
function mergeAnswers<T extends Assessment>(local: T, base: T, remote: T): T {
  const segments = remote.segments.map((segment, index) => {
    const [own, old] = [local, base].map((version) => findSame(remote.segments, index, version.segments));
    const items = segment.items.map((item, itemIndex) => {
      const [answer, before] = [own, old].map(
        ({ items }) => findSame(segment.items, itemIndex, items).answer,
      );
      return { ...item, answer: mergeValue(answer ?? before, before, item.answer) };
    });
    return { ...mergeFields(own, old, segment), items };
  });
  return { ...mergeFields(local, base, remote), segments };
}

/** Finds the segment or item of the same name in another version of the list. Without one, returns the unanswered question. */
function findSame<Named extends { name: string }>(questions: Named[], index: number, others: Named[]): Named {
  return others.find((_, other) => keyOf(others, other) === keyOf(questions, index)) ?? questions[index];
}

/** The server returns unanswered items as "N/A". Only this phone knows which of them are still `open`. */
function withOpenItems<T extends Assessment>(assessment: T, open: string[] = []): T {
  const isOpen = (segment: number, item: number) => open.includes(`${segment} ${item}`);
  const segments = assessment.segments.map((segment, index) => ({
    ...segment,
    items: segment.items.map((item, itemIndex) =>
      item.answer === 'N/A' && isOpen(index, itemIndex) ? { ...item, answer: undefined } : item,
    ),
  }));
  return { ...assessment, segments };
}

function openItemsOf({ segments }: Assessment): string[] {
  return segments.flatMap(({ items }, index) =>
    items.flatMap(({ answer }, itemIndex) => (answer ? [] : `${index} ${itemIndex}`)),
  );
}
