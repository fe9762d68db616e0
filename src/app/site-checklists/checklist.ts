import type { FieldTeamMember } from '../people/person';
import type { UploadResult } from '../photos/photo';

/** The server sends the code as a number or as text. */
export type TypeCode = string | number;

/** In the order of the choice on screen. */
export const CHECKLIST_TYPES = [
  { name: 'SSKA', code: '2' },
  { name: 'SSTA', code: '1' },
];

/** Empty for an unknown type. */
export function typeName(type: TypeCode | undefined): string {
  return CHECKLIST_TYPES.find(({ code }) => code === `${type}`)?.name ?? '';
}

export type ChecklistStatus = 'CREATED' | 'PENDING' | 'SUBMITTED' | 'APPROVED' | 'REJECTED';

/** One row of a role's list. */
export interface SsChecklistListRow {
  checklist_id: string;
  checklist_number: string;
  checklist_type: TypeCode;
  checklist_status: ChecklistStatus;
  role_action: string;
  created_at: number;
}

/** The crew's order, the place, the team and its Supervisor. */
export interface ChecklistDetails {
  order_number_category: string;
  vendor_number: string | null;
  checklist_title: string;
  /** Latitude and longitude. */
  checklist_location: [number, number];
  type_work_id: string;
  type_work: string;
  administrative_division_id: string;
  checklist_coordinate: { lat: string; long: string; address: string | null };
  division_value_ids: string[];
  division_id: string;
  supervisor_id: string;
  /** Undefined before the first member was added, null after the last one was removed. */
  field_team_members: FieldTeamMember[] | null | undefined;
}

export interface DetailsRequest {
  _id: string;
  checklist_type: string;
  /** All fields are required, because the server empties missing ones. */
  checklist_details: { [Field in keyof ChecklistDetails]: ChecklistDetails[Field] | undefined };
}

/** Something that the crew may have on site. */
export interface SsEquipmentItem {
  name: string;
  available: boolean;
  /** A text while it is being typed. */
  quantity: number | string;
  isExpanded?: boolean;
}

interface SegmentFacts {
  name: string;
  remark?: string | null;
  image_required?: boolean;
  image_urls?: string | string[] | null;
  /** Its card is open. */
  isExpanded?: boolean;
}

/** A group of equipment on a checklist, as the server stores it. */
export interface SsChecklistSegment extends SegmentFacts {
  equipment?: SsEquipmentItem[] | null;
}

/** The same group on screen, while it is being filled in. */
export interface ScreenSegment extends SegmentFacts {
  equipmentsData: SsEquipmentItem[];
  images?: UploadResult[];
}

/** The equipment that a company asks for on its checklists of one type. */
export interface SsChecklistConfig {
  checklist_config_segment?: (SegmentFacts & { equipment?: string[] | null })[] | null;
}

export interface SegmentRequest {
  _id: string;
  checklist_segment: (SsChecklistSegment & Record<string, unknown>)[];
  /** Only for SSTA: the crew is qualified to climb poles. */
  is_qualified_TA?: boolean;
}

export interface ChecklistReview {
  _id: string;
  checklist_status: 'APPROVED' | 'REJECTED';
  review_comment?: string;
}

type Named = { full_name?: string } | null;

export interface SsChecklistRecord {
  _id: string;
  checklist_number?: string;
  checklist_type?: TypeCode;
  checklist_status: ChecklistStatus;
  checklist_details?: Partial<ChecklistDetails> | null;
  registered_team_members?: Named[] | null;
  onsite_team_members?: Named[] | null;
  checklist_segment?: SsChecklistSegment[] | null;
  /** Newest last. */
  review_comment?: string | string[] | null;
}

/** Whether it was never submitted. The status doesn't show that: "PENDING" is either new or waiting for the Supervisor. */
export function isDraft({ checklist_status, checklist_segment }: SsChecklistRecord): boolean {
  return checklist_status !== 'REJECTED' && !checklist_segment?.length;
}
