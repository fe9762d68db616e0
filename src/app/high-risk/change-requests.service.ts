import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { once } from '../core/api/once';
import { same } from '../core/merging';
import {
  type FieldTeamMember,
  type OnsiteTeamMember,
  type RegisteredTeamMember,
  presentIn,
} from '../people/person';
import { RoleService } from '../people/role.service';
import type { Act } from '../records/open-record';
import type { Comments } from './comments';
import type { OpenChange } from './modalpopup/open-change';
import type { CertifiedWork } from '../high-risk-work/certificates';
import type { HighRiskWork } from '../high-risk-work/record';
import { recordedWork } from '../high-risk-work/recorded-work';
import { type PermitStatus, type RoleAssignment, inCapitals } from '../permits/permit-record';
import { says } from '../permits/permits.service';
import { goneIfRefused } from '../permits/unfinished-draft.service';

/** A request to change a running high-risk permit. */
export interface PermitChangeRecord {
  _id: string;
  permit_change_status: PermitStatus;
  /** `kind` is the server's name for what the two types say. */
  permit_change_forms?: (PermitChangeForm & { kind: string })[];
}

/** One change: 1 adds a member of the field team, 2 removes one, 4 adds work. */
export type PermitChangeForm =
  | ({ permit_change_form_type: 1 | 2 } & (ChangedRegisteredMember | ChangedOnsiteMember))
  | { permit_change_form_type: 4; permit_form_work_type_high_risk: HighRiskWork };

/** Of a member who leaves, only his type and number are sent; the server reads back the rest too. */
type ChangedRegisteredMember = Pick<RegisteredTeamMember, 'team_member_type' | 'team_member_id'> &
  Partial<RegisteredTeamMember>;
type ChangedOnsiteMember = Pick<OnsiteTeamMember, 'team_member_type' | 'identity_number'> &
  Partial<OnsiteTeamMember>;

/**
 * Who joins or leaves the team, and the work that is added, form by form. A browser sends again what a broken connection
 * left unanswered: that counts once. `isWhole` is false where the request asks for something else too.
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
    if ('permit_form_work_type_high_risk' in form) return [form.permit_form_work_type_high_risk ?? {}];
    return form.kind === 'PermitChangeFormAddHighRiskWorkType' ? [{}] : [];
  });
  const isWhole = added.length + removed.length + work.length === (permit_change_forms ?? []).length;
  const isNew = (form: HighRiskWork, place: number) =>
    !work.slice(0, place).some((other) => isSameWork(other, form));
  return { added: eachOnce(added), removed: eachOnce(removed), work: work.filter(isNew), isWhole };
}

/** Under one number there may stand two people: whoever decides sees both. */
function eachOnce(members: FieldTeamMember[]): FieldTeamMember[] {
  const whoIs = (member: FieldTeamMember) =>
    member.team_member_type === 1
      ? member.team_member_id
      : [member.identity_number, member.full_name, member.team_member_image_url].join(' ');
  return [...new Map(members.map((member) => [whoIs(member), member])).values()];
}

/** Requests to change a running high-risk permit, from draft to decision. Their comments are "-" when empty. */
@Injectable({ providedIn: 'root' })
export class ChangeRequestsService {
  private readonly api = inject(ApiHttpService);
  private readonly roles = inject(RoleService);

  async getSelectedHighRiskChangePermit(changeId: string): Promise<PermitChangeRecord> {
    return inCapitals(await this.api.get<PermitChangeRecord>(`permit/permit-change/${changeId}`));
  }

  getSelectedModifyPermitSummaryComment(changeId: string): Promise<Comments> {
    return this.api.get(`permit/permit-change/permit-change-summary/${changeId}`);
  }

  createDraftRequestorPermitModification({
    permit_id,
    permit_number,
  }: Pick<RoleAssignment, 'permit_id' | 'permit_number'>): Promise<{ _id: string }> {
    const draft = { permit_id, permit_change_title: ` Permit no. ${permit_number} Modification` };
    return this.api.post(draft, 'permit/permit-change/draft-permit-change-request');
  }

