// What a document store notes by itself, beside what it was told. None of it is anybody's change.

let count = 0;
const PART = 'part-';
const SIGNATURE = /(\/api\/files\/[^?]+)\?.*$/;

/**
 * A record as it is given back: each part has an id of its own, what is empty comes as null or not at all, and the
 * addresses of files are signed for this reading.
 */
export function asStored<T>(record: T): T {
  if (typeof record === 'string' && record.includes('/api/files/')) return `${record}?signed=${count}` as T;
  if (Array.isArray(record)) return record.map((part) => asStored(part)) as T;
  if (typeof record !== 'object' || record === null) return record;
  const members = Object.entries(record)
    // As one record has it, or another: told again, a story has the same gaps.
    .filter(([name, value]) => !isEmpty(value) || name.length % 2)
    .map(([name, value]) => [name, isEmpty(value) ? null : asStored(value)]);
  return { _id: PART + ++count, ...Object.fromEntries(members) };
}

/** For a world that begins: told again, a story reads the same. */
export const startCounting = () => void (count = 0);

/** What was joined from elsewhere comes in no order of its own. */
export const joined = <T>(list: T[]): T[] => (++count % 2 ? list : list.toReversed());

/** What is sent, without the ids and signatures that the store has given: a part that comes back is the same part. */
export function asSent<T>(record: T): T {
  if (typeof record === 'string') return record.replace(SIGNATURE, '$1') as T;
  if (Array.isArray(record)) return record.map((part) => asSent(part)) as T;
  if (typeof record !== 'object' || record === null) return record;
  const members = Object.entries(record).filter(
    ([name, value]) => name !== '_id' || !String(value).startsWith(PART),
  );
  return Object.fromEntries(members.map(([name, value]) => [name, asSent(value)])) as T;
}

/** With whatever somebody asks or does, his own record changes. */
export const lastActive = () => ++count;

function isEmpty(value: unknown): boolean {
  if (typeof value !== 'object') return value === '' || value === undefined;
  return value === null || !Object.keys(value).length;
}
