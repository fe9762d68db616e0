import { Injectable, inject } from '@angular/core';
import { ApiHttpService, type CallOptions } from '../core/api/api-http.service';
import { isEquivalent } from '../core/merging';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import type { FieldTeamMember } from '../people/person';
import { RoleService } from '../people/role.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { type DivisionPlace, DivisionsService, type PermitInState } from '../places/divisions.service';
import type { Submission } from '../records/open-record';
import type { OpenPermit } from './open-permit';
import { type PermitRecord, type PermitStatus, inCapitals, stateOf } from './permit-record';
import { RoleAssignmentsService } from './role-assignments.service';

/** A decision about a permit, as it is sent. */
type Decision = { _id: string } & Record<string, unknown>;

/** For confined space these have a second slash in their address on the server. */
const SLASHED = ['review-permit-request', 'evaluate-permit-request'];

/** Its words and photos. The record keeps them under the same names, the latest last. */
const SAID = [
  'review_comment',
  'evaluate_comment',
  'terminate_comment',
  'acknowledge_permit_complete_comment',
  'permit_site_image_url',
];

/** The latest that a record says is what was sent with a decision. */
export function says(record: object | undefined, decision: Record<string, unknown>): boolean {
  const kept = new Map<string, unknown>(Object.entries(record ?? {}));
  const latest = (name: string) => [kept.get(name)].flat().at(-1);
  return SAID.every(
    (name) => !decision[name] || isEquivalent({ [name]: latest(name) }, { [name]: decision[name] }),
  );
}

const is =
  (...statuses: PermitStatus[]) =>
  ({ record }: OpenPermit) =>
    statuses.includes(record.permit_status);

type PermitStep =
  'safe-distance' | 'project-details' | 'team-members' | 'permit-issuer' | 'work-type' | 'work-type-ppe';

/** Permits on the server from draft to end, as far as both kinds are alike. */
@Injectable({ providedIn: 'root' })
export class PermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly divisions = inject(DivisionsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly roles = inject(RoleService);
  private readonly assignments = inject(RoleAssignmentsService);

  async getPermit(permitId: string, options?: CallOptions): Promise<PermitRecord> {
    return inCapitals(await this.api.get<PermitRecord>(`permit/${permitId}`, options));
  }

  /** The permit and what everybody has to do on it, with the roles `before` while those can't be loaded. */
  getPermitWithRoles(id: string, before?: OpenPermit): Promise<OpenPermit> {
    const permit = this.getPermit(id);
    return this.assignments.withRoles('permit_status', permit, this.assignments.ofPermit(id), before);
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
    return this.api.post({ _id: permitId, ...beside }, 'permit/create-permit-request');
  }

  /** What somebody decides about the permit on screen, and by what its record shows that just this was done. */
  decide(
    call: string,
    decision: Decision,
    isDone: NonNullable<Submission<OpenPermit>['isDone']>,
    sign = async () => ({}),
  ): Submission<OpenPermit> {
    const isConfinedSpace = this.auth.currentUserHR()?.permit_type === PermitType.confinedSpace;
    const slash = isConfinedSpace && SLASHED.includes(call) ? '/' : '';
    return {
      send: async () => this.api.post({ ...decision, ...(await sign()) }, `${slash}permit/${call}`),
      isDone: (now) => says(now.record.permit_forms, decision) && isDone(now),
    };
  }

  /** Whoever supervises the work hands its permit on to the issuer, or back. */
  reviewPermitRequest(_id: string, approved: boolean, comment?: string): Submission<OpenPermit> {
    const review = { _id, review_result: approved, review_comment: comment };
    // The permit itself may stay as it was: his own row says that it waits for its correction.
    const isReturned = ({ own }: OpenPermit) =>
      ['pending form completion', 'pending ammendment'].includes(own?.role_action ?? '');
    const isDone = approved ? is('SUBMITTED') : isReturned;
    return this.decide('review-permit-request', review, isDone, () => this.signature());
  }

  evaluatePermitRequest(_id: string, approved: boolean, comment: string): Submission<OpenPermit> {
    const evaluation = { _id, evaluation_result: approved, evaluate_comment: comment };
    const isDone = approved ? is('APPROVED', 'ACCEPTED') : is('REJECTED');
    return this.decide('evaluate-permit-request', evaluation, isDone);
  }

  closePermit(_id: string, permit_site_image_url: string): Submission<OpenPermit> {
    return this.decide('close-permit', { _id, permit_site_image_url }, is('CLOSED'));
  }

  terminatePermit(
    _id: string,
    terminate_comment: string,
    permit_site_image_url?: string,
  ): Submission<OpenPermit> {
    const end = { _id, terminate_comment, permit_site_image_url };
    return this.decide('terminate-permit', end, is('TERMINATED'));
  }

  /** A permit that has ended stays in its issuer's active list until then. */
  aknowledgePermitCompletion(_id: string, comment: string): Submission<OpenPermit> {
    const end = { _id, acknowledge_permit_complete_comment: comment };
    return this.decide('acknowledge-permit-complete', end, async () => !(await this.isActive(_id)));
  }

  async isActive(permitId: string): Promise<boolean> {
    const { permit_type } = (await this.auth.getCurrentUser())!;
    const rows = await this.assignments.active(permit_type!);
    return rows.some(({ permit_id, permit_change_id }) => permit_id === permitId && !permit_change_id);
  }

  /** People may be at work by now: he has to have seen how it stands. */
  cancelPermit(_id: string): Submission<OpenPermit> {
    const cancel = this.decide('cancel-permit-request', { _id }, is('CANCELLED'));
    return { ...cancel, dependsOn: (now) => now?.record.permit_status };
  }

  /** The face photo of the sign-in signs what the user sends. */
  async signature(): Promise<object> {
    const role = this.auth.loginRole().toLowerCase();
    return { [`${role}_last_login_fr_image_url`]: await this.faces.signature() };
  }
}
