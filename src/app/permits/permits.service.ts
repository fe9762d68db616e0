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
import { type PermitRecord, type PermitStatus, inCapitals, meaningOf, stateOf } from './permit-record';
import { RoleAssignmentsService } from './role-assignments.service';
import { RunningPermitsService } from './running-permits.service';

/** A decision about a permit, as it is sent to the server. */
type Decision = { _id: string } & Record<string, unknown>;

/** For confined space, the server has these requests at addresses with a second slash. */
const SLASHED = ['review-permit-request', 'evaluate-permit-request'];

/** A decision's comments and photos. The record has them under the same names, the latest one last. */
const COMMENTS_AND_PHOTOS = [
  'review_comment',
  'evaluate_comment',
  'terminate_comment',
  'acknowledge_permit_complete_comment',
  'permit_site_image_url',
];

/** Whether the latest comments and photos in a record are those of a decision. */
export function showsDecision(record: object | undefined, decision: Record<string, unknown>): boolean {
  const recorded = new Map<string, unknown>(Object.entries(record ?? {}));
  const latest = (name: string) => [recorded.get(name)].flat().at(-1);
  return COMMENTS_AND_PHOTOS.every(
    (name) => !decision[name] || isEquivalent({ [name]: latest(name) }, { [name]: decision[name] }),
  );
}

const is =
  (...statuses: PermitStatus[]) =>
  ({ record }: OpenPermit) =>
    statuses.includes(record.permit_status);

type PermitStep =
  'safe-distance' | 'project-details' | 'team-members' | 'permit-issuer' | 'work-type' | 'work-type-ppe';

/** The requests about permits, from draft to end, that are the same for both kinds. */
@Injectable({ providedIn: 'root' })
export class PermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly divisions = inject(DivisionsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly roles = inject(RoleService);
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly running = inject(RunningPermitsService);

  async getPermit(permitId: string, options?: CallOptions): Promise<PermitRecord> {
    const permit = inCapitals(await this.api.get<PermitRecord>(`permit/${permitId}`, options));
    if (meaningOf(permit?.permit_status).isOver) void this.running.end(permitId, permit.permit_status);
    return permit;
  }

  /** Loads the permit with its role assignments. While those can't be loaded, they are taken from `before`. */
  getPermitWithRoles(id: string, before?: OpenPermit): Promise<OpenPermit> {
    const permit = this.getPermit(id);
    return this.assignments.withRoles('permit_status', permit, this.assignments.ofPermit(id), before);
  }

  /** The permit that the server offers for copying, if there is one. */
  getPermitToDuplicate(): Promise<PermitRecord | null> {
    return this.api.get('permit/duplicate-permit-record');
  }

  /** Saves one step of a permit. */
  saveForms(permitId: string, step: PermitStep, permit_forms: object, beside?: object): Promise<void> {
    return this.api.post({ _id: permitId, permit_forms, ...beside }, `permit/update-${step}-form`);
  }

  /** Saves the state in which the work takes place. It determines who may take part. */
  getRequestorAdministrativeDivisionSelection(permitId: string, stateId: string): Promise<void> {
    const state = { administrative_division_id: stateId, administrative_division_type: 'STATE' };
    return this.api.post({ _id: permitId, ...state }, 'permit/administrative-division-selection');
  }

  updateTeamMembers(permitId: string, team: { field_team_members: FieldTeamMember[] }): Promise<void> {
    return this.saveForms(permitId, 'team-members', { permit_form_team_members: team });
  }

  /** Whether a member of the permit's team holds the certificate for `work`, by the server's name for it. */
  teamMembersRoleEligibilityCheck(permitId: string, work: string): Promise<boolean> {
    return this.roles.isCertified('permit/permit-team-members-role-eligibility-check', permitId, work);
  }

  /** What determines the possible Permit Issuers of a draft. The contract type only counts for users of contractors. */
  inState(permit: PermitRecord, permitType: PermitType): PermitInState {
    return {
      permitId: permit._id,
      permitType,
      stateId: stateOf(permit),
      isTp: !!permit.permit_is_TP && !!this.auth.currentUserHR()?.user.contractor,
    };
  }

  /** Saves the Permit Issuer. For a TP contract, the division is saved first. */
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

  /** Submits the draft as a permit request. */
  createPermit(permitId: string, beside?: object): Promise<void> {
    return this.api.post({ _id: permitId, ...beside }, 'permit/create-permit-request');
  }

  /** A decision about the permit on screen. `isDone` tells whether the permit's status shows it; comments are compared here. */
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
      isDone: (latest) => showsDecision(latest.record.permit_forms, decision) && isDone(latest),
    };
  }

  /** The supervisor of the work submits the permit to the Permit Issuer, or returns it for correction. */
  reviewPermitRequest(_id: string, approved: boolean, comment?: string): Submission<OpenPermit> {
    const review = { _id, review_result: approved, review_comment: comment };
    // The permit's status may stay the same. The user's own role assignment then says that a correction is pending.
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

  /** The Permit Issuer acknowledges that the work has ended. Until then, the permit stays in the list of active ones. */
  aknowledgePermitCompletion(_id: string, comment: string): Submission<OpenPermit> {
    const end = { _id, acknowledge_permit_complete_comment: comment };
    return this.decide('acknowledge-permit-complete', end, async () => !(await this.isActive(_id)));
  }

  async isActive(permitId: string): Promise<boolean> {
    const { permit_type } = (await this.auth.getCurrentUser())!;
    const rows = await this.assignments.active(permit_type!);
    return rows.some(({ permit_id, permit_change_id }) => permit_id === permitId && !permit_change_id);
  }

  /** Cancels the permit, if the user has seen its latest status: people may be at work by now. */
  cancelPermit(_id: string): Submission<OpenPermit> {
    const cancel = this.decide('cancel-permit-request', { _id }, is('CANCELLED'));
    const send = async () => {
      await cancel.send();
      void this.running.end(_id, 'CANCELLED');
    };
    return { ...cancel, send, dependsOn: (latest) => latest?.record.permit_status };
  }

  /** The face photo of the user's sign-in, which is sent as a signature. */
  async signature(): Promise<object> {
    const role = this.auth.loginRole().toLowerCase();
    return { [`${role}_last_login_fr_image_url`]: await this.faces.signature() };
  }
}
