import type { AgtSegment, EsSegment, StandByEvidence } from '../confined-work/record';
import type { UtilityStaff } from '../high-risk-work/record';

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
  permit_status: 'approved' | 'closed' | 'terminated';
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
  /** So many of its photos, in the order of their groups, need not be sent any more. */
  photos?: number;
  /** How the last try ended, if it is still here: in the server's words, or ours. */
  failure?: string;
}

interface OfflineForms {
  review_comment: [];
  evaluate_comment: [];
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
  /** In the order of the entrants. */
  form_segment_ae: { is_healthy: boolean; ae_full_name: string }[];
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
  acknowledge_permit_complete_comment?: string;
  permit_form_work_type_high_risk: OfflineHighRiskWork;
  /** Near high voltage: one of the two. */
  permit_form_safety_distance?: { safe: OfflineSafeDistance } | { not_safe: OfflineUnsafeDistance };
}

export interface OfflineSafeDistance {
  infrastructure_type: string;
  voltage_level: string;
  infra_category: string;
  cable_installation_type: string;
  distance_list: { type: string; distance: number; unit: string }[];
}

export interface OfflineUnsafeDistance {
  approval_letter?: PhotoPath;
  supervision: UtilityStaff;
  cable_shutdown: UtilityStaff;
  others?: PhotoPath;
}

/** Something that the lists of work and equipment don't name. */
export interface OfflineOtherItem {
  name: string;
  image_url: PhotoPath;
  image_recognition: [];
}

/** A piece of equipment, which is there if it has its photo. */
export interface OfflineEquipment {
  image_url: PhotoPath;
  image_recognition: [];
  additional_images: string[];
}

export interface OfflineMachine {
  PMA_number: string;
  expiry_date?: number | null;
  PMA_image_url: PhotoPath;
}

export interface OfflineHighRiskWork {
  form_segment_work_at_height?: {
    tower_selected: boolean;
    cable_gantry_selected: boolean;
    flat_rooftop_selected: boolean;
    vertical_ladder_selected: boolean;
    abseilling_work_selected: boolean;
    cable_racking_selected: boolean;
    parameter_deck_selected: boolean;
    scaffold_two_plus_frame_selected: boolean;
    fullbody_harness_image_url: PhotoPath;
    subsegment_tower: {
      checklist_of_tower_work: boolean;
      tower_perimeter_image_url: PhotoPath;
      declaration_of_health: boolean;
      /** One photo of all who are healthy. */
      climber_face_images: PhotoPath;
      nearby_highpower_UHF_VHF_antenna: boolean;
      KQ_broadcast_media_approval_document_image_url: PhotoPath;
    };
  };
  form_segment_electrical_work?: {
    subsegment_system_type: { LV_live: boolean; LV_dead: boolean; HV_live: boolean; HV_dead: boolean };
    electrical_rubber_glove_class_1_image_url: PhotoPath;
    electrical_rubber_glove_class_2_image_url: PhotoPath;
    electrical_insulated_safety_shoes_image_url: PhotoPath;
    safety_glasses_image_url: PhotoPath;
    arc_flash_suit_image_url: PhotoPath;
    line_hood_image_url: PhotoPath;
    high_voltage_stick_image_url: PhotoPath;
  };
  form_segment_digging_trenching?: {
    digging_less_one_and_half_meter_selected: boolean;
    digging_more_one_and_half_meter_selected: boolean;
    digging_more_one_and_half_meter_image_url: PhotoPath;
    digging_more_one_and_half_meter_image_recognition: [];
    unstable_pace_structure_selected: boolean;
    unstable_pace_structure_image_url: PhotoPath;
    unstable_pace_structure_image_recognition: [];
  };
  form_segment_hot_work?: {
    welding_selected: boolean;
    grinding_selected: boolean;
    oxy_acetylyne_cuting_selected: boolean;
    heat_shrink_selected: boolean;
    torch_of_membrane_selected: boolean;
    brazing_selected: boolean;
    exhothermic_selected: boolean;
    hot_work_tools_image_url: PhotoPath;
    hot_work_tools_image_recognition: [];
    portable_fire_extinguisher_image_url: PhotoPath;
    portable_fire_extinguisher_image_recognition: [];
    sub_segment_others: OfflineOtherItem[];
  };
  form_segment_machinery?: {
    mobile_crane_selected: boolean;
    subsegment_mobile_crane: OfflineMachine;
    skylift_crane_selected: boolean;
    subsegment_skylift: OfflineMachine;
    lorry_crane_selected: boolean;
    subsegment_lorry_crane: OfflineMachine;
    gondola_selected: boolean;
    subsegment_gondola: OfflineMachine;
    electric_hoist_selected: boolean;
    subsegment_electric_hoist: OfflineMachine;
    scissor_lifter_selected: boolean;
    backhoe_excavator_selected: boolean;
    sub_segment_others: OfflineOtherItem[];
  };
  form_segment_PPE?: {
    subsegment_respiratory_protection: OfflineEquipment;
    subsegment_hand_protection: OfflineEquipment;
    subsegment_head_protection: OfflineEquipment;
    subsegment_foot_protection: OfflineEquipment;
    subsegment_face_protection: OfflineEquipment;
    subsegment_reflective_vest: OfflineEquipment;
    subsegment_additional_ppe: OfflineOtherItem[];
  };
  form_segment_safety_measures?: {
    declaration_of_ladder_is_secure: boolean;
    subsegment_spot_flood_light: OfflineEquipment;
    subsegment_ventilator: OfflineEquipment;
    subsegment_fire_extinguisher: OfflineEquipment;
    subsegment_traffic_control_front: OfflineEquipment;
    subsegment_traffic_control_middle: OfflineEquipment;
    subsegment_traffic_control_back: OfflineEquipment;
    subsegment_additional_safety_measures: OfflineOtherItem[];
  };
  form_segment_miscellaneous?: { SSKA_approve_date?: number | null };
}

/** What steps write: members of the record, sections of its forms, and segments of its work. */
export type OfflineSections = Partial<Pick<OfflinePermit, (typeof OWN_MEMBERS)[number]>> &
  (
    | Partial<OfflineConfinedSpaceForms & OfflineConfinedSpaceWork>
    | Partial<OfflineHighRiskForms & OfflineHighRiskWork>
  );
const OWN_MEMBERS = ['tenant_id', 'contractor_id', 'permit_is_TP'] as const;

/** What the two kinds are called in addresses. */
export type OfflineKind = 'cs' | 'hr';

export type OfflinePermitOf<Kind extends OfflineKind> = Kind extends 'cs'
  ? OfflineConfinedSpacePermit
  : OfflineHighRiskPermit;

export function kindOf({ permit_type }: OfflinePermitRecord): OfflineKind {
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
