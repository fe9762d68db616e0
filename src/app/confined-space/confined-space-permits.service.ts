import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { Failure, UserError } from '../core/api/failure';
import { START_STOP_TIMEOUT, bestEffort, withTimeout } from '../core/api/timeouts';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import type {
  AeDeclaration,
  AgtSegment,
  ConfinedSpaceWork,
  EsSegment,
  SpSegment,
} from '../confined-work/confined-space-work';
import type { OpenPermit } from '../permits/open-permit';
import type { PermitRecord, ProjectDetails, RoleAssignment } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { RoleAssignmentsService } from '../permits/role-assignments.service';
import type { Submission } from '../records/open-record';
import { crewOf, isInside } from './crew';

const isAccepted = ({ record }: OpenPermit) => record.permit_status === 'ACCEPTED';

/** The requests for confined-space permits: their lists, new permits, each role's part, and entry and exit. */
@Injectable({ providedIn: 'root' })
export class ConfinedSpacePermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly auth = inject(AuthService);
  private readonly permits = inject(PermitsService);

  /** The signed-in user's permits that are under way. */
  getActivePermits(): Promise<RoleAssignment[]> {
    return this.assignments.active(PermitType.confinedSpace, '&exclude_permit_status=DRAFT');
  }

  /** For the Permit Issuer, a finished permit stays active until it is acknowledged. */
  getActiveClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.assignments.active(PermitType.confinedSpace, '&exclude_permit_status=SUBMITTED');
  }

  getClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.assignments.rows('get-inactive-permit-list?permit_type=1&permit_status=CLOSED,AUTOCLOSED');
  }

  getTerminatedPermitsList(): Promise<RoleAssignment[]> {
    return this.assignments.rows('get-inactive-permit-list?permit_type=1&permit_status=TERMINATED');
  }

  /** Creates a permit, as a draft on the server. */
  async initPermit(): Promise<PermitRecord> {
    try {
      return await this.api.post({ permit_type: PermitType.confinedSpace }, '/permit');
    } catch (thrown) {
      const refusal = thrown instanceof Failure && thrown.response?.error;
      throw refusal ? new UserError(`Error: ${refusal}`) : thrown;
    }
  }

  async updateProjectDetails(permitId: string, details: ProjectDetails, isTp: boolean): Promise<void> {
    const { administrative_division_id: stateId } = details;
    await this.permits.getRequestorAdministrativeDivisionSelection(permitId, stateId);
    const forms = { permit_form_project_details: details };
    await this.permits.saveForms(permitId, 'project-details', forms, { permit_is_TP: isTp });
  }

  updateWorkType(permitId: string, hotWork: EsSegment): Promise<void> {
    return this.saveWork(permitId, { form_segment_es: hotWork });
  }

  async updateAgtWorkType(permitId: string, gasTest: AgtSegment): Promise<void> {
    await this.saveWork(permitId, { form_segment_agt: gasTest }, await this.permits.signature());
  }

  async updateAetWorkType(permitId: string, declaration: AeDeclaration): Promise<void> {
    const signature = this.permits.signature();
    // "Unhealthy" is sent after a second at most, even if the sign-in photo isn't uploaded yet.
    const signed = await (declaration.is_healthy ? signature : bestEffort(signature, 1000));
    await this.saveWork(permitId, { form_segment_ae: [declaration] }, signed);
  }

  async updateSptWorkType(permitId: string, standBy: SpSegment): Promise<void> {
    await this.saveWork(permitId, { form_segment_sp: standBy }, await this.permits.signature());
  }

  aknowledgePermitRejection(_id: string): Submission<OpenPermit> {
    const isReopened = ({ own }: OpenPermit) => own?.role_action === 'review and resubmit';
    return this.permits.decide('acknowledge-permit-reject', { _id }, isReopened);
  }

  acceptPermit(_id: string): Submission<OpenPermit> {
    const accept = this.permits.decide('accept-permit-request', { _id }, isAccepted);
    // The server may have accepted the permit even without a response. After the timeout, the Entry Supervisor can stop the work.
    return { ...accept, send: () => withTimeout(accept.send(), START_STOP_TIMEOUT) };
  }

  /** Records that the signed-in entrant goes in now. */
  aeDeclareEntry(_id: string): Submission<OpenPermit> {
    return this.permits.decide('update-ae-entry-time', { _id }, (permit) => this.hasEntered(permit));
  }

  /** Whether the signed-in entrant is inside, by the permit. */
  hasEntered(permit: OpenPermit): boolean {
    const me = this.auth.currentUserHR()?.user._id;
    return isAccepted(permit) && crewOf(permit).some((row) => row.role_user_id === me && isInside(row));
  }

  aeDeclareExit(_id: string, ae_id: string): Submission<OpenPermit> {
    const isOut = (permit: OpenPermit) =>
      crewOf(permit).some(({ role_user_id, exit_time }) => role_user_id === ae_id && exit_time);
    return this.permits.decide('update-ae-exit-time', { _id, ae_id }, isOut);
  }

  private saveWork(permitId: string, work: ConfinedSpaceWork, signature?: object): Promise<void> {
    const forms = { permit_form_work_type_confined_space: work };
    return this.permits.saveForms(permitId, 'work-type', forms, signature);
  }
}
