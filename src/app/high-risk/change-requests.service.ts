import { Injectable, inject } from '@angular/core';
import { ApiHttpService, type CallOptions } from '../core/api/api-http.service';
import { sendIdempotent } from '../core/api/timeouts';
import { isEquivalent } from '../core/merging';
import {
  type FieldTeamMember,
  type OnsiteTeamMember,
  type RegisteredTeamMember,
  presentIn,
} from '../people/person';
import { RoleService } from '../people/role.service';
import type { Submission } from '../records/open-record';
import { type Comments, allComments } from '../permits/comments';
import type { OpenChange } from './modalpopup/open-change';
import type { CertifiedWork } from '../high-risk-work/certificates';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { recordedWork } from '../high-risk-work/recorded-work';
import {
  type Companies,
  type PermitStatus,
  type RoleAssignment,
  inCapitals,
  mayBeDraft,
} from '../permits/permit-record';
import { showsDecision } from '../permits/permits.service';

/** A request to change a running high-risk permit. */
export interface PermitChangeRecord {
  _id: string;
  permit_change_status: PermitStatus;
  created_by_id?: Companies | null;
  review_comment?: Comments['review_comment'];
  /** `kind` is the server's name for the combination of both types. */
  permit_change_forms?: (PermitChangeForm & { kind: string })[];
}

/** Whether the request was submitted, so that others decide on it or have decided. */
export function isSubmitted({ permit_change_status }: PermitChangeRecord): boolean {
  return !mayBeDraft(permit_change_status) && permit_change_status !== 'CANCELLED';
}

/** Whether the request was rejected. After a Supervisor's rejection, the status may be CREATED as before, with a comment. */
export function isReturned({ permit_change_status, review_comment }: PermitChangeRecord): boolean {
  return (
    permit_change_status === 'REJECTED' ||
    (permit_change_status === 'CREATED' && allComments({ review_comment }).length > 0)
  );
}

/** One change: 1 adds a member of the field team, 2 removes one, 4 adds work. */
export type PermitChangeForm =
  | ({ permit_change_form_type: 1 | 2 } & (ChangedRegisteredMember | ChangedOnsiteMember))
  | { permit_change_form_type: 4; permit_form_work_type_high_risk: HighRiskWork };

/** For a member who leaves, only the type and the id are sent. Responses have the other fields, too. */
type ChangedRegisteredMember = Pick<RegisteredTeamMember, 'team_member_type' | 'team_member_id'> &
  Partial<RegisteredTeamMember>;
type ChangedOnsiteMember = Pick<OnsiteTeamMember, 'team_member_type' | 'identity_number'> &
  Partial<OnsiteTeamMember>;

/**
 * The members who join or leave the team, and the work that is added. Duplicates count once: a browser may repeat a request
 * after the connection broke. `isWhole` is false if the request also has changes that this app doesn't know.
 */
export function changesIn({ permit_change_forms }: PermitChangeRecord): {
  added: FieldTeamMember[];
  removed: FieldTeamMember[];
  work: HighRiskWork[];
  isWhole: boolean;
} {
  const forms = presentIn(permit_change_forms);
  const members = (...kinds: string[]) =>
    forms.filter(({ kind }) => kinds.includes(kind)) as unknown as FieldTeamMember[];
  const added = members('PermitChangeFormAddRegisteredTeamMember', 'PermitChangeFormAddOnsiteTeamMember');
  const removed = members(
    'PermitChangeFormRemoveRegisteredTeamMember',
    'PermitChangeFormRemoveOnsiteTeamMember',
  );
  // A request that only changes the team has a form without any work.
  const work = forms.flatMap((form) => {
    const content = 'permit_form_work_type_high_risk' in form && form.permit_form_work_type_high_risk;
    if (content) return [content];
    return form.kind === 'PermitChangeFormAddHighRiskWorkType' ? [{}] : [];
  });
  const isWhole = added.length + removed.length + work.length === (permit_change_forms ?? []).length;
  const isNew = (form: HighRiskWork, index: number) =>
    !work.slice(0, index).some((other) => isSameWork(other, form));
  return { added: eachOnce(added), removed: eachOnce(removed), work: work.filter(isNew), isWhole };
}

/** Removes duplicates. Two people with the same identity number both stay, so that the user who decides sees both. */
function eachOnce(members: FieldTeamMember[]): FieldTeamMember[] {
  // What follows a "?" in a photo's address is a signature, which may differ.
  const identityOf = (member: FieldTeamMember) =>
    member.team_member_type === 1
      ? member.team_member_id
      : [member.identity_number, member.full_name, member.team_member_image_url?.split('?')[0]].join(' ');
  return [...new Map(members.map((member) => [identityOf(member), member])).values()];
}

