import { type Signal, inject } from '@angular/core';
import { permitWarnings } from '../confined-work/warnings';
import { type CardDetails, cardDetails } from '../permits/card-details';
import { rejectionOf } from '../permits/comments';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { isUnfilled } from './duties';

/** What the permit's record adds to its card. There is nothing to add before its role is filled in, and after its end. */
export function permitDetails(
  inView: Signal<RoleAssignment[]>,
): (row: RoleAssignment) => CardDetails | undefined {
  const permits = inject(PermitsService);
  return cardDetails(
    inView,
    (row) => !isUnfilled(row) && !meaningOf(row.permit_status).isOver,
    async ({ permit_id }, signal) => {
      const permit = await permits.getPermit(permit_id, { signal });
      return { comments: rejectionOf(permit), warnings: permitWarnings(permit) };
    },
    'The gas test could not be loaded',
  );
}
