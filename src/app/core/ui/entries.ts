import { DestroyRef, type WritableSignal, inject, signal, untracked } from '@angular/core';
import { UnsentService } from '../session/unsent.service';
import { ToastsService } from './toasts.service';

interface EntriesOf<T> {
  /** Its name, and the id of the record that it is about. Two steps of one form have the same. */
  form: string;
  record: string;
  /** What the record holds now of what the form changes. A draft needs none: nobody else changes it. */
  stored?: unknown;
  /** The form as it opens for the first time. */
  begin: () => T;
}

/** The entries of a form; a signal like any other. */
export interface Entries<T> extends WritableSignal<T> {
  /** The server has them: the phone needs to keep them no longer. */
  sent(): void;
  /** The server has them, and the form stays open: what comes next is begun on what the record holds now. */
  savedAs(stored: unknown): void;
}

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
export function entries<T>({ form, record, stored, begin }: EntriesOf<T>): Entries<T> {
  const unsent = inject(UnsentService);
  const key = unsent.keyOf(form, record);
  let begunOn = JSON.stringify(stored ?? null);
  const kept = unsent.read<T>(key);
  if (kept && kept.begunOn !== begunOn) {
    unsent.remove(key);
    void inject(ToastsService).information('This was changed meanwhile. You see what is stored now.');
  }

  const value = signal(kept?.begunOn === begunOn ? kept.entries : begin());
  const show = value.set.bind(value);
  value.set = (entered) => {
    show(entered);
    unsent.write(key, begunOn, entered);
  };
  value.update = (change) => value.set(change(untracked(value)));

  const sent = () => unsent.remove(key);
  const savedAs = (stored: unknown) => {
    begunOn = JSON.stringify(stored ?? null);
    unsent.write(key, begunOn, untracked(value));
  };
  inject(DestroyRef).onDestroy(unsent.opened(sent));
  return Object.assign(value, { sent, savedAs });
}
