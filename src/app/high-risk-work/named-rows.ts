import { isEquivalent } from '../core/merging';
import type { NamedItem } from './work-form';

/** A named item on screen. It has the same key for as long as it is there. */
export interface NamedRow {
  key: number;
  item: NamedItem;
}

/**
 * How to recognise an item in the changed form, the surest way first. The user can change both its name and its photo, and the
 * photo's address changes with the upload, but never all at once.
 */
const MATCHES: ((one: NamedItem, other: NamedItem) => boolean)[] = [
  Object.is,
  isEquivalent,
  (one, other) => one.name === other.name || isEquivalent(one.photo, other.photo),
];

let lastKey = 0;

/** Returns the rows of these items. Those that are in `rows` already keep their keys. */
export function updateRows(rows: NamedRow[], items: NamedItem[]): NamedRow[] {
  const unmatched = [...rows];
  const keys = new Map<NamedItem, number>();
  for (const matches of MATCHES) {
    for (const item of items.filter((item) => !keys.has(item))) {
      const index = unmatched.findIndex((row) => matches(row.item, item));
      if (index >= 0) keys.set(item, unmatched.splice(index, 1)[0].key);
    }
  }
  return items.map((item) => ({ item, key: keys.get(item) ?? ++lastKey }));
}
