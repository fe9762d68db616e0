import { Injectable, inject } from '@angular/core';
import { ApiHttpService, type CallOptions, query } from '../core/api/api-http.service';
import { PermitType } from '../core/session/sign-in-record';
import type { HighRiskWork, SafetyDistance } from '../high-risk-work/high-risk-work';
import type { FieldTeamMember } from '../people/person';
import type { PermitRecord, ProjectDetails, RoleAssignment } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { RoleAssignmentsService } from '../permits/role-assignments.service';
import type { Comments } from '../permits/comments';
import { highRiskMember } from './high-risk-member';

interface HighRiskTeam {
  requester_id: string;
  supervisor_id: string;
  field_team_members: FieldTeamMember[];
}

export type EndedStatus = 'CLOSED' | 'AUTOCLOSED' | 'TERMINATED';

/** The requests that only high-risk permits have. `PermitsService` has those that are the same for both kinds of permits. */
@Injectable({ providedIn: 'root' })
export class HighRiskPermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly permits = inject(PermitsService);

  /** The signed-in user's active permits and change requests. */
  getRequestorActivePermit(): Promise<RoleAssignment[]> {
    return this.assignments.active(PermitType.highRisk);
  }

  /** The latest ten permits with this status. */
  getRequestorInActivePermit(status: EndedStatus): Promise<RoleAssignment[]> {
    const ended = query({ permit_status: status, permit_type: PermitType.highRisk, max_record_count: 10 });
    return this.assignments.rows(`get-inactive-permit-list?${ended}`);
  }

  getSelectedPermitSummaryComment(permitId: string, options?: CallOptions): Promise<Comments> {
    return this.api.get(`permit/permit-summary/${permitId}`, options);
  }

  createHRPermit({ nearHighVoltage = false } = {}): Promise<PermitRecord> {
    const category = nearHighVoltage ? { permit_hr_category: 2 } : {};
    return this.api.post({ permit_type: PermitType.highRisk, ...category }, 'permit');
  }

  updateSafeDistanceForm(permitId: string, { safe = {}, not_safe = {} }: SafetyDistance): Promise<void> {
    return this.permits.saveForms(permitId, 'safe-distance', {
      permit_form_safety_distance: { safe, not_safe },
    });
  }

  updateRequestorPermitProjectDetails(
    { _id, permit_forms: stored }: PermitRecord,
    details: ProjectDetails,
    { hours, permissionLetter = '', isTp }: { hours: number; permissionLetter?: string; isTp?: boolean },
  ): Promise<void> {
    // The server requires the sections of later steps, one of them misspelt, and an input text. Sections that the draft already
    // has are left out, because sending them would empty them.
    const forms = {
      permit_form_team_member: {},
      ...(!stored?.permit_form_permit_issuer && { permit_form_permit_issuer: {} }),
      ...(!stored?.permit_form_work_type_high_risk && { permit_form_work_type_high_risk: {} }),
      permit_form_project_details: {
        ...details,
        additional_documents_image_url: { document_image_url: permissionLetter },
        additional_input_text: { input_text: 'test input text saja' },
        estimated_working_duration_seconds: hours * 60 * 60,
      },
    };
    return this.permits.saveForms(_id, 'project-details', forms, { permit_is_TP: isTp });
  }

  updateRequestorPermitTeamMembers(permitId: string, team: HighRiskTeam): Promise<void> {
    const field_team_members = team.field_team_members
      .toSorted((one, other) => one.team_member_type - other.team_member_type)
      .map(highRiskMember);
    return this.permits.saveForms(permitId, 'team-members', {
      permit_form_team_members: { ...team, field_team_members },
    });
  }

  /** Saves the five categories of work. */
  updateRequestorHRWorkType(permitId: string, work: HighRiskWork): Promise<void> {
    return this.permits.saveForms(permitId, 'work-type', { permit_form_work_type_high_risk: work });
  }

  /** Saves equipment, safety measures and the checklist's confirmation. After a rejection, this submits the permit again. */
  updateRequestorPermitPPEAndSafetyMeasures(permitId: string, work: HighRiskWork): Promise<void> {
    return this.permits.saveForms(permitId, 'work-type-ppe', { permit_form_work_type_high_risk: work });
  }

  /** Submits the application with the Requestor's signature. */
  async updateRequestorPermitSubmission(permitId: string): Promise<void> {
    await this.permits.createPermit(permitId, await this.permits.signature());
  }

  /** Deletes a draft. If it was submitted without a response, it is kept, because people may be at work by now. */
  async deleteRequestorCurrentPermit(permitId: string): Promise<void> {
    const { permit_status } = await this.permits.getPermit(permitId);
    if (permit_status === 'DRAFT') await this.api.delete(`permit/${permitId}`);
  }
}