/** Requests to change a running high-risk permit, from draft to decision. An empty comment is sent as "-". */
@Injectable({ providedIn: 'root' })
export class ChangeRequestsService {
  private readonly api = inject(ApiHttpService);
  private readonly roles = inject(RoleService);

  async getSelectedHighRiskChangePermit(changeId: string): Promise<PermitChangeRecord> {
    return inCapitals(await this.api.get<PermitChangeRecord>(`permit/permit-change/${changeId}`));
  }

  getSelectedModifyPermitSummaryComment(changeId: string, options?: CallOptions): Promise<Comments> {
    return this.api.get(`permit/permit-change/permit-change-summary/${changeId}`, options);
  }

  createDraftRequestorPermitModification({
    permit_id,
    permit_number,
  }: Pick<RoleAssignment, 'permit_id' | 'permit_number'>): Promise<{ _id: string }> {
    const draft = { permit_id, permit_change_title: ` Permit no. ${permit_number} Modification` };
    return this.api.post(draft, 'permit/permit-change/draft-permit-change-request');
  }

  /** Adds changes to those that the draft already has. */
  updateDraftRequestorPermitModification(
    changeId: string,
    permit_change_forms: PermitChangeForm[],
  ): Promise<void> {
    const changes = { _id: changeId, permit_change_forms };
    return this.api.post(changes, 'permit/permit-change/update-permit-change-request');
  }

  /** Submits the draft. */
  createPermitModificationChangeRequest(changeId: string): Promise<void> {
    return sendIdempotent(
      () => this.api.post({ _id: changeId }, 'permit/permit-change/create-permit-change-request'),
      async () => isSubmitted(await this.getSelectedHighRiskChangePermit(changeId)),
    );
  }

  /** Whether a member of the changed team holds the certificate. */
  getRequestorChangePermitTeamMemberRoleEligibilityCheck(
    changeId: string,
    work: CertifiedWork,
  ): Promise<boolean> {
    const call = 'permit/permit-change/permit-change-team-members-role-eligibility-check';
    return this.roles.isCertified(call, changeId, work);
  }

  updateSupervisorModifyPermitSubmissionToPermitIssuer(
    _id: string,
    confirmed: boolean,
    comment: string,
  ): Submission<OpenChange> {
    const review = { _id, review_change_result: confirmed, review_comment: comment };
    // After a rejection, the status may be CREATED as before.
    const outcomes: PermitStatus[] = confirmed ? ['SUBMITTED'] : ['CREATED', 'REJECTED'];
    const decision = this.decide('review-permit-change-request', review, outcomes);
    // A rejected request that has to be reviewed again still shows the earlier review. Only the role assignment tells. Otherwise
    // `submit` could take it for the new one, if the user changes the comment after an attempt without a response.
    const isReviewed = ({ record, own }: OpenChange) =>
      record.permit_change_status !== 'REJECTED' || (!!own && own.role_action !== 'review and resubmit');
    return { ...decision, isDone: async (change) => isReviewed(change) && decision.isDone!(change) };
  }

  updatePermitIssuerModifyPermitApprovalSubmission(
    _id: string,
    approved: boolean,
    comment: string,
  ): Submission<OpenChange> {
    const evaluation = { _id, evaluate_change_result: approved, evaluate_comment: comment };
    return this.decide('evaluate-permit-change-request', evaluation, [approved ? 'APPROVED' : 'REJECTED']);
  }

  /** A decision. It is done once the request has one of these statuses, and its summary has the comment. */
  private decide(
    call: string,
    decision: { _id: string } & Record<string, unknown>,
    outcomes: PermitStatus[],
  ): Submission<OpenChange> {
    return {
      send: () => this.api.post(decision, `permit/permit-change/${call}`),
      isDone: async ({ record }) =>
        outcomes.includes(record.permit_change_status) &&
        showsDecision(await this.getSelectedModifyPermitSummaryComment(decision._id), decision),
    };
  }

  updateHighRiskCancelCurrentModifyPermit(changeId: string): Promise<void> {
    return this.api.post({ _id: changeId }, 'permit/permit-change/cancel-permit-change-request');
  }
}

/** Whether users would see no difference between the two. */
function isSameWork(one: HighRiskWork, other: HighRiskWork): boolean {
  return isEquivalent(recordedWork(one), recordedWork(other));
}
