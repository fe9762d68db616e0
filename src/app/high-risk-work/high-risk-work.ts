/** The work of a high-risk permit, by segment. The items in `items.ts` name the fields of each segment. */
export interface HighRiskWork {
  form_segment_work_at_height?: StoredSegment;
  form_segment_electrical_work?: StoredSegment;
  form_segment_digging_trenching?: StoredSegment;
  form_segment_hot_work?: StoredSegment;
  form_segment_machinery?: StoredSegment;
  form_segment_PPE?: StoredSegment;
  form_segment_safety_measures?: StoredSegment;
  form_segment_miscellaneous?: StoredSegment;
}

/** Only `stored-work` reads and writes the fields. */
export type StoredSegment = Record<string, unknown>;

/** Work near high voltage: the distances that it keeps or, if that isn't possible, the measures taken instead. */
export interface SafetyDistance {
  safe?: {
    infrastructure_type?: string;
    voltage_level?: string;
    infra_category?: string;
    cable_installation_type?: string;
    distance_list?: KeptDistance[];
  };
  not_safe?: {
    /** The address of a photo, like each of `others`. */
    approval_letter?: string;
    supervision?: UtilityStaff;
    cable_shutdown?: UtilityStaff;
    others?: string[];
  };
}

/** The same in permits that are captured offline: only what was chosen, and one document. */
export interface OfflineSafetyDistance {
  safe?: Omit<NonNullable<SafetyDistance['safe']>, 'distance_list'> & {
    distance_list?: Pick<KeptDistance, 'type' | 'distance' | 'unit'>[];
  };
  not_safe?: Omit<NonNullable<SafetyDistance['not_safe']>, 'others'> & { others?: string };
}

/** `type` and `installationType` hold the same direction. */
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
