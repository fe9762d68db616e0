import type {
  AeDeclaration,
  AgtSegment,
  EsSegment,
  StandByEvidence,
} from '../confined-work/confined-space-work';
import type { HighRiskWork, OfflineSafetyDistance } from '../high-risk-work/high-risk-work';

/**
 * A permit captured without a network, as the phone stores it and the server receives it. Members are missing until their step is
 * completed. Photos are addresses of files on the phone. The other files are about:
 *
 * - `offline-permit.service`: what the offline screens use: the permit in preparation, its photos, and the reference lists
 * - `stored-permits.service`: the completed permits, which the phone keeps until the server has them, and how their work is ended
 * - `offline-sync.service`: starts the upload whenever there is a connection, and shows its progress. The list of offline permits
 *   starts it, too, and so does ending a permit.
 * - `permit-upload.service`: does the upload: sends the permits and their photos, and resumes after an interruption
 * - `photo-groups`: a permit's photos, and their names for the server and on screen
 * - `upload-notices`, `upload-notices.service`: tell the user about problems with uploaded permits, such as lost photos
 * - `uploaded-permits.service`: lists the permits that are only on the server now, with the people to contact about them
 *
 * A pending permit is one that isn't completely uploaded.
 */
export type OfflinePermitRecord = OfflineConfinedSpacePermit | OfflineHighRiskPermit;

export interface OfflineConfinedSpacePermit extends OfflinePermit {
  permit_type: 1;
  permit_forms: OfflineConfinedSpaceForms;
}

export interface OfflineHighRiskPermit extends OfflinePermit {
  permit_type: 2;
  /** Near high voltage. */
  permit_hr_category?: 2;
  permit_forms: OfflineHighRiskForms;
}

interface OfflinePermit {
  /** The phone's own id. The server doesn't know it. */
  _id: string;
  permit_type_name: string;
  /** Sent to the server in capitals. */
  permit_status: 'approved' | EndedStatus;
  created_at: number;
  updated_at: number;
  tenant_id?: string;
  contractor_id?: string;
  permit_is_TP?: boolean;
  /** The progress of the upload. It is never sent. */
  upload?: UploadState;
}

export interface UploadState {
  /** The server's id, once it has accepted the permit. From then on, the permit can't change. */
  permit_id?: string;
  /**
   * The server accepted the permit, but didn't find it under this id at `since`. It may be late: only after `latest`
   * milliseconds, the permit counts as deleted there, and is sent again.
   */
  missed?: { permit_id: string; since: number; latest: number };
  /** The server has the permit as open; "perhaps" as long as there is no response. */
  openThere?: 'surely' | 'perhaps';
  /** The photos that are still to be sent, by their index in `photosOf`. Missing until the first ones are sent. */
  left?: number[];
  /** The photos that were no longer on the phone, by their index. */
  lost?: number[];
  /** The server has all of it. The phone keeps it only until the user has read the notices about it. */
  isSent?: true;
  /** The error of the last attempt: the server's message, or the client's. */
  failure?: string;
  /** The user has started to end the work. It is ended once there is a photo of the site. */
  ending?: { status: EndedStatus; since: number };
}

export type EndedStatus = 'closed' | 'terminated';

interface OfflineForms {
  review_comment: [];
  evaluate_comment: [];
  /** The comments of those who approved it. */
  acknowledge_permit_complete_comment?: string;
  permit_site_image_url?: PhotoPath;
  permit_form_permit_issuer?: {
    division_id: string;
    /** Only the region. */
    division_values: { division_value_id: string; division_value_name: string }[];
    permit_issuer: OfflinePersonEntry;
  };
}

/** The address of a photo on the phone; null if none was taken. */
export type PhotoPath = string | null;

/** A person as typed in on the phone, without an account. */
export interface OfflinePersonEntry {
  full_name: string;
  /** The number of the identity card, or the staff id. */
  ic: string;
  face_image_url: PhotoPath;
}

/** Whom the photos of faces show, by the photo's address. In completed steps, the numbers are complete. */
export type Faces = Record<string, Pick<OfflinePersonEntry, 'full_name' | 'ic'> & { isComplete?: true }>;

/** The faces in the completed steps of a permit. People without a name or number are left out. */
export function facesIn({ permit_forms: forms }: OfflinePermitRecord): Faces {
  const issuer = forms.permit_form_permit_issuer?.permit_issuer;
  const people = [issuer ?? [], ...Object.values(forms.permit_form_team_members ?? {})].flat();
  const faces = people.flatMap(({ face_image_url: photo, full_name, ic }: OfflinePersonEntry) =>
    photo && full_name && ic ? [[photo, { full_name, ic, isComplete: true }]] : [],
  );
  return Object.fromEntries(faces) as Faces;
}

interface OfflineSite {
  project_title: string;
  project_number: string;
  project_location: string;
  project_coordinates: { lat: number; long: number };
  administrative_division_type: 'STATE';
  administrative_division_id: string;
}

