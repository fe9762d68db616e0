import type { OfflineConfinedSpaceWork, OfflinePersonEntry } from '../../offline-store/offline-permit';

type Declared = OfflineConfinedSpaceWork['form_segment_ae'];

/** What an entrant declares; nothing before he has chosen. */
export interface HealthDeclaration {
  name: string;
  number: string;
  isHealthy?: boolean;
}

/**
 * The entrants with what they have declared before. The record knows them by name alone: whoever has replaced another
 * one, or shares his name, declares for himself. To be looked at, each declaration stands where it was made.
 */
export function declarations(
  entrants: OfflinePersonEntry[],
  declared: Declared,
  isReadonly: boolean,
): HealthDeclaration[] {
  return entrants.map(({ full_name, ic }, place) => {
    const namesakes = entrants.filter((other) => other.full_name === full_name);
    const own = declared.filter(({ ae_full_name }) => ae_full_name === full_name);
    const isCertain = namesakes.length === 1 && own.length === 1;
    const declaration = isReadonly ? declared[place] : isCertain ? own[0] : undefined;
    return { name: declaration?.ae_full_name ?? full_name, number: ic, isHealthy: declaration?.is_healthy };
  });
}

/** What is still declared when the entrants change: whoever takes another one's place has declared nothing. */
export function stillDeclared(
  declared: Declared,
  before: OfflinePersonEntry[],
  now: OfflinePersonEntry[],
): Declared {
  const isThere = (person: OfflinePersonEntry) =>
    now.some(({ full_name, ic }) => full_name === person.full_name && ic === person.ic);
  // Some are missing already after an earlier change: their places say nothing then.
  return declared.length === before.length ? declared.filter((_, place) => isThere(before[place])) : [];
}
