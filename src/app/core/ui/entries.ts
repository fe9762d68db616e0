import { DestroyRef, type WritableSignal, inject, signal, untracked } from '@angular/core';
import { UnsentService } from '../session/unsent.service';
import { ToastsService } from './toasts.service';

interface EntriesOf<T> {
  /** Its name, and the id of the record that it is about. Two steps of one form have the same. */
  form: string;
  record: string;
  /** What the record holds now of what the form changes. A draft needs none: nobody else changes it. */
  stored?: unknown;
  /** Whoever has the phone goes on with it: it goes from hand to hand. */
  isAnybodys?: boolean;
  /** The form as it opens for the first time. */
  begin: () => T;
}

/** The entries of a form; a signal like any other. */
export interface Entries<T> extends WritableSignal<T> {
  /** The server has them: the phone needs to keep them no longer. */
  sent(): void;
  /** The form stays open after a save: the record holds `stored` now. */
  savedAs(stored: unknown): void;
  /**
   * Such a save is about to be sent: the record may hold `stored` from now on, also where it is refused half-way or its
   * answer gets lost. What is entered next outlives that.
   */
  savingAs(stored: unknown): void;
}

/** How the form looked when it was saved, which may tell more than the record that came of it. */
interface Save<T> {
  record: string;
  entries: T;
}
const MOST_SAVES = 3;

/**
 * What is entered in a form. The phone keeps every change for this person and this record until it was sent: a page that
 * is dropped while the camera is open, an ended session or somebody else's sign-in cost nothing. Where the record has
 * changed since, it shows what the record holds, and says so.
 *
 *     protected readonly test = entries({
 *       form: 'gas-test',
 *       record: this.permit._id,
 *       stored: partsOf(this.permit).form_segment_agt,
 *       begin: () => ({}),
 *     });
 */
export function entries<T>({ form, record, stored, isAnybodys, begin }: EntriesOf<T>): Entries<T> {
  const unsent = inject(UnsentService);
  const key = unsent.keyOf(form, record, isAnybodys);
  const savesKey = unsent.keyOf(`saved ${form}`, record, isAnybodys);
  let begunOn = JSON.stringify(stored ?? null);
  let saves = unsent.read<Save<T>[]>(savesKey)?.entries ?? [];
  const save = saves.find(({ record }) => record === begunOn);
  const kept = unsent.read<T>(key);
  const isCurrent = kept?.begunOn === begunOn || !!save;
  if (kept && !isCurrent) {
    unsent.remove(key);
    void inject(ToastsService).information('This was changed meanwhile. You see what is stored now.');
  }

  const value = signal(kept && isCurrent ? kept.entries : save ? save.entries : begin());
  const show = value.set.bind(value);
  value.set = (entered) => {
    show(entered);
    unsent.write(key, begunOn, entered);
  };
  value.update = (change) => value.set(change(untracked(value)));

  const giveUp = () => unsent.remove(key);
  const sent = () => {
    unsent.remove(key);
    unsent.remove(savesKey);
  };
  const keepWith = (known: Save<T>[]) => {
    saves = known;
    unsent.write(savesKey, '', saves);
    unsent.write(key, begunOn, untracked(value));
  };
  const saveAs = (stored: unknown) => ({ record: JSON.stringify(stored ?? null), entries: untracked(value) });
  const savingAs = (stored: unknown) => keepWith([...saves, saveAs(stored)].slice(-MOST_SAVES));
  const savedAs = (stored: unknown) => {
    const save = saveAs(stored);
    begunOn = save.record;
    keepWith([save]);
  };
  inject(DestroyRef).onDestroy(unsent.opened(giveUp));
  return Object.assign(value, { sent, savedAs, savingAs });
}
