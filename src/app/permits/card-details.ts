import { type Signal, inject } from '@angular/core';
import { SessionMemoryService } from '../core/session/session-memory.service';
import { detailsOf } from '../core/ui/details-of';
import type { RoleAssignment } from './permit-record';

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
      // People who were inside may still be, whatever has changed since.
      const details = isCurrent ? remembered.details : { inside: remembered?.details.inside };
      return { ...details, failure: failure(row) };
    }
  };
  const details = detailsOf(() => inView().filter(hasDetails), loadOrRemember, version);
  return (row) => (hasDetails(row) ? details(row) : NONE);
}

function nameOf({ permit_id, permit_change_id }: RoleAssignment): string {
  return `details of ${permit_id} ${permit_change_id}`;
}

function version(row: RoleAssignment): string {
  const { permit_id, permit_change_id, permit_status, permit_change_status, role_action, updated_at } = row;
  return [permit_id, permit_change_id, permit_status, permit_change_status, role_action, updated_at].join();
}
