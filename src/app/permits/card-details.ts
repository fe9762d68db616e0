import { type Signal, inject } from '@angular/core';
import { SessionMemoryService } from '../core/session/session-memory.service';
import { detailsOf } from '../core/ui/details-of';
import { type RoleAssignment, meaningOf } from './permit-record';

/** What a permit's card shows beyond its row. */
export interface CardDetails {
  /** The latest comments on the permit. */
  comments?: string[];
  warnings?: string[];
  /** The names of the people who are inside. */
  inside?: string[];
  /** Why the latest details are missing. The others are older, then. */
  failure?: string;
}

const NONE: CardDetails = {};

/** The details that were loaded last for a permit, and the version of its row. */
interface Remembered {
  details: CardDetails;
  version: string;
}

/**
 * The details of each card, undefined until they have loaded. They are loaded for the rows in view that have any, and
 * `failure` says what the card shows if that fails.
 */
export function cardDetails(
  inView: Signal<RoleAssignment[]>,
  hasDetails: (row: RoleAssignment) => boolean,
  load: (row: RoleAssignment, signal: AbortSignal) => Promise<CardDetails>,
  failure: (row: RoleAssignment) => string,
): (row: RoleAssignment) => CardDetails | undefined {
  const memory = inject(SessionMemoryService);
  const loadOrRemember = async (row: RoleAssignment, signal: AbortSignal) => {
    try {
      const details = await load(row, signal);
      memory.set(nameOf(row), { details, version: version(row) } satisfies Remembered);
      return details;
    } catch {
      const remembered = memory.get<Remembered>(nameOf(row));
      const isCurrent = remembered?.version === version(row);
      const details = isCurrent ? remembered.details : stillInside(row, remembered?.details.inside);
      return { ...details, failure: failure(row) };
    }
  };
  const details = detailsOf(() => inView().filter(hasDetails), loadOrRemember, version);
  return (row) => (hasDetails(row) ? details(row) : NONE);
}

/** What a card shows about people who were inside before its permit changed: they may still be. */
function stillInside({ permit_status }: RoleAssignment, names: string[] = []): CardDetails {
  const { isOver, mayLackExits } = meaningOf(permit_status);
  if (!isOver) return { inside: names };
  return mayLackExits ? { warnings: names.map((name) => `Can't tell whether ${name} is out`) } : {};
}

function nameOf({ permit_id, permit_change_id }: RoleAssignment): string {
  return `details of ${permit_id} ${permit_change_id ?? ''}`;
}

function version(row: RoleAssignment): string {
  const { permit_id, permit_change_id, permit_status, permit_change_status, role_action, updated_at } = row;
  return [permit_id, permit_change_id, permit_status, permit_change_status, role_action, updated_at].join();
}
