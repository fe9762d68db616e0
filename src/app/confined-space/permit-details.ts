import { type Signal, inject } from '@angular/core';
import { permitWarnings } from '../confined-work/warnings';
import { type CardDetails, cardDetails } from '../permits/card-details';
import { rejectionOf } from '../permits/comments';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { UNKNOWN_INSIDE, insideOf, mayMissEntrant, missingExits } from './crew';
import { isUnfilled } from './duties';

/** How long after the end of the work its cards show who has no recorded exit. Long lists of older permits need no requests. */
const AFTER_END = 7 * 24 * 3_600_000;

/**
 * Loads comments, warnings and the people inside for the cards of a list. A card has none of these before the user's part is
 * filled in. Once the work has ended, it only warns of missing exits.
 */
export function permitDetails(
  inView: Signal<RoleAssignment[]>,
): (row: RoleAssignment) => CardDetails | undefined {
  const permits = inject(PermitsService);
  return cardDetails(
    inView,
    (row) => (meaningOf(row.permit_status).isOver ? mayMissExit(row) : !isUnfilled(row)),
    async (row, signal) => {
      const loaded = await permits.getPermit(row.permit_id, { signal });
      // The record's status may be missing.
      const record = loaded.permit_status ? loaded : { ...loaded, permit_status: row.permit_status };
      const permit = { record, roles: [row] };
      const { isOver } = meaningOf(row.permit_status);
      return {
        comments: rejectionOf(record),
        warnings: [
          ...missingExits(permit),
          ...(mayMissEntrant(permit) ? [UNKNOWN_INSIDE] : []),
          ...(isOver ? [] : permitWarnings(record)),
        ],
        inside: insideOf(permit),
      };
    },
    ({ permit_status }) => {
      const { isAtWork, isOver } = meaningOf(permit_status);
      if (isOver) return 'The exits could not be loaded';
      return isAtWork
        ? `${UNKNOWN_INSIDE}, or what the gas test says. Pull down to reload.`
        : 'The gas test could not be loaded';
    },
  );
}

/** Whether the work has ended lately, or the user still has to acknowledge its end. Cancelled work has no end. */
function mayMissExit({ in_app_action_needed, permit_status, updated_at }: RoleAssignment): boolean {
  const isOld = Date.now() - updated_at > AFTER_END;
  return !!meaningOf(permit_status).hasEnded && (!isOld || !!in_app_action_needed);
}
