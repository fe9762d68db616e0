import type { FieldTeamMember, OnsiteTeamMember, Person } from '../people/person';
import type { ObjectDetection } from '../photos/photo';
import type { HighRiskWork, SafetyDistance } from './high-risk-record';

export type PermitStatus =
  | 'DRAFT'
  | 'CREATED'
  | 'SUBMITTED'
  | 'APPROVED'
  | 'ACCEPTED'
  | 'REJECTED'
  | 'CLOSED'
  | 'AUTOCLOSED'
  | 'TERMINATED';

/** What the server asks of a role holder, where screens act on it: its very words. */
export type Duty =
  | 'to complete form'
  | 'review and submit'
  | 'review and resubmit'
  | 'acknowledge rejection'
  | 'pending ES acceptance'
  | 'declare entry and start work'
  | 'start work and close';

/** One row of a permit list: what one role has to do next on one permit. Times are epoch milliseconds. */
export interface RoleAssignment {
  _id: string;
  permit_id: string;
  permit_number: string;
  role: string;
  /** Texts that are no duties come as they are and are only shown. */
  role_action: Duty | 'any other text';
  role_user_id: string;
  role_user_fullname?: string;
  permit_status: PermitStatus;
  created_at: number;
  updated_at: number;
  in_app_action_needed?: boolean;
  /** Entrants only; null until declared. */
  entry_time?: number | null;
  exit_time?: number | null;
  /** Rows of a change request only. */
  kind?: 'PermitChangeRoleAssignment';
  permit_change_id?: string;
  permit_change_number?: string;
  permit_change_status?: string;
}

/** A permit as the server gives it back, of either kind. Sections are missing until their step was saved. */
export interface PermitRecord {
  _id: string;
  permit_number: string;
  permit_status: PermitStatus;
  /** "PermitHighRiskHighVoltage" marks work near high voltage. */
  kind?: string;
  contractor_id?: { name?: string | null } | null;
  tenant_id?: { name?: string };
  permit_division_obj?: { name?: string; division_value_list?: { _id: string }[] };
  activity_logs?: { activity_type: string; created_at: number }[];
  permit_is_TP?: boolean;
  registered_team_members?: (Person & { team_member_image_url?: string })[];
  onsite_team_members?: OnsiteTeamMember[];
  created_at: number;
  updated_at: number;
  is_face_respirator?: boolean;
  approve_hotwork_date?: number;
  permit_forms?: PermitForms;
}

export interface PermitForms {
  permit_form_project_details?: StoredProjectDetails;
  permit_form_team_members?: TeamMembers;
  permit_form_permit_issuer?: {
    division_id?: string;
    /** Top level first. */
    division_values?: { division_value_id: string; division_value_name?: string }[];
    permit_issuer_id?: Person;
  };
  permit_form_work_type_confined_space?: {
    form_segment_es?: EsSegment;
    form_segment_agt?: AgtSegment;
    /** One entry for each declaration; an entrant's last one counts. */
    form_segment_ae?: AeDeclaration[];
    form_segment_sp?: SpSegment;
  };
  permit_form_work_type_high_risk?: HighRiskWork;
  permit_form_safety_distance?: SafetyDistance;
  /** Newest last. */
  review_comment?: string[];
  evaluate_comment?: string[];
  submit_comment?: string;
  terminate_comment?: string;
  permit_site_image_url?: string;
}

/** What each role holder has recorded on a confined-space permit so far. */
export function partsOf(permit?: PermitRecord) {
  return permit?.permit_forms?.permit_form_work_type_confined_space ?? {};
}

/** As a step sends them. */
export interface ProjectDetails {
  administrative_division_type: 'STATE';
  /** The state in which the work lies. */
  administrative_division_id: string;
  order_number_category?: string;
  vendor_number?: string | null;
  /** The order number. */
  project_title?: string;
  project_number?: string;
  project_location?: string | null;
  kq_supervisor?: string;
  kq_contact_number?: string;
  confined_space_number?: string;
  project_coordinates?: { lat: number | string; long: number | string; address?: string | null };
}

