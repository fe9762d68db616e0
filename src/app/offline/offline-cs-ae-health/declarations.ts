import type { OfflineConfinedSpaceWork, OfflinePersonEntry } from '../../offline-store/offline-permit';

type Declared = OfflineConfinedSpaceWork['form_segment_ae'];

/** An entrant's declaration. `isHealthy` is missing until the entrant has chosen. */
export interface HealthDeclaration {
  name: string;
  number: string;
  isHealthy?: boolean;
}

/** The entrants with their earlier declarations, each under the name used there. */
export function declarations(entrants: OfflinePersonEntry[], declared: Declared): HealthDeclaration[] {
  return entrants.map(({ full_name, ic }, index) => ({
    name: declared[index]?.ae_full_name ?? full_name,
    number: ic,
    isHealthy: declared[index]?.is_healthy,
  }));
}

/**
 * Returns what each person in a changed team had before, or undefined. People who are still in the same place keep what they had.
 * Only the others are looked for in other places, each once: two people may have the same name and number, such as "-".
 */
export function keptByPerson<Person, Value>(
  values: Value[],
  before: Person[],
  after: Person[],
  isSame: (one: Person, other: Person) => boolean,
): (Value | undefined)[] {
  const isStaying = (index: number) =>
    index in before && index in after && isSame(before[index], after[index]);
  const moved = [...before.keys()].filter((index) => !isStaying(index));
  return after.map((person, index) => {
    if (isStaying(index)) return values[index];
    const found = moved.findIndex((place) => isSame(before[place], person));
    return found < 0 ? undefined : values[moved.splice(found, 1)[0]];
  });
}

/** The declarations that remain when the team changes: a replaced entrant's declaration is dropped. */
export function stillDeclared(
  declared: Declared,
  before: OfflinePersonEntry[],
  after: OfflinePersonEntry[],
): Declared {
  const isSame = (one: OfflinePersonEntry, other: OfflinePersonEntry) =>
    one.full_name === other.full_name && one.ic === other.ic;
  return keptByPerson(declared, before, after, isSame).map((declaration) => declaration ?? null);
}
