import { type Signal, effect, signal, untracked } from '@angular/core';

/** So many rows are asked about at a time: a browser has six connections to a server, and whoever taps needs some. */
const AT_ONCE = 4;

/**
 * What a list needs to know about each row beyond what the row says, by the row's id. It is asked for once the rows
 * are there; a row about which nothing can be learnt stays without. Whoever leaves the list, or loads it again, waits for
 * none of that: `ask` is given a signal by which it ends.
 */
export function detailsOf<Detail>(
  ids: () => string[] | undefined,
  ask: (id: string, signal: AbortSignal) => Promise<Detail>,
): Signal<ReadonlyMap<string, Detail>> {
  const details = signal<ReadonlyMap<string, Detail>>(new Map());
  effect((onCleanup) => {
    const waiting = new Set(ids()).values();
    const asking = new AbortController();
    onCleanup(() => asking.abort());

    const work = async () => {
      for (const id of waiting) {
        const detail = await ask(id, asking.signal).catch(() => undefined);
        if (asking.signal.aborted) return;
        if (detail !== undefined) details.update((known) => new Map(known).set(id, detail));
      }
    };
    untracked(() => {
      for (let worker = 0; worker < AT_ONCE; worker++) void work();
    });
  });
  return details.asReadonly();
}
