import type { Person } from '../people/person';

/** An item complies, doesn't, or has no place on this site. */
export type CmAnswer = 'Yes' | 'No' | 'N/A';

/** A segment as the server keeps it, answered by one person. */
export interface CmAssessedSegment {
  name: string;
  /** Only when it is read. */
  info?: string | null;
  image_required?: boolean;
  /** Everything that an item can be filed under carries the item's one answer. */
  item: { name: string; cause_code: { category: string; comply?: CmAnswer | null }[] }[];
  remark?: string | null;
  image_urls?: string | string[] | null;
}

/** What somebody found on site. */
export interface CmAssessment {
  assessment?: CmAssessedSegment[] | null;
  summary_finding?: string | null;
  /** Why its verifier sent it back. */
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

/** A segment of a checklist's type, before anybody has answered. */
export interface CmSegmentConfig {
  name: string;
  info?: string | null;
  image_required?: boolean;
  item: { name: string; cause_code: string[] }[];
}

/** Somebody of the audited team: a user, or who was registered by hand. */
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
  /** Its name, when it is read. */
  service_category?: string;
  mode: string;
  cab_dp: string | null;
}

/** What the steps before the assessment send: where the site is, what is assessed there, and who has to do with it. */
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

/** An assessment of a work site. Whatever of it isn't recorded yet, or can't be told any more, is missing. */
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

/** A checklist in somebody's list. */
export interface CmChecklistListRow {
  checklist_id: string;
  checklist_number: string;
  created_at: number;
  checklist_status: string;
  /** What he has to do next; some of these words decide where it opens. */
  role_action: string;
}

/** A completed assessment that an inspector may choose. */
export interface CmCompletedAssessmentRow {
  _id: string;
  checklist_number: string;
  created_at: number;
  qa_assessor_user?: Pick<Person, 'full_name'> | null;
}

/** One that he has chosen. */
export interface CmCartEntry {
  _id: string;
  checklist_id: {
    _id: string;
    checklist_number: string;
    created_at: number;
    checklist_team_members?: { qa?: { assessor_id?: Pick<Person, 'full_name'> | null } | null } | null;
  };
}
