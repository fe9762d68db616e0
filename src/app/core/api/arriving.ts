import { type Signal, computed, signal } from '@angular/core';
import { same } from '../merging';
import { inTime } from './once';

/** Somebody may have to stop work: so long at most waits a record that is there for what belongs to it. */
const PATIENCE = 3000;

/** What has come so far. A part that can't be learnt is there, without a value. */
interface Arriving<Parts> extends Signal<Partial<Parts>> {
  /** All of it has come, or nobody waits for it any longer. */
  soon(): Promise<unknown>;
}

/**
 * What belongs to a record, asked for beside it, each part by its name. Nobody waits for a detail: the record is shown soon,
 * and whatever reads these follows them when they come.
 *
 *     const details = arriving({ rows: this.rowsOf(id) });
 *     const record = await reading;
 *     await details.soon();
 */
export function arriving<Parts extends object>(asked: {
  [Name in keyof Parts]: Promise<Parts[Name]>;
}): Arriving<Parts> {
  const known = signal<Partial<Parts>>({});
  const learn = async ([name, part]: [string, Promise<unknown>]) => {
    const detail = await part.catch(() => undefined);
    known.update((known) => ({ ...known, [name]: detail }));
  };
  const all = Promise.all(Object.entries<Promise<unknown>>(asked).map(learn));
  return Object.assign(known.asReadonly(), { soon: () => inTime(all, PATIENCE) });
}

/** A record with what belongs to it: each member stays the same reading, whatever else follows later. */
export function following<T extends object>(now: Signal<T>): T {
  const names = Object.keys(now()) as (keyof T)[];
  const members = names.map((name) => {
    return [name, { enumerable: true, get: computed(() => now()[name], { equal: same }) }];
  });
  return Object.defineProperties({}, Object.fromEntries(members) as PropertyDescriptorMap) as T;
}
