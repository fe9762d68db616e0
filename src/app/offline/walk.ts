import { DECLARATIONS, ITEMS, PAGES, type Page, type PageId } from '../high-risk-work/items';
import {
  type OfflineKind,
  type OfflinePermitOf,
  type OfflinePermitRecord,
  kindOf,
} from '../offline-store/offline-permit';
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
  /** If the permit holds any of these, the step has declarations: they expire. */
  declares: string[];
}

interface Walk {
  /** The permits that wait on the phone. Its heading is the name of the module. */
  list: OfflineStep;
  /** What is entered, in this order. */
  data: DataStep[];
  /** Who looks at it then, before it is stored. */
  reviews: OfflineStep[];
}

const by = (
  role: string,
  steps: Record<string, [heading: string, writes: string, ...declares: string[]]>,
): DataStep[] =>
  Object.entries(steps).map(([path, [heading, writes, ...declares]]) => {
    return { path, role, heading, writes, declares };
  });

/** What shows that a page of the form for high-risk work has declarations: mostly the item that they are about. */
function declaredOn(page: PageId): string[] {
  const { segments }: Page = PAGES[page];
  const ids = segments.flatMap(({ items }) => items.map(({ id }) => id));
  const declarations = DECLARATIONS.filter(({ id }) => ids.includes(id));
  return declarations.map(({ stored, within }) => (ITEMS[within!].stored.ticked ?? stored.ticked)!);
}

