import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import type { FieldTeamMember } from '../people/person';
import { RoleService } from '../people/role.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { type DivisionPlace, DivisionsService, type PermitInState } from '../places/divisions.service';
import { DecisionsService } from './decisions.service';
import { type PermitRecord, inCapitals, stateOf } from './permit-record';

type PermitStep =
  'safe-distance' | 'project-details' | 'team-members' | 'permit-issuer' | 'work-type' | 'work-type-ppe';

/** Permits on the server from draft to end, as far as both kinds are alike. */
@Injectable({ providedIn: 'root' })
export class PermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly decisions = inject(DecisionsService);
  private readonly divisions = inject(DivisionsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly roles = inject(RoleService);

  async getPermit(permitId: string): Promise<PermitRecord> {
    return inCapitals(await this.api.get<PermitRecord>(`permit/${permitId}`));
  }

  /** The permit that the server offers for copying. */
  getPermitToDuplicate(): Promise<PermitRecord> {
    return this.api.get('permit/duplicate-permit-record');
  }

  /** Saves what one step of a permit holds. */
  saveForms(permitId: string, step: PermitStep, permit_forms: object, beside?: object): Promise<void> {
    return this.api.post({ _id: permitId, permit_forms, ...beside }, `permit/update-${step}-form`);
  }

  /** Records in which state the work lies: that decides who may take part in it. */
  getRequestorAdministrativeDivisionSelection(permitId: string, stateId: string): Promise<void> {
    const state = { administrative_division_id: stateId, administrative_division_type: 'STATE' };
    return this.api.post({ _id: permitId, ...state }, 'permit/administrative-division-selection');
  }

  updateTeamMembers(permitId: string, team: { field_team_members: FieldTeamMember[] }): Promise<void> {
    return this.saveForms(permitId, 'team-members', { permit_form_team_members: team });
  }

  /** Whether somebody in the permit's team holds the certificate for this work, as the server calls it. */
  teamMembersRoleEligibilityCheck(permitId: string, work: string): Promise<boolean> {
    return this.roles.isCertified('permit/permit-team-members-role-eligibility-check', permitId, work);
  }

  /** What rules who may issue a draft. The contract type counts for the users of contractors. */
  inState(permit: PermitRecord, permitType: PermitType): PermitInState {
    return {
      permitId: permit._id,
      permitType,
      stateId: stateOf(permit),
      isTp: !!permit.permit_is_TP && !!this.auth.currentUserHR()?.user.contractor,
    };
  }

  /** For a TP contract the place is recorded first. */
  async updatePermitIssuer(
    { permitId, permitType, isTp }: PermitInState,
    issuerId: string,
    place: DivisionPlace,
  ): Promise<void> {
    if (isTp) {
      await this.divisions.updatePermitIssuerForTpUser(permitId, issuerId, place);
    }
    const division_values = place.values.map(({ _id, name }) => ({
      division_value_id: _id,
      ...(permitType === PermitType.highRisk && { division_value_name: name }),
    }));
    const issuer = { division_id: place.division_id, division_values, permit_issuer_id: issuerId };
    await this.saveForms(permitId, 'permit-issuer', { permit_form_permit_issuer: issuer });
  }

  /** The draft becomes a request. */
  createPermit(permitId: string, beside?: object): Promise<void> {
    return this.decisions.send('permit/create-permit-request', { _id: permitId, ...beside });
  }

  /** Whoever supervises the work hands its permit on to the issuer, or back. */
  reviewPermitRequest(permitId: string, approved: boolean, comment?: string): Promise<void> {
    const review = { _id: permitId, review_result: approved, review_comment: comment };
    return this.decisions.send('permit/review-permit-request', { ...review, ...this.signature() });
  }

  evaluatePermitRequest(permitId: string, approved: boolean, comment: string): Promise<void> {
    const evaluation = { _id: permitId, evaluation_result: approved, evaluate_comment: comment };
    return this.decisions.send('permit/evaluate-permit-request', evaluation);
  }

  closePermit(permitId: string, sitePhoto: string): Promise<void> {
    return this.decisions.send('permit/close-permit', { _id: permitId, permit_site_image_url: sitePhoto });
  }

  terminatePermit(permitId: string, reason: string, sitePhoto: string): Promise<void> {
    const end = { terminate_comment: reason, permit_site_image_url: sitePhoto };
    return this.decisions.send('permit/terminate-permit', { _id: permitId, ...end });
  }

  aknowledgePermitCompletion(permitId: string, comment: string): Promise<void> {
    const end = { _id: permitId, acknowledge_permit_complete_comment: comment };
    return this.decisions.send('permit/acknowledge-permit-complete', end);
  }

  cancelPermit(permitId: string): Promise<void> {
    return this.api.post({ _id: permitId }, 'permit/cancel-permit-request');
  }

  /** The face photo of his sign-in signs what somebody sends. */
  signature() {
    const role = this.auth.loginRole().toLowerCase();
    return { [`${role}_last_login_fr_image_url`]: this.faces.currentFaceImageUrl() };
  }
}
