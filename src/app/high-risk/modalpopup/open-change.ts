import { Injectable, inject } from '@angular/core';
import { addressQuery } from '../../core/ui/address';
import type { RoleAssignment } from '../../permits/permit-record';
import { RoleAssignmentsService } from '../../permits/role-assignments.service';
import { OpenRecord } from '../../records/open-record';
import { ChangeRequestsService, type PermitChangeRecord } from '../change-requests.service';

interface OpenChange {
  record: PermitChangeRecord;
  /** What everybody has to do on it. It may be missing: the request itself is what counts. */
  roles?: RoleAssignment[];
  /** The signed-in user's row among them. */
  own?: RoleAssignment;
}

/** The request to change a permit that the address names, `&changeId=…`. */
@Injectable()
export class OpenChangeService extends OpenRecord<OpenChange> {
  constructor() {
    const assignments = inject(RoleAssignmentsService);
    const changes = inject(ChangeRequestsService);
    super(addressQuery('changeId'), async (id) => {
      const [record, roles] = await Promise.all([
        changes.getSelectedHighRiskChangePermit(id),
        assignments.ofChange(id).catch(() => undefined),
      ]);
      return { record, roles, own: await assignments.own(roles) };
    });
  }

  protected override contentOf({ record }: OpenChange): unknown {
    return [record.permit_change_status, record.permit_change_forms];
  }
}
