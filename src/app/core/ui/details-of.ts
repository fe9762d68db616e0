import { type Signal, effect, signal, untracked } from '@angular/core';

/** So many rows are asked about at a time. */
const AT_ONCE = 6;

/**
 * What a list needs to know about each row beyond what the row says, by the row's id. It is asked for once the rows
 * are there; a row about which nothing can be learnt stays without.
 */
export function detailsOf<Detail>(
  ids: () => string[] | undefined,
  ask: (id: string) => Promise<Detail>,
): Signal<ReadonlyMap<string, Detail>> {
  const details = signal<ReadonlyMap<string, Detail>>(new Map());
  effect((onCleanup) => {
    const waiting = new Set(ids()).values();
    let overtaken = false;
    onCleanup(() => (overtaken = true));

    const work = async () => {
      for (const id of waiting) {
        const detail = await ask(id).catch(() => undefined);
        if (overtaken) return;
        if (detail !== undefined) details.update((known) => new Map(known).set(id, detail));
      }
    };
    untracked(() => {
      for (let worker = 0; worker < AT_ONCE; worker++) void work();
    });
  });
  return details.asReadonly();
}
