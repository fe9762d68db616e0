import { type Signal, inject } from '@angular/core';
import { permitWarnings } from '../confined-work/warnings';
import { type CardDetails, cardDetails } from '../permits/card-details';
import { rejectionOf } from '../permits/comments';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { UNKNOWN_INSIDE, insideOf, mayMissEntrant } from './crew';
import { isUnfilled } from './duties';

/**
 * Loads comments, warnings and the people inside for the cards of a list. A card has none of these before the user's part is
 * filled in, nor after the permit has ended.
 */
export function permitDetails(
  inView: Signal<RoleAssignment[]>,
): (row: RoleAssignment) => CardDetails | undefined {
  const permits = inject(PermitsService);
  return cardDetails(
    inView,
    (row) => !isUnfilled(row) && !meaningOf(row.permit_status).isOver,
    async (row, signal) => {
      const record = await permits.getPermit(row.permit_id, { signal });
      const permit = { record, roles: [row] };
      return {
        comments: rejectionOf(record),
        warnings: [...(mayMissEntrant(permit) ? [UNKNOWN_INSIDE] : []), ...permitWarnings(record)],
        inside: insideOf(permit),
      };
    },
    ({ permit_status }) =>
      meaningOf(permit_status).isAtWork
        ? `${UNKNOWN_INSIDE}. The gas test could not be loaded`
        : 'The gas test could not be loaded',
  );
}
