/*
 * Loads the change request whose id is in the address, joins it with the role assignments, and
 * describes it as sections headed by the permit's status. It relies on OpenPermitService for that
 * status and keeps the two in step on a refresh.
 */
import { Injectable, inject } from '@angular/core';
import { addressQuery } from '../../core/ui/address';
import { OpenPermitService } from '../../permits/open-permit';
import { RoleAssignmentsService, type WithRoles } from '../../permits/role-assignments.service';
import { OpenRecord } from '../../records/open-record';
import { type Section, statusIn } from '../../records/section';
import { ChangeRequestsService, type PermitChangeRecord } from '../change-requests.service';
import { describeChange } from './recorded-permit';

/**
 * The request's record together with what the role assignments say about the user, such as `own`
 * and `isAnothers`.
 */
export type OpenChange = WithRoles<PermitChangeRecord>;

/** The change request that the address names, `&changeId=…`. The permit is reloaded with it, because it may have ended. */
@Injectable()
export class OpenChangeService extends OpenRecord<OpenChange> {
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly changes = inject(ChangeRequestsService);
  private readonly permit = inject(OpenPermitService);

  constructor() {
    super(addressQuery('changeId'));
  }

  /**
   * Both requests start at once, as arguments, so neither waits for the other. The previous value
   * is passed on as well.
   */
  protected override read(id: string, before?: OpenChange): Promise<OpenChange> {
    return this.assignments.withRoles(
      'permit_change_status',
      this.changes.getSelectedHighRiskChangePermit(id),
      this.assignments.ofChange(id),
      before,
    );
  }

  protected override describe({ record }: OpenChange): Section[] {
    // The permit may load after the request to change it.
    return [statusIn(this.permit.permit.value()?.record.permit_status ?? ''), ...describeChange(record)];
  }

  /**
   * The permit goes first. If its reload fails, the change request is not reloaded, and the caller
   * gets the error.
   */
  override async refresh(): Promise<void> {
    await this.permit.refresh();
    await super.refresh();
  }
}
