import { type Signal, inject } from '@angular/core';
import { permitWarnings } from '../confined-work/warnings';
import { detailsOf } from '../core/ui/details-of';
import { type RoleAssignment, meaningOf } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { isUnfilled } from './duties';

const NONE: string[] = [];
const UNKNOWN = ['The gas test could not be loaded'];

/** What is wrong with the gas test of each permit in a list, or that nobody could learn it. Of what is over, nothing is. */
export function listedWarnings(listed: Signal<RoleAssignment[]>): (row: RoleAssignment) => string[] {
  const permits = inject(PermitsService);
  const mayWarn = (row: RoleAssignment) => !isUnfilled(row) && !meaningOf(row.permit_status).isOver;
  const warnings = detailsOf(
    () =>
      listed()
        .filter(mayWarn)
        .map(({ permit_id }) => permit_id),
    (permitId, signal) =>
      permits
        .getPermit(permitId, { signal })
        .then((permit) => permitWarnings(permit))
        .catch(() => UNKNOWN),
  );
  return (row) => (mayWarn(row) && warnings().get(row.permit_id)) || NONE;
}