  /**
   * A draft that asks for nothing but these changes. Updates only ever add: where this one holds what nobody asks for any
   * more, a new one takes its place. What was handed in stays as it is, for those who decide on it: then there is none,
   * unless it asks for just this and only the answer got lost.
   */
  async draftFor(
    forms: PermitChangeForm[],
    changeId: string,
    permit: Pick<RoleAssignment, 'permit_id' | 'permit_number'>,
  ): Promise<{ _id: string; isHandedIn?: boolean } | undefined> {
    const { permit_change_forms, permit_change_status } =
      await this.getSelectedHighRiskChangePermit(changeId);
    const isAskedFor = presentIn(permit_change_forms).every((other) =>
      forms.some((form) => isIn(form, other)),
    );
    if (permit_change_status === 'DRAFT') {
      if (isAskedFor) return { _id: changeId };
      await this.updateHighRiskCancelCurrentModifyPermit(changeId).catch(goneIfRefused);
    } else if (permit_change_status !== 'CANCELLED') {
      const isHandedIn = permit_change_status !== 'REJECTED' && isAskedFor;
      return isHandedIn && asksFor({ permit_change_forms }, forms)
        ? { _id: changeId, isHandedIn }
        : undefined;
    }
    return this.createDraftRequestorPermitModification(permit);
  }

  /** What the draft holds already isn't asked for twice: only the answer may have got lost. */
  async updateDraftRequestorPermitModification(changeId: string, forms: PermitChangeForm[]): Promise<void> {
    const draft = await this.getSelectedHighRiskChangePermit(changeId);
    const stored = presentIn(draft.permit_change_forms);
    const permit_change_forms = forms.filter((form) => !stored.some((other) => isIn(form, other)));
    if (forms.length && !permit_change_forms.length) return;
    const changes = { _id: changeId, permit_change_forms };
    await this.api.post(changes, 'permit/permit-change/update-permit-change-request');
  }

  /** Hands the draft in. */
  createPermitModificationChangeRequest(changeId: string): Promise<void> {
    return once(
      () => this.api.post({ _id: changeId }, 'permit/permit-change/create-permit-change-request'),
      async () => {
        const { permit_change_status } = await this.getSelectedHighRiskChangePermit(changeId);
        return permit_change_status !== 'DRAFT' && permit_change_status !== 'CANCELLED';
      },
    );
  }

  /** Whether somebody in the changed team holds the certificate. */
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
  ): Act<OpenChange> {
    const review = { _id, review_change_result: confirmed, review_comment: comment };
    return this.decide('review-permit-change-request', review, confirmed ? 'SUBMITTED' : 'REJECTED');
  }

  updatePermitIssuerModifyPermitApprovalSubmission(
    _id: string,
    approved: boolean,
    comment: string,
  ): Act<OpenChange> {
    const evaluation = { _id, evaluate_change_result: approved, evaluate_comment: comment };
    return this.decide('evaluate-permit-change-request', evaluation, approved ? 'APPROVED' : 'REJECTED');
  }

  /** A request's summary has all that was said about it. */
  private decide(
    call: string,
    decision: { _id: string } & Record<string, unknown>,
    outcome: PermitChangeRecord['permit_change_status'],
  ): Act<OpenChange> {
    return {
      send: () => this.api.post(decision, `permit/permit-change/${call}`),
      isDone: async ({ record }) =>
        record.permit_change_status === outcome &&
        says(await this.getSelectedModifyPermitSummaryComment(decision._id), decision),
    };
  }

  updateHighRiskCancelCurrentModifyPermit(changeId: string): Promise<void> {
    return this.api.post({ _id: changeId }, 'permit/permit-change/cancel-permit-change-request');
  }
}

/** Whether a request asks for all of this. */
export function asksFor(
  { permit_change_forms }: Pick<PermitChangeRecord, 'permit_change_forms'>,
  forms: PermitChangeForm[],
): boolean {
  const stored = presentIn(permit_change_forms);
  return forms.every((form) => stored.some((other) => isIn(form, other)));
}

/** Whether the server has this form. It may have filled in more, inside too: ids, dates, who it is that leaves. */
function isIn(form: PermitChangeForm, stored: PermitChangeForm): boolean {
  if (form.permit_change_form_type !== 4) return holds(stored, form);
  return (
    stored.permit_change_form_type === 4 &&
    isSameWork(form.permit_form_work_type_high_risk, stored.permit_form_work_type_high_risk)
  );
}

/** Whoever reads the two sees no difference. */
function isSameWork(one: HighRiskWork, other: HighRiskWork): boolean {
  return same(recordedWork(one), recordedWork(other));
}

function holds(stored: unknown, sent: unknown): boolean {
  if (!sent || typeof sent !== 'object') return same(stored, sent);
  const known = new Map<string, unknown>(Object.entries(stored ?? {}));
  const isWhole = !Array.isArray(sent) || sent.length === known.size;
  return isWhole && Object.entries(sent).every(([name, value]) => holds(known.get(name), value));
}
