import type { DraftState } from '../session/form-drafts.service';

/*
 * Each declaration in a form's draft has its own age, and the oldest one decides when all of them expire. Whatever the form's
 * `expire` removes or replaces counts as a declaration.
 *
 * Example: the user certifies the tools at 10:00 and the traffic layout at 14:00. Both expire with the tools. If the user
 * certifies the tools again at 15:00, they expire with the traffic layout.
 */

type Ages = Pick<DraftState<unknown>, 'declaredAt' | 'declarationTimes'>;

/** The ages once the user has changed the draft to `value`: what was declared before keeps its time. */
export function agesAfterChange<T>(before: DraftState<T>, value: T, expire?: (value: T) => T): Ages {
  const earlier = declarationsIn(before.value, expire);
  const times = declarationsIn(value, expire).map((declaration) => {
    const index = earlier.indexOf(declaration);
    return index < 0 ? Date.now() : (before.declarationTimes?.[index] ?? before.declaredAt!);
  });
  return {
    declaredAt: times.length ? Math.min(...times) : Date.now(),
    declarationTimes: new Set(times).size > 1 ? times : undefined,
  };
}

/** The ages once the draft was compared with the record and the clock, which may have removed its declarations. */
export function agesAfterCheck(
  before: Ages,
  { isExpired, isRemoved }: Record<'isExpired' | 'isRemoved', boolean>,
): Ages {
  return {
    declaredAt: isExpired ? Date.now() : before.declaredAt,
    declarationTimes: isRemoved ? undefined : before.declarationTimes,
  };
}

/** The declarations in a version of the form, in alphabetical order. */
function declarationsIn<T>(value: T, expire?: (value: T) => T): string[] {
  if (!expire) return [];
  const remaining = new Set(partsOf(expire(value)));
  return [...new Set(partsOf(value))].filter((part) => !remaining.has(part)).sort();
}

/**
 * Returns every value in a form with its path, as texts to compare. In a list of objects, the path has the entry's id, if there is
 * one, and never its position, which changes when another entry is removed.
 */
function partsOf(value: unknown, path = ''): string[] {
  if (value === undefined || value === null || value === '') return [];
  if (typeof value !== 'object') return [`${path}: ${value as string}`];
  const isList = Array.isArray(value);
  const nameOf = (name: string, part: unknown) =>
    isList && part instanceof Object ? (part as { _id?: string })._id : name;
  return Object.entries(value).flatMap(([name, part]) => partsOf(part, `${path}.${nameOf(name, part)}`));
}
