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

/**
 * Where somebody has left a capture: at the first step that has written nothing yet, or on which he `hasEntered` more than
 * it has written. Nowhere, if he has only opened the first one.
 */
export function stepLeft(
  permit: OfflinePermitRecord,
  hasEntered: (path: string) => boolean,
): { path: string; isWritten?: true } | undefined {
  const written = partsWritten(permit);
  const { data, reviews } = WALKS[kindOf(permit)];
  const isNearHighVoltage = permit.permit_type === 2 && permit.permit_hr_category;
  const steps = isNearHighVoltage ? [SAFE_DISTANCE, ...data] : data;
  const step = steps.find(({ path, writes }) => !written[writes] || hasEntered(path));
  if (!step) return reviews[0];
  const { path, writes } = step;
  if (written[writes]) return { path, isWritten: true };
  return step === steps[0] && !hasEntered(path) ? undefined : { path };
}

/** By the names in the table above. */
function partsWritten({ permit_type, permit_forms: forms }: OfflinePermitRecord): Record<string, unknown> {
  if (permit_type === 2) return { ...forms, ...forms.permit_form_work_type_high_risk };
  const { permit_form_team_members: team, permit_form_work_type_confined_space: work } = forms;
  // Whoever joined the team later has declared nothing yet.
  const isDeclared = work.form_segment_ae.length === team?.ae_team_members.length;
  return { ...forms, ...work, ...work.form_segment_agt, form_segment_ae: isDeclared };
}
