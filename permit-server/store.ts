// Imitates a document store, which returns records slightly different from what was sent: with ids, signed addresses, missing
// or reordered values. The client must not take that for another user's change.

let count = 0;
const PART = 'part-';
const SIGNATURE = /(\/api\/files\/[^?]+)\?.*$/;

/**
 * Returns a record as the store would: each part has an id, empty values are null or missing, and the addresses of files have a
 * new signature.
 */
export function asStored<T>(record: T): T {
  if (typeof record === 'string' && record.includes('/api/files/')) return `${record}?signed=${count}` as T;
  if (Array.isArray(record)) return record.map((part) => asStored(part)) as T;
  if (typeof record !== 'object' || record === null) return record;
  const members = Object.entries(record)
    // Whether an empty value is null or missing depends only on its name, so that random stories can be repeated.
    .filter(([name, value]) => !isEmpty(value) || name.length % 2)
    .map(([name, value]) => [name, isEmpty(value) ? null : asStored(value)]);
  return { _id: PART + ++count, ...Object.fromEntries(members) };
}

/** Restarts the counter for a new world, so that a repeated random story gets the same ids. */
export const startCounting = () => void (count = 0);

/** Returns data that is joined from other records. Its order changes, as the server guarantees none. */
export const joined = <T>(list: T[]): T[] => (++count % 2 ? list : list.toReversed());

/** Removes the ids and signatures that the store has added, so that a part that is sent back equals the stored one. */
export function asSent<T>(record: T): T {
  if (typeof record === 'string') return record.replace(SIGNATURE, '$1') as T;
  if (Array.isArray(record)) return record.map((part) => asSent(part)) as T;
  if (typeof record !== 'object' || record === null) return record;
  const members = Object.entries(record).filter(
    ([name, value]) => name !== '_id' || !String(value).startsWith(PART),
  );
  return Object.fromEntries(members.map(([name, value]) => [name, asSent(value)])) as T;
}

/** Differs at each reading, like the time of a user's last activity. */
export const lastActive = () => ++count;

function isEmpty(value: unknown): boolean {
  if (typeof value !== 'object') return value === '' || value === undefined;
  return value === null || !Object.keys(value).length;
}
