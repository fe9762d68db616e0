import { type Signal, computed, signal } from '@angular/core';
import { isEquivalent } from '../merging';
import { bestEffort } from './timeouts';

/** How long a record waits for related data before it is shown without it: the user may have to stop work. */
const RELATED_DATA_TIMEOUT = 3000;

/** The parts that have loaded so far. A part that has failed is there, with the value undefined. */
interface RelatedData<Parts> extends Signal<Partial<Parts>> {
  /** Resolves once all parts are there, or after a few seconds. */
  waitBriefly(): Promise<unknown>;
}

/**
 * Loads data that belongs to a record, each part by its name. The record is shown soon, and the screen updates as the parts
 * arrive.
 *
 *     const details = relatedData({ rows: this.rowsOf(id) });
 *     const record = await reading;
 *     await details.waitBriefly();
 */
export function relatedData<Parts extends object>(requests: {
  [Name in keyof Parts]: Promise<Parts[Name]>;
}): RelatedData<Parts> {
  const loaded = signal<Partial<Parts>>({});
  const load = async ([name, request]: [string, Promise<unknown>]) => {
    const part = await request.catch(() => undefined);
    loaded.update((before) => ({ ...before, [name]: part }));
  };
  const all = Promise.all(Object.entries<Promise<unknown>>(requests).map(load));
  return Object.assign(loaded.asReadonly(), {
    waitBriefly: () => bestEffort(all, RELATED_DATA_TIMEOUT),
  });
}

/**
 * Returns an object whose members always have the latest values in `current`. A signal that reads one of them is updated only if
 * that one changes.
 */
export function liveView<T extends object>(current: Signal<T>): T {
  const names = Object.keys(current()) as (keyof T)[];
  const members = names.map((name) => {
    return [name, { enumerable: true, get: computed(() => current()[name], { equal: isEquivalent }) }];
  });
  return Object.defineProperties({}, Object.fromEntries(members) as PropertyDescriptorMap) as T;
}