export interface OfflineConfinedSpaceForms extends OfflineForms {
  permit_form_project_details?: OfflineSite & {
    confined_space_number: string;
    kq_supervisor: string;
    kq_contact_number: string;
  };
  permit_form_team_members?: {
    es: OfflinePersonEntry;
    agt: OfflinePersonEntry;
    sp: OfflinePersonEntry;
    ae_team_members: OfflinePersonEntry[];
  };
  permit_form_work_type_confined_space: OfflineConfinedSpaceWork;
}

/** The members of an online permit, with photos on the phone. */
type Offline<Segment> = {
  [Member in keyof Segment]: Member extends `${string}_image_url` ? PhotoPath : Segment[Member];
};

export interface OfflineConfinedSpaceWork {
  form_segment_es?: Offline<
    Omit<EsSegment, 'fire_extinguisher_image_recognition' | 'is_agree_hot_work' | 'agreed_hot_work_at'>
  >;
  form_segment_agt: Offline<Omit<AgtSegment, 'PGD_accessories_image_recognition'>>;
  form_segment_sp?: {
    SSKL_approve_date: number;
    /** The name of the traffic-control sign, as typed. */
    input_rajah: string;
  } & { [Photo in `${StandByEvidence}_image_url`]: PhotoPath } & {
    [Found in `${StandByEvidence}_image_recognition`]: [];
  };
  /** In the order of the entrants; null for those who haven't declared their health yet. */
  form_segment_ae: (
    (Omit<AeDeclaration, 'ae_id' | 'entry_time' | 'exit_time'> & { ae_full_name: string }) | null
  )[];
}

export interface OfflineHighRiskForms extends OfflineForms {
  permit_form_project_details?: OfflineSite & {
    /** The permission letter, in a list of one. */
    additional_documents_image_url: { document_image_url?: PhotoPath }[];
    additional_input_text: object[];
    estimated_working_duration_seconds: number;
  };
  permit_form_team_members?: {
    requester: OfflinePersonEntry;
    supervisor: OfflinePersonEntry;
    field_team_members: OfflinePersonEntry[];
  };
  terminate_comment?: string;
  permit_form_work_type_high_risk: HighRiskWork;
  /** Near high voltage. */
  permit_form_safety_distance?: OfflineSafetyDistance;
}

/** What steps write: members of the record, sections of its forms, and segments of its work. */
export type OfflineSections = Partial<Pick<OfflinePermit, (typeof OWN_MEMBERS)[number]>> &
  (
    | Partial<OfflineConfinedSpaceForms & OfflineConfinedSpaceWork>
    | Partial<OfflineHighRiskForms & HighRiskWork>
  );
const OWN_MEMBERS = ['tenant_id', 'contractor_id', 'permit_is_TP'] as const;

/** Names the two kinds in routes. */
export type OfflineKind = 'cs' | 'hr';

export type OfflinePermitOf<Kind extends OfflineKind> = Kind extends 'cs'
  ? OfflineConfinedSpacePermit
  : OfflineHighRiskPermit;

export function kindOf({ permit_type }: Pick<OfflinePermitRecord, 'permit_type'>): OfflineKind {
  return permit_type === 1 ? 'cs' : 'hr';
}

export function confinedSpacePermit(now: number): OfflineConfinedSpacePermit {
  return {
    ...newPermit(now),
    permit_type: 1,
    permit_type_name: 'Confined Space Permit',
    permit_forms: {
      permit_form_work_type_confined_space: { form_segment_ae: [], form_segment_agt: {} },
      review_comment: [],
      evaluate_comment: [],
    },
  };
}

export function highRiskPermit(now: number, isNearHighVoltage: boolean): OfflineHighRiskPermit {
  return {
    ...newPermit(now),
    permit_type: 2,
    permit_type_name: 'High Risk Permit',
    ...(isNearHighVoltage && { permit_hr_category: 2 }),
    permit_forms: { permit_form_work_type_high_risk: {}, review_comment: [], evaluate_comment: [] },
  };
}

function newPermit(now: number) {
  return { _id: `${now}`, permit_status: 'approved', created_at: now, updated_at: now } as const;
}

/** How the user is ending the work, while the photo of the site is missing. Undefined once the server has the permit. */
export function endingOf({ upload }: OfflinePermitRecord): UploadState['ending'] {
  return upload?.permit_id ? undefined : upload?.ending;
}

/** Returns the permit with these sections in their places. */
export function withSections<Permit extends OfflinePermitRecord>(
  permit: Permit,
  sections: OfflineSections,
): Permit {
  const work = WORK[permit.permit_type];
  const own: Record<string, unknown> = {};
  const forms: Record<string, unknown> = { ...permit.permit_forms };
  for (const [name, section] of Object.entries(sections)) {
    if ((OWN_MEMBERS as readonly string[]).includes(name)) own[name] = section;
    else if (name.startsWith('form_segment_')) forms[work] = { ...(forms[work] as object), [name]: section };
    else forms[name] = section;
  }
  return { ...permit, ...own, permit_forms: forms };
}

/** The section of the forms that holds the work's segments. */
const WORK = { 1: 'permit_form_work_type_confined_space', 2: 'permit_form_work_type_high_risk' } as const;
