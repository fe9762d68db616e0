/** Whether two values say the same: what is empty may as well be missing, as servers give it back. */
export function same(one: unknown, other: unknown): boolean {
  return JSON.stringify(content(one)) === JSON.stringify(content(other));
}

function content(value: unknown): unknown {
  if (value === null || value === '') return undefined;
  if (typeof value !== 'object') return value;
  if (Array.isArray(value)) return value.length ? value.map(content) : undefined;
  const members = Object.entries(value as object).map(([name, member]) => [name, content(member)] as const);
  const filled = members.filter(([, member]) => member !== undefined);
  return filled.length
    ? Object.fromEntries(filled.sort(([one], [other]) => (one < other ? -1 : 1)))
    : undefined;
}

/**
 * What somebody entered in a form that began as `began`, where it begins as `now` by this time: what he changed stays,
 * all else is as others have left it.
 */
export function merged<T>(entered: T, began: T, now: T): T {
  if (same(entered, began)) return now;
  if (same(now, began)) return entered;
  const all = (nothing: unknown) => [entered, began, now].map((value) => value ?? nothing);
  if (all([]).every(Array.isArray)) return mergedList(...(all([]) as Lists)) as T;
  // What is more than lists was taken away whole.
  const isWhole = (entered && now) || Object.values(entered ?? now ?? {}).every(Array.isArray);
  return isWhole && all({}).every(hasMembers) ? (mergedMembers(...(all({}) as Members)) as T) : entered;
}

/** The same for one measurement: nobody's values ever stand among another's. */
export function unmixed<T>(entered: T, began: T, now: T): T {
  return same(entered, began) ? now : entered;
}

type Lists = [unknown[], unknown[], unknown[]];
type Members = [Record<string, unknown>, Record<string, unknown>, Record<string, unknown>];

/** A photo or a person is one thing: nobody's grade or number may end up with somebody else's. */
function hasMembers(value: unknown): boolean {
  return !!value && typeof value === 'object' && !Array.isArray(value) && !('url' in value || '_id' in value);
}

function mergedMembers(...[entered, began, now]: Members) {
  const names = Object.keys({ ...now, ...entered });
  return Object.fromEntries(names.map((name) => [name, merged(entered[name], began[name], now[name])]));
}

/** Named things in the same order are merged one by one. Of other lists, what was added or removed is. */
function mergedList(...[entered, began, now]: Lists): unknown[] {
  const names = (list: unknown[]) => list.map((each) => (each as { name?: unknown } | null)?.name);
  const [own, ...others] = [entered, began, now].map(names);
  if (own.every((name) => name) && others.every((other) => same(other, own))) {
    const versions = [entered, began, now] as Members[number][][];
    return entered.map((_, place) => mergedMembers(...(versions.map((list) => list[place]) as Members)));
  }
  const isIn = (list: unknown[], each: unknown) => list.some((other) => same(keyOf(other), keyOf(each)));
  return [
    ...now.filter((each) => isIn(entered, each) || !isIn(began, each)),
    ...entered.filter((each) => !isIn(began, each) && !isIn(now, each)),
  ];
}

/** A photo is known by its address: a server keeps less beside it than the phone that took it, or more. */
function keyOf(each: unknown): unknown {
  return (each as { url?: string } | null)?.url ?? each;
}
