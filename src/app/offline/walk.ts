import { type OfflineKind, type OfflinePermitRecord, kindOf } from '../offline-store/offline-permit';

/** A screen of a capture: its path in the frame, and whose part it is. */
export interface OfflineStep {
  path: string;
  role: string;
}

/** One on which something is entered. */
interface DataStep extends OfflineStep {
  /** What stands in the permit once it is done. */
  writes: string;
}

interface Walk {
  title: string;
  /** The permits that wait on the phone. */
  list: OfflineStep;
  /** What is entered, in this order. */
  data: DataStep[];
  /** Who looks at it then, before it is stored. */
  reviews: OfflineStep[];
}

const by = (role: string, steps: Record<string, string>): DataStep[] =>
  Object.entries(steps).map(([path, writes]) => ({ path, role, writes }));

/** How a permit is captured without a network, step by step on one phone. */
export const WALKS: Record<OfflineKind, Walk> = {
  cs: {
    title: 'Offline Confined Space',
    list: { path: 'offline-cs-main', role: 'Entry Supervisor' },
    data: [
      ...by('Entry Supervisor', {
        'offline-cs-es-new-permit': 'permit_form_project_details',
        'offline-cs-es-add-pi': 'permit_form_permit_issuer',
        'offline-cs-es-add-member': 'permit_form_team_members',
        'offline-cs-es-add-work': 'form_segment_es',
      }),
      ...by('Authorised Gas Tester', {
        'offline-cs-agt-pgd-calibration': 'PGD_calibration_expiry_date',
        'offline-cs-agt-gas-intake': 'second_reading_image_url',
      }),
      ...by('Stand-by Person', { 'offline-cs-sp-capture-record': 'form_segment_sp' }),
      ...by('Authorised Entrant', { 'offline-cs-ae-health': 'form_segment_ae' }),
    ],
    reviews: [{ path: 'offline-cs-pi-approve', role: 'Permit Issuer' }],
  },
  hr: {
    title: 'Offline High Risk',
    list: { path: 'offline-hr-main', role: 'Requestor' },
    data: by('Requestor', {
      'offline-hr-requestor-new-permit': 'permit_form_project_details',
      'offline-hr-requestor-add-pi': 'permit_form_permit_issuer',
      'offline-hr-requestor-add-member': 'permit_form_team_members',
      'offline-hr-requestor-add-work': 'form_segment_work_at_height',
      'offline-hr-requestor-add-ppe': 'form_segment_PPE',
      'offline-hr-requestor-add-ppe-safety-measure': 'form_segment_safety_measures',
    }),
    reviews: [
      { path: 'offline-hr-supervisor-review', role: 'Supervisor' },
      { path: 'offline-hr-pi-verify', role: 'Permit Issuer' },
    ],
  },
};

/** Before the others, for work near high voltage alone. Nobody comes back to it. */
export const SAFE_DISTANCE: DataStep = {
  path: 'offline-hr-requestor-new-highvoltage-permit',
  role: 'Requestor',
  writes: 'permit_form_safety_distance',
};

export function kindIn(path: string): OfflineKind {
  return path.startsWith('offline-hr') ? 'hr' : 'cs';
}

/** A step at which somebody left a capture. */
export interface StepLeft {
  path: string;
  /** It had been done before. */
  isCorrection: boolean;
}

/**
 * Where a capture goes on: at the step on which something was `entered`, else at the first one that has written nothing
 * yet. Nothing if nothing was begun.
 */
export function stepLeft(
  permit: OfflinePermitRecord,
  entered: (path: string) => boolean,
): StepLeft | undefined {
  const { data, reviews } = WALKS[kindOf(permit)];
  const isNearHighVoltage = permit.permit_type === 2 && !!permit.permit_hr_category;
  const steps = isNearHighVoltage ? [SAFE_DISTANCE, ...data] : data;
  const written = sectionsOf(permit);
  const isWritten = ({ writes }: DataStep) => !!written[writes];

  const begun = steps.find(({ path }) => entered(path));
  if (begun) return { path: begun.path, isCorrection: isWritten(begun) };
  if (!isWritten(steps[0])) return undefined;
  return { path: (steps.find((step) => !isWritten(step)) ?? reviews[0]).path, isCorrection: false };
}

function sectionsOf(permit: OfflinePermitRecord): Record<string, unknown> {
  if (permit.permit_type === 2) {
    return { ...permit.permit_forms, ...permit.permit_forms.permit_form_work_type_high_risk };
  }
  const { permit_form_team_members: team, permit_form_work_type_confined_space: work } = permit.permit_forms;
  // Who joined the team later has declared nothing yet.
  const isDeclared = work.form_segment_ae.length === team?.ae_team_members.length;
  return { ...permit.permit_forms, ...work, ...work.form_segment_agt, form_segment_ae: isDeclared };
}
