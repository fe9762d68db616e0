import type { Person } from '../people/person';

/** An item complies, doesn't comply, or isn't applicable. */
export type CmAnswer = 'Yes' | 'No' | 'N/A';

/** A segment as the server stores it, with one person's answers. */
export interface CmAssessedSegment {
  name: string;
  /** Only in responses. */
  info?: string | null;
  image_required?: boolean;
  /** An item has one answer, which the server stores under each of its categories. */
  item: { name: string; cause_code: { category: string; comply?: CmAnswer | null }[] }[];
  remark?: string | null;
  image_urls?: string | string[] | null;
}

/** The findings of an assessment or an inspection. */
export interface CmAssessment {
  assessment?: CmAssessedSegment[] | null;
  summary_finding?: string | null;
  /** Why the verifier returned it. */
  revert_remark?: string | null;
}

/** A segment with the assessor's answers and the inspector's beside them. */
export interface CmCombinedSegment {
  name: string;
  info?: string | null;
  image_required?: boolean;
  item: {
    name: string;
    cause_code: { category: string; qa_comply?: CmAnswer | null; ci_comply?: CmAnswer | null }[];
  }[];
  qa_remark?: string | null;
  ci_remark?: string | null;
  qa_image_urls?: string | string[] | null;
  ci_image_urls?: string | string[] | null;
}

/** A segment of a type of checklist, without answers. */
export interface CmSegmentConfig {
  name: string;
  info?: string | null;
  image_required?: boolean;
  item: { name: string; cause_code: string[] }[];
}

/** A member of the audited team: a user (1), or a person who was registered by hand (2). */
export type CmTeamMemberEntry =
  | { team_member_id: string; team_member_type: 1 }
  | { full_name: string; team_member_image_url: string; identity_number: string; team_member_type: 2 };

interface CmProjectDetails {
  /** The order number. */
  title: string;
  order_number_category: string;
  vendor_number: string | null;
  work_detail: string;
  coordinates: { lat: string; long: string; address?: string | null };
  roll_call: 'Yes' | 'No';
  service_category_id: string;
  /** The category's name, only in responses. */
  service_category?: string;
  mode: string;
  cab_dp: string | null;
}

/** The site's state and division. */
export interface CmRegionalInfo {
  division_value_ids: string[];
  division_id: string;
  administrative_division_id: string;
}

export interface CmDetails {
  checklist_type_name: string;
  checklist_type_id: string;
  checklist_project_details: CmProjectDetails;
  contractor_id: string;
  assessment_type_id: string;
}

export interface CmTeam {
  auditee: { team_leader_id: string; auditee_team_members: CmTeamMemberEntry[] };
  qa: {
    assessor_id: string;
    assessor_image_url: '';
    assessor_team_members: [];
    verifier_id: string;
    verifier_image_url: '';
  };
}

/** The body of an assessment or inspection. */
export interface AssessmentToSave {
  _id: string;
  checklist_segment: { assessment: CmAssessedSegment[]; summary_finding?: string | null };
  checklist_team_members?: { ci: { verifier_id: string; verifier_image_url: '' } };
}

/** The assessment of a work site. Parts that aren't recorded yet, or refer to something deleted, are missing. */
export interface CmChecklistRecord {
  _id: string;
  checklist_number: string;
  checklist_status: string;
  created_at: number;
  tenant_id?: { _id: string } | null;
  company_name?: string | null;
  checklist_type_id?: string | null;
  checklist_type_name?: string | null;
  assessment_type_id?: { name: string } | null;
  checklist_regional_info?: object | null;
  checklist_project_details?: Partial<CmProjectDetails> | null;
  checklist_team_members?: {
    auditee?: { team_leader_id?: Person | null; auditee_team_members?: unknown[] | null } | null;
    qa?: { verifier_id?: Person | null } | null;
    ci?: { verifier_id?: Person | null } | null;
  } | null;
  /** The audited team by name. */
  auditee?: {
    onsite_team_members?: (Pick<Person, 'full_name'> | null)[] | null;
    registered_team_members?: (Pick<Person, 'full_name'> | null)[] | null;
  } | null;
  checklist_segment?: { qa?: CmAssessment | null; ci?: CmAssessment | null } | null;
  qaci_checklist_assessment?: CmCombinedSegment[] | null;
}

/** A checklist in a user's list. */
export interface CmChecklistListRow {
  checklist_id: string;
  checklist_number: string;
  created_at: number;
  checklist_status: string;
  /** What the user has to do next. It decides on which screen the checklist opens. */
  role_action: string;
}

/** A completed assessment that an inspector may select. */
export interface CmCompletedAssessmentRow {
  _id: string;
  checklist_number: string;
  created_at: number;
  qa_assessor_user?: Pick<Person, 'full_name'> | null;
}

/** An assessment in the inspector's selection. */
export interface CmCartEntry {
  _id: string;
  checklist_id: {
    _id: string;
    checklist_number: string;
    created_at: number;
    checklist_team_members?: { qa?: { assessor_id?: Pick<Person, 'full_name'> | null } | null } | null;
  };
}
