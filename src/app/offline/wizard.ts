import { DECLARATIONS, ITEMS, PAGES, type Page, type PageId } from '../high-risk-work/items';
import {
  type OfflineKind,
  type OfflinePermitOf,
  type OfflinePermitRecord,
  kindOf,
} from '../offline-store/offline-permit';
import { ROLE_TITLES } from '../people/role-titles';

/** A screen of the wizard: its route, the role that completes it, and its heading. */
interface OfflineStep {
  path: string;
  role: string;
  heading: string;
}

/** A step with a form. */
interface DataStep extends OfflineStep {
  /** The part of the permit that exists once the step is completed. */
  writes: string;
  /** If the permit contains any of these, the step has declarations, which expire. */
  declares: string[];
}

interface Wizard {
  /** The list of the permits on the phone. Its heading is the name of the module. */
  list: OfflineStep;
  /** The forms, in order. */
  data: DataStep[];
  /** The reviews that follow, before the permit is stored. */
  reviews: OfflineStep[];
}

const by = (role: string, steps: Record<string, Omit<DataStep, 'path' | 'role'>>): DataStep[] =>
  Object.entries(steps).map(([path, step]) => ({ path, role, ...step }));

/**
 * The members of the record that show that a page of the high-risk form has declarations: usually the item that a declaration is
 * about.
 */
function declaredOn(page: PageId): string[] {
  const { segments }: Page = PAGES[page];
  const ids = segments.flatMap(({ items }) => items.map(({ id }) => id));
  const declarations = DECLARATIONS.filter(({ id }) => ids.includes(id));
  return declarations.map(({ stored, within }) => (ITEMS[within!].stored.ticked ?? stored.ticked)!);
}

/** The steps by which a permit is captured without a network, on one phone. */
export const WIZARDS: Record<OfflineKind, Wizard> = {
  cs: {
    list: { path: 'offline-cs-main', role: ROLE_TITLES.ES, heading: 'Offline Confined Space' },
    data: [
      ...by(ROLE_TITLES.ES, {
        'offline-cs-es-new-permit': {
          heading: 'Project Details',
          writes: 'permit_form_project_details',
          declares: [],
        },
        'offline-cs-es-add-pi': {
          heading: 'Permit Issuer Selection',
          writes: 'permit_form_permit_issuer',
          declares: [],
        },
        'offline-cs-es-add-member': {
          heading: 'Team Members',
          writes: 'permit_form_team_members',
          declares: [],
        },
        'offline-cs-es-add-work': {
          heading: 'Work Category',
          writes: 'form_segment_es',
          declares: ['fire_extinguisher_selected'],
        },
      }),
      ...by(ROLE_TITLES.AGT, {
        'offline-cs-agt-pgd-calibration': {
          heading: 'Gas Equipment',
          writes: 'PGD_calibration_expiry_date',
          declares: [],
        },
        'offline-cs-agt-gas-intake': {
          heading: 'Gas Reading',
          writes: 'second_reading_image_url',
          declares: ['second_reading_image_url'],
        },
      }),
      ...by(ROLE_TITLES.SP, {
        'offline-cs-sp-capture-record': {
          heading: 'Tool, Specification & Procedure',
          writes: 'form_segment_sp',
          declares: ['SSKL_approve_date'],
        },
      }),
      ...by(ROLE_TITLES.AE, {
        'offline-cs-ae-health': {
          heading: 'Declaration of Health Status',
          writes: 'form_segment_ae',
          declares: ['form_segment_ae'],
        },
      }),
    ],
    reviews: [{ path: 'offline-cs-pi-approve', role: ROLE_TITLES.PI, heading: 'Verify' }],
  },
  hr: {
    list: { path: 'offline-hr-main', role: ROLE_TITLES.REQUESTER, heading: 'Offline High Risk' },
    data: by(ROLE_TITLES.REQUESTER, {
      'offline-hr-requestor-new-permit': {
        heading: 'Project Details',
        writes: 'permit_form_project_details',
        declares: [],
      },
      'offline-hr-requestor-add-pi': {
        heading: 'Permit Issuer Selection',
        writes: 'permit_form_permit_issuer',
        declares: [],
      },
      'offline-hr-requestor-add-member': {
        heading: 'Supervisor and Team Members',
        writes: 'permit_form_team_members',
        declares: [],
      },
      'offline-hr-requestor-add-work': {
        heading: 'Work Category',
        writes: 'form_segment_work_at_height',
        declares: declaredOn('work'),
      },
      'offline-hr-requestor-add-ppe': {
        heading: 'Personal Protective Equipment (PPE)',
        writes: 'form_segment_PPE',
        declares: declaredOn('equipment'),
      },
      'offline-hr-requestor-add-ppe-safety-measure': {
        heading: 'Safety Measure Equipment (Optional)',
        writes: 'form_segment_safety_measures',
        declares: declaredOn('measures'),
      },
    }),
    reviews: [
      { path: 'offline-hr-supervisor-review', role: ROLE_TITLES.SUPERVISOR, heading: 'Verify' },
      { path: 'offline-hr-pi-verify', role: ROLE_TITLES.PI, heading: 'Verify' },
    ],
  },
};

/** The first step for work near high voltage. The user returns to it only if the declared distance has expired. */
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

/** The names of those who have this role in a permit, once they are entered. */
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

/** Whether a step's declarations have expired. */
type IsOutdated = (path: string) => boolean;

/** The data steps of a permit: whether each is written, and whether its declarations still count. */
function stepsOf(permit: OfflinePermitRecord, isOutdated: IsOutdated) {
  const parts = partsOf(permit);
  const { data } = WIZARDS[kindOf(permit)];
  const isNearHighVoltage = permit.permit_type === 2 && permit.permit_hr_category;
  return (isNearHighVoltage ? [SAFE_DISTANCE, ...data] : data).map((step) => {
    const isWritten = !!parts[step.writes];
    const isDeclared = step.declares.some((path) => partAt(parts, path));
    return { ...step, isWritten, isDone: isWritten && !(isDeclared && isOutdated(step.path)) };
  });
}

/** The steps that still have to be completed: the phone may have been too full to store one, and declarations expire. */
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
  return isUntouched ? undefined : (step ?? WIZARDS[kindOf(permit)].reviews[0]);
}

/** Returns the part at a path like "section.member". */
function partAt(parts: Record<string, unknown>, path: string): unknown {
  return path.split('.').reduce<unknown>((part, name) => (part as typeof parts | undefined)?.[name], parts);
}

/** The parts of a permit, by the names that `writes` and `declares` use. */
function partsOf({ permit_type, permit_forms: forms }: OfflinePermitRecord): Record<string, unknown> {
  if (permit_type === 2) {
    const work = forms.permit_form_work_type_high_risk;
    return Object.assign({}, forms, forms.permit_form_safety_distance, work, ...Object.values(work));
  }
  const { permit_form_team_members: team, permit_form_work_type_confined_space: work } = forms;
  // Entrants who joined the team later haven't declared their health yet.
  const isDeclared = !!team?.ae_team_members.every((_entrant, index) => work.form_segment_ae[index]);
  return Object.assign({}, forms, work, ...Object.values(work), { form_segment_ae: isDeclared });
}
