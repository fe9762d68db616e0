import type { FieldTeamMember, OnsiteTeamMember, Person } from '../people/person';

/** What a status means. With neither `isAhead` nor `isOver`, people may be at work, and the work can be ended. */
interface Meaning {
  /** The permit can be corrected, because no decision is pending. */
  mayBeCorrected?: boolean;
  /** Work hasn't started yet. Only high-risk work may already start once it is approved. */
  isAhead?: boolean;
  /** The work has ended. The Permit Issuer acknowledges that. */
  hasEnded?: boolean;
  /** The work may have ended with people inside. A permit can only be closed or cancelled once everyone is out. */
  mayLackExits?: boolean;
  /** The permit can't be used or changed any more. */
  isOver?: boolean;
}

/** What each status means in all modules. Each module defines what a role can do in it. */
const STATUSES = {
  DRAFT: { isAhead: true },
  CREATED: { isAhead: true, mayBeCorrected: true },
  SUBMITTED: { isAhead: true },
  APPROVED: { isAhead: true },
  ACCEPTED: { mayBeCorrected: true },
  REJECTED: { isAhead: true, mayBeCorrected: true },
  CLOSED: { hasEnded: true, isOver: true },
  AUTOCLOSED: { hasEnded: true, mayLackExits: true, isOver: true },
  TERMINATED: { hasEnded: true, mayLackExits: true, isOver: true },
  CANCELLED: { isOver: true },
  /** The server has sent no status, or one that this version doesn't know. */
  UNKNOWN: {},
} satisfies Record<string, Meaning>;

export type PermitStatus = keyof typeof STATUSES;

export function knownStatus(status = ''): PermitStatus {
  return Object.hasOwn(STATUSES, status) ? (status as PermitStatus) : 'UNKNOWN';
}

/** Whether the permit may be a draft: its status says so, or is unknown. */
export function mayBeDraft(status?: PermitStatus): boolean {
  return !status || status === 'DRAFT' || status === 'UNKNOWN';
}

type WithStatus = { permit_status?: string; permit_change_status?: string } | null;

/** Converts the statuses of a record to capitals: the server doesn't always send them that way. */
export function inCapitals<T extends WithStatus>(record: T): T {
  const present = (['permit_status', 'permit_change_status'] as const).filter((name) => record?.[name]);
  return (
    record && { ...record, ...Object.fromEntries(present.map((name) => [name, record[name]!.toUpperCase()])) }
  );
}

export function meaningOf(status?: string): Meaning & { isAtWork: boolean } {
  const meaning: Meaning = STATUSES[knownStatus(status)];
  return { ...meaning, isAtWork: !meaning.isAhead && !meaning.isOver };
}

/** One row of a permit list: what one role has to do next on one permit. Times are epoch milliseconds. */
export interface RoleAssignment {
  _id: string;
  permit_id: string;
  permit_number: string;
  role: string;
  /** What the role has to do, such as "review and submit". Some screens depend on these texts. */
  role_action: string;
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
  permit_change_status?: PermitStatus;
}

/** The company that something belongs to: a contractor or, without one, the host company. */
export interface Companies {
  contractor_id?: { name?: string | null } | null;
  tenant_id?: { name?: string } | null;
}

/** A permit of either kind, as the server returns it. Sections are missing until their step has been saved. */
export interface PermitRecord extends Companies {
  _id: string;
  permit_number: string;
  permit_status: PermitStatus;
  kind?: string;
  permit_division_obj?: { name?: string; division_value_list?: { _id: string }[] };
  activity_logs?: { activity_type: string; created_at: number }[];
  permit_is_TP?: boolean;
  registered_team_members?: (Person & { team_member_image_url?: string })[] | null;
  onsite_team_members?: OnsiteTeamMember[] | null;
  created_at: number;
  updated_at: number;
  is_face_respirator?: boolean;
  approve_hotwork_date?: number;
  permit_forms?: PermitForms;
}

export function isNearHighVoltage({ kind }: PermitRecord): boolean {
  return kind === 'PermitHighRiskHighVoltage';
}

/** The id of the state in which a permit's work lies, once the project's details are saved. */
export function stateOf({ permit_forms }: PermitRecord): string {
  return permit_forms?.permit_form_project_details?.administrative_division_id?._id ?? '';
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
  /** The records of the work itself. `confined-work` and `high-risk-work` read them. */
  permit_form_work_type_confined_space?: object;
  permit_form_work_type_high_risk?: object;
  permit_form_safety_distance?: object;
  /** Newest last. */
  review_comment?: string | string[] | null;
  evaluate_comment?: string | string[] | null;
  submit_comment?: string;
  terminate_comment?: string;
  permit_site_image_url?: string;
}

/** The project's details, as they are sent. */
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
  administrative_division_id?: { _id: string } | null;
  additional_documents_image_url?: { document_image_url: string }[];
  estimated_working_duration_seconds?: number;
}

/** The role holders as the server returns them, with the photos of their latest sign-ins. */
interface TeamMembers {
  es_id?: Person;
  agt_id?: Person;
  sp_id?: Person;
  ae_team_members?: ({ ae_id?: Person | null; ae_last_login_fr_image_url?: string } | null)[] | null;
  es_last_login_fr_image_url?: string;
  agt_last_login_fr_image_url?: string;
  sp_last_login_fr_image_url?: string;
  requester_id?: Person;
  supervisor_id?: Person;
  requester_last_login_fr_image_url?: string;
  supervisor_last_login_fr_image_url?: string;
  field_team_members?: FieldTeamMember[];
}
