/**
 * Whether two values say the same: a server may leave out what is empty, join a list in another order, sign a photo's
 * address anew, and keep less beside it than the phone that took it, or more.
 */
export function same(one: unknown, other: unknown): boolean {
  return said(one) === said(other);
}

/** Members that hold the addresses of stored files: what follows a "?" there is a signature. */
const ADDRESSES = /url|image|photo/i;

/** As text; empty where it says nothing. */
function said(value: unknown, member = ''): string {
  if (value === null || value === undefined || value === '') return '';
  if (typeof value === 'string') return JSON.stringify(ADDRESSES.test(member) ? value.split('?')[0] : value);
  if (typeof value !== 'object') return `${value as number}`;
  if ('url' in value) return said(value.url, 'url');
  const texts = Object.entries(value).flatMap(([name, part]) => {
    if (Array.isArray(value)) return said(part, member);
    const text = said(part, name);
    return text ? `${name}:${text}` : [];
  });
  return texts.length ? `[${texts.sort().join()}]` : '';
}

/** Fields by their names: no list, and no photo. */
export function isForm(value: unknown): boolean {
  return typeof value === 'object' && !!value && !Array.isArray(value) && !('url' in value);
}

/**
 * What two people have made of a form that both began as `known`: each member as whoever changed it has left it. What
 * belongs together is one member.
 */
export function merged<T>(entered: T, known: T, now: T): T {
  if (![entered, known, now].every(isForm)) return mergedAsOne(entered, known, now);
  const names = Object.keys({ ...(now as object), ...(entered as object) }) as (keyof T)[];
  return Object.fromEntries(
    names.map((name) => [name, mergedAsOne(entered[name], known[name], now[name])]),
  ) as T;
}

/** The same for one thing, which stays whole, or for a list: in that is what each has added, and not what one removed. */
export function mergedAsOne<T>(entered: T, known: T, now: T): T {
  if (same(entered, known)) return now;
  const lists = [entered, known, now].map((list) => list ?? []);
  if (!lists.every(Array.isArray)) return entered;
  const [own, old, present] = lists as ({ name?: string } | null)[][];
  const isIn = (list: unknown[], each: unknown) => list.some((other) => same(other, each));
  const added = own.filter((each) => !isIn(old, each) && !isIn(present, each));
  const changed = old.filter((each) => !isIn(own, each) && !isIn(present, each));
  // What is named stays one thing, also where both have changed it.
  const isReplaced = (each: (typeof own)[number]) =>
    !!each?.name && [changed, added].every((list) => list.some((other) => other?.name === each.name));
  const stays = (each: (typeof own)[number]) => isIn(own, each) || !(isIn(old, each) || isReplaced(each));
  return [...present.filter(stays), ...added] as T;
}