/** How a permit is captured without a network, step by step on one phone. */
export const WALKS: Record<OfflineKind, Walk> = {
  cs: {
    list: { path: 'offline-cs-main', role: ROLE_TITLES.ES, heading: 'Offline Confined Space' },
    data: [
      ...by(ROLE_TITLES.ES, {
        'offline-cs-es-new-permit': ['Project Details', 'permit_form_project_details'],
        'offline-cs-es-add-pi': ['Permit Issuer Selection', 'permit_form_permit_issuer'],
        'offline-cs-es-add-member': ['Team Members', 'permit_form_team_members'],
        'offline-cs-es-add-work': ['Work Category', 'form_segment_es', 'fire_extinguisher_selected'],
      }),
      ...by(ROLE_TITLES.AGT, {
        'offline-cs-agt-pgd-calibration': ['Gas Equipment', 'PGD_calibration_expiry_date'],
        'offline-cs-agt-gas-intake': ['Gas Reading', 'second_reading_image_url', 'second_reading_image_url'],
      }),
      ...by(ROLE_TITLES.SP, {
        'offline-cs-sp-capture-record': [
          'Tool, Specification & Procedure',
          'form_segment_sp',
          'SSKL_approve_date',
        ],
      }),
      ...by(ROLE_TITLES.AE, {
        'offline-cs-ae-health': ['Declaration of Health Status', 'form_segment_ae', 'form_segment_ae'],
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
      'offline-hr-requestor-add-work': [
        'Work Category',
        'form_segment_work_at_height',
        ...declaredOn('work'),
      ],
      'offline-hr-requestor-add-ppe': [
        'Personal Protective Equipment (PPE)',
        'form_segment_PPE',
        ...declaredOn('equipment'),
      ],
      'offline-hr-requestor-add-ppe-safety-measure': [
        'Safety Measure Equipment (Optional)',
        'form_segment_safety_measures',
        ...declaredOn('measures'),
      ],
    }),
    reviews: [
      { path: 'offline-hr-supervisor-review', role: ROLE_TITLES.SUPERVISOR, heading: 'Verify' },
      { path: 'offline-hr-pi-verify', role: ROLE_TITLES.PI, heading: 'Verify' },
    ],
  },
};

/** Before the others, for work near high voltage alone. Nobody comes back to it, but to say on another day what he keeps. */
export const SAFE_DISTANCE: DataStep = {
  path: 'offline-hr-requestor-new-highvoltage-permit',
  role: ROLE_TITLES.REQUESTER,
  heading: 'Safety Distance',
  writes: 'permit_form_safety_distance',
  declares: ['safe'],
};

type TeamOf<Kind extends OfflineKind> = NonNullable<
  OfflinePermitOf<Kind>['permit_forms']['permit_form_team_members']
>;

/** The names of those who have a role in a permit, once they are entered. */
export function holdersOf({ permit_forms: forms }: OfflinePermitRecord, role: string): string | undefined {
  const issuer = forms.permit_form_permit_issuer?.permit_issuer;
  const team: Partial<TeamOf<'cs'> & TeamOf<'hr'>> = forms.permit_form_team_members ?? {};
  const holders = {
    [ROLE_TITLES.ES]: team.es,
    [ROLE_TITLES.AGT]: team.agt,
    [ROLE_TITLES.SP]: team.sp,
    [ROLE_TITLES.AE]: team.ae_team_members,
    [ROLE_TITLES.PI]: issuer,
    [ROLE_TITLES.REQUESTER]: team.requester,
    [ROLE_TITLES.SUPERVISOR]: team.supervisor,
  }[role];
  const names = [holders ?? []].flat().map(({ full_name }) => full_name);
  return names.join(', ') || undefined;
}

export function kindIn(path: string): OfflineKind {
  return path.startsWith('offline-hr') ? 'hr' : 'cs';
}

/** Whether a step was done on another day than today. */
type IsOutdated = (path: string) => boolean;

/** What has to be entered for a permit; whether it holds that, and whether it still counts. */
function stepsOf(permit: OfflinePermitRecord, isOutdated: IsOutdated) {
  const parts = partsOf(permit);
  const { data } = WALKS[kindOf(permit)];
  const isNearHighVoltage = permit.permit_type === 2 && permit.permit_hr_category;
  return (isNearHighVoltage ? [SAFE_DISTANCE, ...data] : data).map((step) => {
    const isWritten = !!parts[step.writes];
    const isDeclared = step.declares.some((path) => partAt(parts, path));
    return { ...step, isWritten, isDone: isWritten && !(isDeclared && isOutdated(step.path)) };
  });
}

/**
 * What a permit lacks: a full phone may have dropped the page, and forgotten the step before. What was declared on another
 * day is declared again.
 */
export function stepsMissing(
  permit: OfflinePermitRecord,
  isOutdated: IsOutdated,
): (OfflineStep & { isWritten: boolean })[] {
  return stepsOf(permit, isOutdated).filter(({ isDone }) => !isDone);
}

/**
 * The step at which the user left a capture: the first that isn't done, or whose draft (`hasEntered`) isn't in the permit
 * yet. Undefined if the user only opened the first one.
 */
export function stepLeft(
  permit: OfflinePermitRecord,
  isOutdated: IsOutdated,
  hasEntered: (path: string) => boolean,
): (OfflineStep & { isWritten?: boolean }) | undefined {
  const steps = stepsOf(permit, isOutdated);
  const step = steps.find(({ path, isDone }) => !isDone || hasEntered(path));
  const isUntouched = step === steps[0] && !step.isWritten && !hasEntered(step.path);
  return isUntouched ? undefined : (step ?? WALKS[kindOf(permit)].reviews[0]);
}

/** A dot leads into a part. */
function partAt(parts: Record<string, unknown>, path: string): unknown {
  return path.split('.').reduce<unknown>((part, name) => (part as typeof parts | undefined)?.[name], parts);
}

/** By the names in the table above. */
function partsOf({ permit_type, permit_forms: forms }: OfflinePermitRecord): Record<string, unknown> {
  if (permit_type === 2) {
    const work = forms.permit_form_work_type_high_risk;
    return Object.assign({}, forms, forms.permit_form_safety_distance, work, ...Object.values(work));
  }
  const { permit_form_team_members: team, permit_form_work_type_confined_space: work } = forms;
  // Whoever joined the team later has declared nothing yet.
  const isDeclared = !!team?.ae_team_members.every((_entrant, place) => work.form_segment_ae[place]);
  return Object.assign({}, forms, work, ...Object.values(work), { form_segment_ae: isDeclared });
}
