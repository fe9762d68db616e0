import { type OfflineKind, type OfflinePermitRecord, kindOf } from '../offline-store/offline-permit';
import { ROLE_TITLES } from '../people/role-titles';

/** A screen of a capture: its path in the frame, whose part it is, and what stands above it. */
interface OfflineStep {
  path: string;
  role: string;
  heading: string;
}

/** One on which something is entered. */
interface DataStep extends OfflineStep {
  /** What stands in the permit once it is done. */
  writes: string;
}

interface Walk {
  /** The permits that wait on the phone. Its heading is the name of the module. */
  list: OfflineStep;
  /** What is entered, in this order. */
  data: DataStep[];
  /** Who looks at it then, before it is stored. */
  reviews: OfflineStep[];
}

const by = (role: string, steps: Record<string, [heading: string, writes: string]>): DataStep[] =>
  Object.entries(steps).map(([path, [heading, writes]]) => ({ path, role, heading, writes }));

/** How a permit is captured without a network, step by step on one phone. */
export const WALKS: Record<OfflineKind, Walk> = {
  cs: {
    list: { path: 'offline-cs-main', role: ROLE_TITLES.ES, heading: 'Offline Confined Space' },
    data: [
      ...by(ROLE_TITLES.ES, {
        'offline-cs-es-new-permit': ['Project Details', 'permit_form_project_details'],
        'offline-cs-es-add-pi': ['Permit Issuer Selection', 'permit_form_permit_issuer'],
        'offline-cs-es-add-member': ['Team Members', 'permit_form_team_members'],
        'offline-cs-es-add-work': ['Work Category', 'form_segment_es'],
      }),
      ...by(ROLE_TITLES.AGT, {
        'offline-cs-agt-pgd-calibration': ['Gas Equipment', 'PGD_calibration_expiry_date'],
        'offline-cs-agt-gas-intake': ['Gas Reading', 'second_reading_image_url'],
      }),
      ...by(ROLE_TITLES.SP, {
        'offline-cs-sp-capture-record': ['Tool, Specification & Procedure', 'form_segment_sp'],
      }),
      ...by(ROLE_TITLES.AE, {
        'offline-cs-ae-health': ['Declaration of Health Status', 'form_segment_ae'],
      }),
    ],
    reviews: [{ path: 'offline-cs-pi-approve', role: ROLE_TITLES.PI, heading: 'Verify' }],
  },
  hr: {
    list: { path: 'offline-hr-main', role: ROLE_TITLES.REQUESTER, heading: 'Offline High Risk' },
    data: by(ROLE_TITLES.REQUESTER, {
      'offline-hr-requestor-new-permit': ['Project Details', 'permit_form_project_details'],
      'offline-hr-requestor-add-pi': ['Permit Issuer Selection', 'permit_form_permit_issuer'],
      'offline-hr-requestor-add-member': ['Supervisor and Team Members', 'permit_form_team_members'],
      'offline-hr-requestor-add-work': ['Work Category', 'form_segment_work_at_height'],
      'offline-hr-requestor-add-ppe': ['Personal Protective Equipment (PPE)', 'form_segment_PPE'],
      'offline-hr-requestor-add-ppe-safety-measure': [
        'Safety Measure Equipment (Optional)',
        'form_segment_safety_measures',
      ],
    }),
    reviews: [
      { path: 'offline-hr-supervisor-review', role: ROLE_TITLES.SUPERVISOR, heading: 'Verify' },
      { path: 'offline-hr-pi-verify', role: ROLE_TITLES.PI, heading: 'Verify' },
    ],
  },
};

/** Before the others, for work near high voltage alone. Nobody comes back to it. */
export const SAFE_DISTANCE: DataStep = {
  path: 'offline-hr-requestor-new-highvoltage-permit',
  role: ROLE_TITLES.REQUESTER,
  heading: 'Safety Distance',
  writes: 'permit_form_safety_distance',
};

export function kindIn(path: string): OfflineKind {
  return path.startsWith('offline-hr') ? 'hr' : 'cs';
}

/** What has to be entered for a permit, and whether it holds that. */
function stepsOf(permit: OfflinePermitRecord): (DataStep & { isWritten: boolean })[] {
  const written = partsWritten(permit);
  const { data } = WALKS[kindOf(permit)];
  const isNearHighVoltage = permit.permit_type === 2 && permit.permit_hr_category;
  const steps = isNearHighVoltage ? [SAFE_DISTANCE, ...data] : data;
  return steps.map((step) => ({ ...step, isWritten: !!written[step.writes] }));
}

/** What a permit lacks: a full phone may have dropped the page, and forgotten the step before. */
export function stepsMissing(permit: OfflinePermitRecord): OfflineStep[] {
  return stepsOf(permit).filter(({ isWritten }) => !isWritten);
}

/**
 * Where somebody has left a capture: at the first step that has written nothing yet, or on which he `hasEntered` more than
 * it has written. Nowhere, if he has only opened the first one.
 */
export function stepLeft(
  permit: OfflinePermitRecord,
  hasEntered: (path: string) => boolean,
): { path: string; isWritten?: boolean } | undefined {
  const steps = stepsOf(permit);
  const step = steps.find(({ path, isWritten }) => !isWritten || hasEntered(path));
  const isUntouched = step === steps[0] && !step.isWritten && !hasEntered(step.path);
  return isUntouched ? undefined : (step ?? WALKS[kindOf(permit)].reviews[0]);
}

/** By the names in the table above. */
function partsWritten({ permit_type, permit_forms: forms }: OfflinePermitRecord): Record<string, unknown> {
  if (permit_type === 2) return { ...forms, ...forms.permit_form_work_type_high_risk };
  const { permit_form_team_members: team, permit_form_work_type_confined_space: work } = forms;
  // Whoever joined the team later has declared nothing yet.
  const isDeclared = !!team?.ae_team_members.every((_entrant, place) => work.form_segment_ae[place]);
  return { ...forms, ...work, ...work.form_segment_agt, form_segment_ae: isDeclared };
}
