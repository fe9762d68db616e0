import { Injectable, inject } from '@angular/core';
import { addressQuery } from '../../core/ui/address';
import { RoleAssignmentsService, type WithRoles } from '../../permits/role-assignments.service';
import { OpenRecord } from '../../records/open-record';
import { ChangeRequestsService, type PermitChangeRecord } from '../change-requests.service';

export type OpenChange = WithRoles<PermitChangeRecord>;

/** The request to change a permit that the address names, `&changeId=…`. */
@Injectable()
export class OpenChangeService extends OpenRecord<OpenChange> {
  constructor() {
    const assignments = inject(RoleAssignmentsService);
    const changes = inject(ChangeRequestsService);
    super(addressQuery('changeId'), (id) =>
      assignments.withRoles(changes.getSelectedHighRiskChangePermit(id), assignments.ofChange(id)),
    );
  }

  protected override contentOf({ record }: OpenChange): unknown {
    return [record.permit_change_status, record.permit_change_forms];
  }
}
