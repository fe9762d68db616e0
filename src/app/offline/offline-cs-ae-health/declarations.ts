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

/** The declarations that remain when the team changes: a replaced entrant's declaration is dropped. */
export function stillDeclared(
  declared: Declared,
  before: OfflinePersonEntry[],
  after: OfflinePersonEntry[],
): Declared {
  return after.map(({ full_name, ic }) => {
    const index = before.findIndex((person) => person.full_name === full_name && person.ic === ic);
    return declared[index] ?? null;
  });
}
