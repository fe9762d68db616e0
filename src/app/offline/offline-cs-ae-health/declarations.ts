import type { OfflineConfinedSpaceWork, OfflinePersonEntry } from '../../offline-store/offline-permit';

type Declared = OfflineConfinedSpaceWork['form_segment_ae'];

/** What an entrant declares; nothing before he has chosen. */
export interface HealthDeclaration {
  name: string;
  number: string;
  isHealthy?: boolean;
}

/** The entrants with what they have declared before, each under the name with which he did. */
export function declarations(entrants: OfflinePersonEntry[], declared: Declared): HealthDeclaration[] {
  return entrants.map(({ full_name, ic }, place) => ({
    name: declared[place]?.ae_full_name ?? full_name,
    number: ic,
    isHealthy: declared[place]?.is_healthy,
  }));
}

/** What is still declared when the entrants change: whoever takes another one's place has declared nothing. */
export function stillDeclared(
  declared: Declared,
  before: OfflinePersonEntry[],
  now: OfflinePersonEntry[],
): Declared {
  return now.map(({ full_name, ic }) => {
    const place = before.findIndex((person) => person.full_name === full_name && person.ic === ic);
    return declared[place] ?? null;
  });
}
