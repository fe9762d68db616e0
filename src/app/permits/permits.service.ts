import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { Failure } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { SETTINGS } from '../core/settings';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { type DivisionPlace, DivisionsService } from '../places/divisions.service';
import { DONE, type Sent } from './done';
import type {
  AeDeclaration,
  AgtSegment,
  ConfinedSpaceTeam,
  EsSegment,
  HighRiskTeam,
  PermitForms,
  PermitRecord,
  ProjectDetails,
  RoleAssignment,
  SpSegment,
} from './permit-record';

/** For what somebody in a permit's team must hold a certificate. */
export type CertifiedWork =
  'CONFINEDSPACE_PERMITTYPE' | 'TOWER_SUBWORKTYPE' | 'SCAFFOLD_SUBWORKTYPE' | 'MOBILECRANE_SUBWORKTYPE';

type PermitStep =
  'safe-distance' | 'project-details' | 'team-members' | 'permit-issuer' | 'work-type' | 'work-type-ppe';

/** Confined-space permits on the server from draft to end, and all that high-risk permits have in common with them. */
@Injectable({ providedIn: 'root' })
export class PermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly divisions = inject(DivisionsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly settings = inject(SETTINGS);

  getPermit(permitId: string): Promise<PermitRecord> {
    return this.api.get(`permit/${permitId}`);
  }

  /** The permit that the server offers for copying. */
  getPermitToDuplicate(): Promise<PermitRecord> {
    return this.api.get('permit/duplicate-permit-record');
  }

  /** The signed-in user's permits that are under way. */
  getActivePermits(): Promise<RoleAssignment[]> {
    return this.rows('get-active-permit-list?permit_type=1&exclude_permit_status=DRAFT');
  }

  /** For the issuer a finished permit stays active until he has acknowledged it. */
  getActiveClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-active-permit-list?permit_type=1&exclude_permit_status=SUBMITTED');
  }

  getClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-inactive-permit-list?permit_type=1&permit_status=CLOSED,AUTOCLOSED');
  }

  getTerminatedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-inactive-permit-list?permit_type=1&permit_status=TERMINATED');
  }

  /** What each role holder has to do on one permit. */
  getPermitRolesAssignment(permitId: string): Promise<RoleAssignment[]> {
    return this.rows(`get-permit-role-assignment-by-permit?${query({ permit_id: permitId })}`);
  }

  /** A new draft. Screens show this refusal in the server's own words. */
  async initPermit(): Promise<PermitRecord> {
    try {
      return await this.api.post({ permit_type: PermitType.confinedSpace }, '/permit');
    } catch (thrown) {
      throw thrown instanceof Failure && thrown.answer?.error ? new Error(thrown.answer.error) : thrown;
    }
  }

  /** Records the state in which the work lies. */
  administrativeDivisionSelection(permitId: string, stateId: string): Promise<void> {
    const state = { administrative_division_type: 'STATE', administrative_division_id: stateId };
    return this.api.post({ _id: permitId, ...state }, 'permit/administrative-division-selection');
  }

  async updateProjectDetails(permitId: string, details: ProjectDetails, isTp: boolean): Promise<void> {
    await this.administrativeDivisionSelection(permitId, details.administrative_division_id);
    await this.saveForms(
      permitId,
      'project-details',
      { permit_form_project_details: details },
      { permit_is_TP: isTp },
    );
  }

  updateTeamMembers(permitId: string, team: ConfinedSpaceTeam | HighRiskTeam): Promise<void> {
    return this.saveForms(permitId, 'team-members', { permit_form_team_members: team });
  }

  /** Whether somebody in the permit's team holds the certificate. */
  async teamMembersRoleEligibilityCheck(permitId: string, work: CertifiedWork): Promise<boolean> {
    const question = query({ _id: permitId, role_name: work });
    const answer = await this.api.get<{ certificate_available?: boolean }>(
      `permit/permit-team-members-role-eligibility-check?${question}`,
    );
    return answer.certificate_available === true;
  }

  /** A TP contractor's user first has the place recorded as his own. */
  async updatePermitIssuer(
    permitId: string,
    issuerId: string,
    place: DivisionPlace,
    permitType: PermitType = PermitType.confinedSpace,
  ): Promise<void> {
    if (this.divisions.userIsTp()) {
      await this.divisions.updatePermitIssuerForTpUser(permitId, issuerId, place);
    }
    const division_values = place.values.map(({ _id, name }) => ({
      division_value_id: _id,
      ...(permitType === PermitType.highRisk && { division_value_name: name }),
    }));
    const issuer = { division_id: place.division_id, division_values, permit_issuer_id: issuerId };
    await this.saveForms(permitId, 'permit-issuer', { permit_form_permit_issuer: issuer });
  }

  updateWorkType(permitId: string, hotWork: EsSegment): Promise<void> {
    return this.saveWork(permitId, { form_segment_es: hotWork });
  }

  /** The draft becomes a request, which its role holders fill in. */
  createPermit(permitId: string): Promise<void> {
    return this.once({ _id: permitId }, 'permit/create-permit-request');
  }

  async updateWorkTypeAndCreatePermit(permitId: string, hotWork: EsSegment): Promise<void> {
    await this.updateWorkType(permitId, hotWork);
    await this.createPermit(permitId);
  }

  updateAgtWorkType(permitId: string, gasTest: AgtSegment): Promise<void> {
    return this.saveWork(permitId, { form_segment_agt: gasTest }, 'agt');
  }

  updateAetWorkType(permitId: string, declaration: AeDeclaration): Promise<void> {
    return this.saveWork(permitId, { form_segment_ae: [declaration] }, 'ae');
  }

  updateSptWorkType(permitId: string, standBy: SpSegment): Promise<void> {
    return this.saveWork(permitId, { form_segment_sp: standBy }, 'sp');
  }

  /** The Entry Supervisor hands the permit on to its issuer. */
  reviewPermitRequest(permitId: string, approved: boolean, comment?: string): Promise<void> {
    const review = { _id: permitId, review_result: approved, review_comment: comment };
    return this.once({ ...review, ...this.signature('es') }, '/permit/review-permit-request');
  }

  evaluatePermitRequest(permitId: string, approved: boolean, comment: string): Promise<void> {
    const evaluation = { _id: permitId, evaluation_result: approved, evaluate_comment: comment };
    return this.once(evaluation, '/permit/evaluate-permit-request');
  }

  aknowledgePermitRejection(permitId: string): Promise<void> {
    return this.once({ _id: permitId }, 'permit/acknowledge-permit-reject');
  }

  acceptPermit(permitId: string): Promise<void> {
    return this.once({ _id: permitId }, 'permit/accept-permit-request');
  }

  /** The signed-in entrant goes in now. */
  aeDeclareEntry(permitId: string): Promise<void> {
    return this.once({ _id: permitId }, 'permit/update-ae-entry-time');
  }

  aeDeclareExit(permitId: string, entrantId: string): Promise<void> {
    return this.once({ _id: permitId, ae_id: entrantId }, 'permit/update-ae-exit-time');
  }

  closePermit(permitId: string, sitePhoto: string): Promise<void> {
    return this.once({ _id: permitId, permit_site_image_url: sitePhoto }, 'permit/close-permit');
  }

  terminatePermit(permitId: string, reason: string, sitePhoto: string): Promise<void> {
    const end = { terminate_comment: reason, permit_site_image_url: sitePhoto };
    return this.once({ _id: permitId, ...end }, 'permit/terminate-permit');
  }

  aknowledgePermitCompletion(permitId: string, comment: string): Promise<void> {
    const end = { _id: permitId, acknowledge_permit_complete_comment: comment };
    return this.api.post(end, 'permit/acknowledge-permit-complete');
  }

  cancelPermit(permitId: string): Promise<void> {
    return this.api.post({ _id: permitId }, 'permit/cancel-permit-request');
  }

  /** Saves what one step of a permit holds. */
  saveForms(permitId: string, step: PermitStep, permit_forms: object, beside?: object): Promise<void> {
    return this.api.post({ _id: permitId, permit_forms, ...beside }, `permit/update-${step}-form`);
  }

  /** A second try, after the answer to the first got lost, is refused although it is done: the permit's rows tell. */
  private async once(sent: Sent, call: keyof typeof DONE): Promise<void> {
    try {
      await this.api.post(sent, call);
    } catch (failure) {
      const me = this.auth.currentUserHR()?.user._id;
      const rows = await this.getPermitRolesAssignment(sent._id).catch(() => []);
      if (!rows.some((row) => DONE[call](row, sent, me))) throw failure;
    }
  }

  private saveWork(
    permitId: string,
    work: PermitForms['permit_form_work_type_confined_space'],
    signer?: 'agt' | 'ae' | 'sp',
  ): Promise<void> {
    const forms = { permit_form_work_type_confined_space: work };
    return this.saveForms(permitId, 'work-type', forms, signer && this.signature(signer));
  }

  /** The face photo of his sign-in signs what somebody sends. */
  private signature(role: 'es' | 'agt' | 'ae' | 'sp') {
    return { [`${role}_last_login_fr_image_url`]: this.faces.currentFaceImageUrl() };
  }

  /** Rows come through the API gateway where one is set up; it wants a token of its own as well. */
  private async rows(list: string): Promise<RoleAssignment[]> {
    const endpoint = `permit/role-assignment/${list}`;
    const { useTeskApi, teskApiUrl } = this.settings;
    const rows = useTeskApi
      ? this.api.get<RoleAssignment[] | null>(`${teskApiUrl}/${endpoint}`, {
          overrideBaseUrl: true,
          headers: { Authorization: (await this.auth.getCurrentUser())?.tesk_token ?? '' },
        })
      : this.api.get<RoleAssignment[] | null>(endpoint);
    // No list means no rows.
    return (await rows) ?? [];
  }
}
