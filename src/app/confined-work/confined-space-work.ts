import { presentIn } from '../people/person';
import type { PermitRecord } from '../permits/permit-record';
import type { ObjectDetection } from '../photos/photo';

/** What each role holder records in a confined-space permit. */
export interface ConfinedSpaceWork {
  form_segment_es?: EsSegment;
  form_segment_agt?: AgtSegment;
  /** The server keeps all declarations. Only an entrant's latest one counts. */
  form_segment_ae?: AeDeclaration[];
  form_segment_sp?: SpSegment;
}

type Gaps<T> = { [Name in keyof T]: T[Name] | null };

/** The recorded parts, with only the latest declaration of each entrant. */
export function partsOf(
  permit?: Pick<PermitRecord, 'permit_forms'>,
): ConfinedSpaceWork & { form_segment_ae: AeDeclaration[] } {
  const work: Gaps<ConfinedSpaceWork> = permit?.permit_forms?.permit_form_work_type_confined_space ?? {};
  return {
    form_segment_es: work.form_segment_es ?? undefined,
    form_segment_agt: work.form_segment_agt ?? undefined,
    form_segment_ae: latestOf(presentIn(work.form_segment_ae)),
    form_segment_sp: work.form_segment_sp ?? undefined,
  };
}

/** Each entrant's latest declaration. The times of entry and exit may be in an earlier one. */
function latestOf(declarations: AeDeclaration[]): AeDeclaration[] {
  const latest = new Map<unknown, AeDeclaration>();
  for (const one of declarations) {
    // Declarations without an id are never merged.
    const entrant = one.ae_id || one;
    latest.set(entrant, { ...one, ...lastStay(latest.get(entrant), one) });
  }
  return [...latest.values()];
}

/** The latest entry, and the exit after it, from several sources. Each may be incomplete or out of date. */
export function lastStay(...sources: (Stay | undefined)[]): Stay {
  const latest = (time: keyof Stay) => Math.max(...sources.map((one) => one?.[time] || 0));
  const [entry_time, exit_time] = [latest('entry_time'), latest('exit_time')];
  return entry_time ? { entry_time, exit_time: exit_time > entry_time ? exit_time : null } : {};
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
  PGD_calibration_expiry_date_image_url?: string | null;
  PGD_accessories_image_url?: string | null;
  PGD_accessories_image_recognition?: ObjectDetection[];
  first_reading_datetime?: number;
  first_intake_methane?: Reading;
  first_intake_oxygen?: Reading;
  first_carbon_monoxide?: Reading;
  first_hydrogen_sulfide?: Reading;
  first_reading_image_url?: string | null;
  second_reading_datetime?: number;
  second_intake_methane?: Reading;
  second_intake_oxygen?: Reading;
  second_carbon_monoxide?: Reading;
  second_hydrogen_sulfide?: Reading;
  second_reading_image_url?: string | null;
}

interface Stay {
  entry_time?: number | null;
  exit_time?: number | null;
}

export interface AeDeclaration extends Stay {
  ae_id: string;
  /** Only in permits captured offline, in place of the id. */
  ae_full_name?: string;
  is_healthy: boolean;
}

/** What the stand-by person photographs. The record's fields begin with these names. */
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
  /** A list of addresses; a single text for protective equipment, and for everything that was captured offline. */
  [Photos in `${StandByEvidence}_image_url`]?: string | string[];
} & { [Found in `${StandByEvidence}_image_recognition`]?: ObjectDetection[] };
