/**
 * The work of a high-risk permit, by segment. The table of the work's items, in work-types, tells what a segment
 * holds.
 */
export interface HighRiskWork {
  form_segment_work_at_height?: Segment;
  form_segment_electrical_work?: Segment;
  form_segment_digging_trenching?: Segment;
  form_segment_hot_work?: Segment;
  form_segment_machinery?: Segment;
  form_segment_PPE?: Segment;
  form_segment_safety_measures?: Segment;
  /** Null while the checklist wasn't confirmed. */
  form_segment_miscellaneous?: { SSKA_approve_date: number | null };
}

type Segment = Record<string, unknown>;

/** Work near high voltage: the distances that it keeps or, where it can't, what is done instead. */
export interface SafetyDistance {
  safe?: {
    infrastructure_type?: string;
    voltage_level?: string;
    infra_category?: string;
    cable_installation_type?: string;
    distance_list?: KeptDistance[];
  };
  not_safe?: {
    /** Photos' addresses, as in `others`. */
    approval_letter?: string;
    supervision?: UtilityStaff;
    cable_shutdown?: UtilityStaff;
    others?: string[];
  };
}

/** `type` and `installationType` are the same direction. */
export interface KeptDistance {
  type: string;
  installationType: string;
  distance: number;
  unit: 'meter' | 'millimeter';
  disabled?: boolean;
}

export interface UtilityStaff {
  staff_id?: string;
  contact_number?: string;
}