export interface StoredProjectDetails extends Omit<ProjectDetails, 'administrative_division_id'> {
  administrative_division_id: { _id: string };
  additional_documents_image_url?: { document_image_url: string }[];
  estimated_working_duration_seconds?: number;
}

/** The people of a confined-space permit as its team step sends them. */
export interface ConfinedSpaceTeam {
  es_id: string;
  agt_id: string;
  sp_id: string;
  ae_team_members: { ae_id: string }[];
  /** The issuer is chosen later. */
  pi_id: '';
  field_team_members: FieldTeamMember[];
}

export interface HighRiskTeam {
  requester_id: string;
  supervisor_id: string;
  field_team_members: FieldTeamMember[];
}

/** The role holders as read back; the photos are those of their latest sign-in. */
export interface TeamMembers {
  es_id?: Person;
  agt_id?: Person;
  sp_id?: Person;
  ae_team_members?: { ae_id: Person; ae_last_login_fr_image_url?: string }[];
  es_last_login_fr_image_url?: string;
  agt_last_login_fr_image_url?: string;
  sp_last_login_fr_image_url?: string;
  requester_id?: Person;
  supervisor_id?: Person;
  requester_last_login_fr_image_url?: string;
  supervisor_last_login_fr_image_url?: string;
  field_team_members?: FieldTeamMember[];
}

/** The Entry Supervisor's hot work, its precautions and their evidence. */
export interface EsSegment {
  welding_selected?: boolean;
  oxyacetylene_cutting_selected?: boolean;
  grinding_selected?: boolean;
  heat_shrink_selected?: boolean;
  plumbing_closure_selected?: boolean;
  fire_extinguisher_selected?: boolean;
  face_respirator_selected?: boolean;
  team_image_url?: string;
  face_respirator_image_url?: string;
  fire_extinguisher_image_url?: string;
  fire_extinguisher_image_recognition?: ObjectDetection[] | null;
  is_agree_hot_work?: boolean | null;
  agreed_hot_work_at?: number | null;
}

export type Reading = number | string | null;

/** The gas detector and its two sets of readings. A reading may travel as text. */
export interface AgtSegment {
  PGD_calibration_expiry_date?: number | null;
  PGD_calibration_expiry_date_image_url?: string;
  PGD_accessories_image_url?: string;
  PGD_accessories_image_recognition?: ObjectDetection[];
  first_reading_datetime?: number;
  first_intake_methane?: Reading;
  first_intake_oxygen?: Reading;
  first_carbon_monoxide?: Reading;
  first_hydrogen_sulfide?: Reading;
  first_reading_image_url?: string;
  second_reading_datetime?: number;
  second_intake_methane?: Reading;
  second_intake_oxygen?: Reading;
  second_carbon_monoxide?: Reading;
  second_hydrogen_sulfide?: Reading;
  second_reading_image_url?: string;
}

export interface AeDeclaration {
  ae_id: string;
  is_healthy: boolean;
  entry_time?: number | null;
  exit_time?: number | null;
}

/** What the stand-by person photographs, as the members of his record begin. */
export type StandByEvidence =
  | 'work_tools'
  | 'hygine_tools'
  | 'safety_tools'
  | 'personal_protective'
  | 'traffic_control_front'
  | 'traffic_control_middle'
  | 'traffic_control_back';

/** The stand-by person's tools, protective equipment and traffic control. */
export type SpSegment = {
  SSKL_approve_date?: number;
  /** The traffic-control sign's id; free text when the permit was captured offline. */
  input_rajah?: string;
} & {
  /** A list, but a text where there is only one: the protective equipment, and all that was captured offline. */
  [Photos in `${StandByEvidence}_image_url`]?: string | string[];
} & { [Found in `${StandByEvidence}_image_recognition`]?: ObjectDetection[] };
