import type { WorkflowRecord, RoleRow, Section } from '../workflow.ts';

/** What permits and change requests have in common. */
interface Decided extends WorkflowRecord {
  /** The comments on each decision, newest last. */
  review_comment: string[];
  evaluate_comment: string[];
}

interface PermitRow extends RoleRow {
  /** Entrants only; null until the entry or exit. */
  entry_time?: number | null;
  exit_time?: number | null;
}

export interface Permit extends Decided {
  /** 1 is a confined space, 2 high risk. */
  permit_type: number;
  rows: PermitRow[];
  kind: string;
  permit_is_TP?: boolean;
  activity_logs: { activity_type: string; created_at: number }[];
  /** The forms as they were sent, with ids where the record has people. */
  permit_forms: PermitForms;
}

export interface PermitChange extends Decided {
  permit_id: string;
  permit_change_title: string;
  permit_change_forms: ChangeForm[];
}

export interface PermitForms extends Section {
  permit_form_project_details?: Section & {
    administrative_division_id?: string;
    additional_documents_image_url?: unknown;
  };
  permit_form_team_members?: Team;
  permit_form_permit_issuer?: Section & {
    division_id?: string;
    division_values?: { division_value_id: string }[];
    permit_issuer_id?: string;
  };
  /** Contains all declarations of each entrant, not only the latest. */
  permit_form_work_type_confined_space?: Section & {
    form_segment_es?: { face_respirator_selected?: boolean; agreed_hot_work_at?: number | null };
    form_segment_ae?: { ae_id: string; is_healthy: boolean; entry_time?: number; exit_time?: number }[];
  };
  permit_form_work_type_high_risk?: Section;
}

interface Team extends Section {
  es_id?: string;
  agt_id?: string;
  sp_id?: string;
  requester_id?: string;
  ae_team_members?: { ae_id: string; ae_last_login_fr_image_url?: string }[];
  supervisor_id?: string;
  field_team_members?: FieldTeamMember[];
}

/** `team_member_type` is 1 for a registered member, 2 for one without an account. */
export interface FieldTeamMember extends Section {
  team_member_type: number;
  team_member_id?: string;
  team_member_image_url?: string;
  identity_number?: string;
  certifications?: (Section & { certification_type_id: string; certification_expiry_date: number })[];
}

/** `permit_change_form_type`: 1 adds a member, 2 removes one, 4 adds work types. */
export interface ChangeForm extends Partial<FieldTeamMember> {
  permit_change_form_type: 1 | 2 | 4;
  /** The server's name for the combination of both types. */
  kind?: string;
  permit_form_work_type_high_risk?: Section;
}
