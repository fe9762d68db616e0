/*
 * Merges what two users have made of the same form. There are three versions: `base` is what both started from, `local` is
 * what this user has entered, and `remote` is what the server has now.
 *
 * Each field is taken from the user who changed it. If both did, the local one wins. Example:
 *
 *     base    { note: 'Pump on',  tools: ['rope'],           photo: A }
 *     local   { note: 'Pump off', tools: ['rope', 'ladder'], photo: A }
 *     remote  { note: 'Pump on',  tools: ['lamp'],           photo: B }
 *     merged  { note: 'Pump off', tools: ['lamp', 'ladder'], photo: B }
 */

/**
 * Whether two values mean the same. A server may leave out empty fields, return a list in another order, sign a photo's
 * address again, and store more or less beside a photo than the phone.
 */
export function isEquivalent(one: unknown, other: unknown): boolean {
  return normalized(one) === normalized(other);
}

/** Fields that hold the addresses of stored files: what follows a "?" there is a signature. */
const ADDRESSES = /url|image|photo/i;

/** A text that is the same for equivalent values. It is empty for empty ones. */
function normalized(value: unknown, field = ''): string {
  if (value === null || value === undefined || value === '') return '';
  if (typeof value === 'string') return JSON.stringify(ADDRESSES.test(field) ? value.split('?')[0] : value);
  if (typeof value !== 'object') return `${value as number}`;
  if ('url' in value) return normalized(value.url, 'url');
  const texts = Object.entries(value).flatMap(([name, part]) => {
    if (Array.isArray(value)) return normalized(part, field);
    const text = normalized(part, name);
    return text ? `${name}:${text}` : [];
  });
  return texts.length ? `[${texts.sort().join()}]` : '';
}

/** Whether a value has fields that can be merged one by one: a list or a photo has none. */
export function isForm(value: unknown): boolean {
  return typeof value === 'object' && !!value && !Array.isArray(value) && !('url' in value);
}

/** Merges a form field by field. What belongs together must be one field. */
export function mergeFields<T>(local: T, base: T, remote: T): T {
  if (![local, base, remote].every(isForm)) return mergeValue(local, base, remote);
  const names = Object.keys({ ...(remote as object), ...(local as object) }) as (keyof T)[];
  return Object.fromEntries(
    names.map((name) => [name, mergeValue(local[name], base[name], remote[name])]),
  ) as T;
}

/** Merges one value as a whole. A list keeps what either user has added, without what either has removed. */
export function mergeValue<T>(local: T, base: T, remote: T): T {
  if (isEquivalent(local, base)) return remote;
  const lists = [local, base, remote].map((list) => list ?? []);
  if (!lists.every(Array.isArray)) return local;
  const [own, old, current] = lists as ({ name?: string } | null)[][];
  const isIn = (list: unknown[], entry: unknown) => list.some((other) => isEquivalent(other, entry));
  const added = own.filter((entry) => !isIn(old, entry) && !isIn(current, entry));
  const changed = old.filter((entry) => !isIn(own, entry) && !isIn(current, entry));
  // If both users have changed the entry of a name, it must not be there twice.
  const isReplaced = (entry: (typeof own)[number]) =>
    !!entry?.name && [changed, added].every((list) => list.some((other) => other?.name === entry.name));
  const stays = (entry: (typeof own)[number]) => isIn(own, entry) || !(isIn(old, entry) || isReplaced(entry));
  return [...current.filter(stays), ...added] as T;
}
