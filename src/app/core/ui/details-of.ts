import { DestroyRef, effect, inject, signal, untracked } from '@angular/core';

/** How many requests run at a time: a browser has six connections to a server, and the user's taps need some. */
const AT_ONCE = 4;

/**
 * Loads further details about the rows that are `wanted` now, and aborts requests for others. Returns a function that gives
 * a row's details: undefined until they have loaded.
 *
 * A reloaded list has new row objects: their details are loaded again once they are wanted. Until then, a row of the same
 * `version` keeps its details.
 */
export function detailsOf<Row, Details>(
  wanted: () => readonly Row[],
  load: (row: Row, signal: AbortSignal) => Promise<Details>,
  version: (row: Row) => unknown = (row) => row,
): (row: Row) => Details | undefined {
  /** By version, with the row object for which they were loaded. */
  const known = signal<ReadonlyMap<unknown, { row: Row; details?: Details }>>(new Map());
  const requests = new Map<Row, AbortController>();

  const start = async (row: Row) => {
    const request = new AbortController();
    requests.set(row, request);
    const details = await load(row, request.signal).catch(() => undefined);
    if (request.signal.aborted) return;
    requests.delete(row);
    known.update((before) => new Map(before).set(version(row), { row, details }));
  };

  effect(() => {
    const rows = [...new Set(wanted())];
    for (const [row, request] of requests) {
      if (rows.includes(row)) continue;
      request.abort();
      requests.delete(row);
    }
    const missing = rows.filter((row) => known().get(version(row))?.row !== row && !requests.has(row));
    untracked(() => missing.slice(0, AT_ONCE - requests.size).forEach((row) => void start(row)));
  });
  inject(DestroyRef).onDestroy(() => requests.forEach((request) => request.abort()));
  return (row) => known().get(version(row))?.details;
}
