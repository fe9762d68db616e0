import type {
  AeDeclaration,
  AgtSegment,
  EsSegment,
  StandByEvidence,
} from '../confined-work/confined-space-work';
import type { HighRiskWork, OfflineSafetyDistance } from '../high-risk-work/high-risk-work';

/**
 * A permit captured without a network, as the phone keeps it and the server receives it. Members are missing until the
 * step that sets them. Photos stand in it as the addresses of files on the phone.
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
  /** Only the phone knows the permit by it. */
  _id: string;
  permit_type_name: string;
  /** The server knows it in capitals. */
  permit_status: 'approved' | EndedStatus;
  created_at: number;
  updated_at: number;
  tenant_id?: string;
  contractor_id?: string;
  permit_is_TP?: boolean;
  /** How far it is on its way to the server, which never receives this. */
  upload?: UploadState;
}

export interface UploadState {
  /** The server's id of the permit, once it has accepted it. Nothing of the permit can change from then on. */
  permit_id?: string;
  /** It didn't find what it had accepted under this id: it is late, by `latest` at most, or somebody has deleted it there. */
  missed?: { permit_id: string; since: number; latest: number };
  /** It has the permit as one of open work; "perhaps" where nobody has answered to that. */
  openThere?: 'surely' | 'perhaps';
  /** The photos that it still needs, by their places in the order of their groups; all of them before the first is there. */
  left?: number[];
  /** Those that the phone had lost when it was their turn, by their places. */
  lost?: number[];
  /** The server has all of it. The phone keeps it only until its user has read what he must know of it. */
  isSent?: true;
  /** How the last try ended, if it is still here: in the server's words, or ours. */
  failure?: string;
  /** Its user ends the work, since then. It isn't ended before he has photographed its site. */
  ending?: { status: EndedStatus; since: number };
}

export type EndedStatus = 'closed' | 'terminated';

interface OfflineForms {
  review_comment: [];
  evaluate_comment: [];
  /** What was said when it was let go on. */
  acknowledge_permit_complete_comment?: string;
  permit_site_image_url?: PhotoPath;
  permit_form_permit_issuer?: {
    division_id: string;
    /** The region, and nothing else. */
    division_values: { division_value_id: string; division_value_name: string }[];
    permit_issuer: OfflinePersonEntry;
  };
}

/** Where a photo lies on the phone; nothing where none was taken. */
export type PhotoPath = string | null;

/** Somebody without an account, as he was typed in. */
export interface OfflinePersonEntry {
  full_name: string;
  /** Of his identity card, or his staff id. */
  ic: string;
  face_image_url: PhotoPath;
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

/** The same members as on a permit that is made online, with photos that lie on the phone. */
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
  /** In the order of the entrants; nothing of whoever has joined them since. */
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

/** What the two kinds are called in addresses. */
export type OfflineKind = 'cs' | 'hr';

export type OfflinePermitOf<Kind extends OfflineKind> = Kind extends 'cs'
  ? OfflineConfinedSpacePermit
  : OfflineHighRiskPermit;

export function kindOf({ permit_type }: Pick<OfflinePermitRecord, 'permit_type'>): OfflineKind {
  return permit_type === 1 ? 'cs' : 'hr';
}

export function confinedSpacePermit(now: number): OfflineConfinedSpacePermit {
  return {
    ...begun(now),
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
    ...begun(now),
    permit_type: 2,
    permit_type_name: 'High Risk Permit',
    ...(isNearHighVoltage && { permit_hr_category: 2 }),
    permit_forms: { permit_form_work_type_high_risk: {}, review_comment: [], evaluate_comment: [] },
  };
}

function begun(now: number) {
  return { _id: `${now}`, permit_status: 'approved', created_at: now, updated_at: now } as const;
}

/** How its user ends the work, as long as only the photo of its site is missing: the server hasn't got it as open. */
export function endingOf({ upload }: OfflinePermitRecord): UploadState['ending'] {
  return upload?.permit_id ? undefined : upload?.ending;
}

/** The permit with these sections in their places. */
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

/** The section of the forms in which the work's segments stand. */
const WORK = { 1: 'permit_form_work_type_confined_space', 2: 'permit_form_work_type_high_risk' } as const;
