/*
 * Decides which questions are asked about infrastructure near the work, which distances follow
 * from the answers and what is still missing. The functions are pure: they take the stored
 * selection and return a new one, so the form can't get out of step with the record. `questionsOf`
 * and `distancesOf` derive what is on offer, `answered` and `toggled` change the selection, and
 * `nextToDo` checks it with the same two functions. The answers are compared as exact texts
 * throughout, so a text has to be the same in the questions, in the table of distances and in
 * stored records.
 */
import { isTooLong } from '../core/phone-number';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import type { KeptDistance, SafetyDistance, UtilityStaff } from './high-risk-work';

/** The chosen infrastructure and distances, in the texts that the server stores. */
export type Safe = NonNullable<SafetyDistance['safe']>;
export type NotSafe = NonNullable<SafetyDistance['not_safe']>;

/**
 * These texts are stored as answers and looked up in `DISTANCES`. A reworded one would no longer
 * match the records that have the old text; `answerText` is the place for a different wording on
 * screen.
 */
const LOW = 'Low voltage 415V';
const HIGH = 'High voltage 11000V and above';
const ANY = 'Low voltage 415V / high voltage 11000V and above';

const BURIED = 'Insulated (Direct Buried / Underground Cable)';
const INSULATED = 'Insulated Overhead Cable & Electric Cable';

/** The infrastructure that may be near the work, as shown on screen. */
export const INFRASTRUCTURES = [
  {
    type: 'Non-insulated Overhead Cable & Electric Cable',
    name: 'Non-Insulated Overhead Cable & "Tiang Elektrik"',
    heading: 'Infra Elektrik',
    subheading: '"Kerja Talian Atas"',
  },
  { type: INSULATED, name: 'Insulated Overhead Cable & "Tiang Elektrik"' },
  {
    type: BURIED,
    name: BURIED,
    heading: 'Cable Type (Jenis Kabel Elektrik)',
    subheading: '"Kerja Talian Bawah Tanah"',
  },
];

/**
 * Used both as the answers for 'Infra KQ' and as a condition in `DISTANCES`, so a pole added here
 * also gets the low voltage distance.
 */
const POLES = ['Concrete Pole', 'Iron Pole'];
/**
 * The keys are themselves the answers to "Select Infra", in this order.
 */
const ARRANGEMENTS: Record<string, string[]> = {
  'Infra KQ': POLES,
  'Cable KQ': ['Overhead Copper Cable', 'Overhead Optical Fibre Cable'],
};
/**
 * The distances don't depend on these: `DISTANCES` has one row for everything that is buried.
 */
const BURIED_ARRANGEMENTS = [
  'HDD Horizontal Directional Drilling',
  'Sesalur',
  'Direct Buried Copper Cable',
  'Direct Buried Optical Fiber Cable',
];

/**
 * These are property names of `Safe`, so `safe[choice]` reads the answer to a question.
 */
export type Choice = 'voltage_level' | 'infra_category' | 'cable_installation_type';

export interface Question {
  choice: Choice;
  /**
   * Also serves as the place and the text of the issue in `nextToDo` while the question is open.
   */
  name: string;
  /** Empty while they depend on an earlier question without an answer. */
  answers: string[];
}

/** The questions about the chosen infrastructure. */
export function questionsOf({ infrastructure_type, infra_category = '' }: Safe): Question[] {
  const isBuried = infrastructure_type === BURIED;
  // Buried cables count as insulated here, because both offer the single combined voltage.
  const isInsulated = isBuried || infrastructure_type === INSULATED;
  // The order matters: `nextToDo` reports the first open question. For an overhead cable with
  // 'Cable KQ' the last one offers the two overhead cables; without an infra category the lookup
  // finds nothing and the list is empty.
  const questions: Question[] = [
    { choice: 'voltage_level', name: 'Select Voltage', answers: isInsulated ? [ANY] : [HIGH, LOW] },
    { choice: 'infra_category', name: 'Select Infra', answers: Object.keys(ARRANGEMENTS) },
    {
      choice: 'cable_installation_type',
      name: 'Select Type',
      answers: isBuried ? BURIED_ARRANGEMENTS : (ARRANGEMENTS[infra_category] ?? []),
    },
  ];
  return questions.filter(({ choice }) => !isBuried || choice !== 'infra_category');
}

/** The answer as shown on screen, with kilovolts. */
export function answerText(answer: string): string {
  // 'High voltage 11000V and above' becomes 'High voltage 11KV and above'. This is for display
  // only: stored answers keep the volts.
  return answer.replace('11000V', '11KV');
}

/** A distance that the work may keep. A disabled one has no figures: no distance is safe, or none is defined. */
export type OfferedDistance = Pick<KeptDistance, 'installationType' | 'disabled'> &
  Partial<Pick<KeptDistance, 'distance' | 'unit'>>;

/**
 * Leaves `disabled` out altogether instead of setting it to false, which `onlyHorizontal` adds
 * where it is needed.
 */
const keep = (
  installationType: string,
  distance: number,
  unit: KeptDistance['unit'] = 'meter',
): OfferedDistance => ({ installationType, distance, unit });
const none = (installationType: string): OfferedDistance => ({ installationType, disabled: true });
/** The server expects `disabled: false` if the other distance is disabled. */
const onlyHorizontal = (distance: number) => [
  { ...keep('Horizontal', distance), disabled: false },
  none('Vertical'),
];

/** The distances for each combination of answers. The first row that matches counts. */
const DISTANCES: { where: Partial<Record<keyof Safe, string[]>>; distances: OfferedDistance[] }[] = [
  { where: { voltage_level: [LOW], cable_installation_type: POLES }, distances: onlyHorizontal(2.134) },
  {
    where: { voltage_level: [LOW], infra_category: ['Cable KQ'] },
    distances: [keep('Horizontal', 2.134), keep('Vertical', 2.743)],
  },
  {
    where: { voltage_level: [HIGH], cable_installation_type: ['Concrete Pole'] },
    distances: onlyHorizontal(4.57),
  },
  {
    where: { voltage_level: [HIGH], cable_installation_type: ['Iron Pole'] },
    distances: [none('Horizontal'), none('Vertical')],
  },
  {
    where: { voltage_level: [HIGH], cable_installation_type: ['Overhead Copper Cable'] },
    distances: [keep('Radius', 9.15)],
  },
  {
    where: { voltage_level: [HIGH], cable_installation_type: ['Overhead Optical Fibre Cable'] },
    distances: [keep('Horizontal', 4.57), keep('Vertical', 4.57)],
  },
  {
    where: { infrastructure_type: [INSULATED], infra_category: ['Infra KQ'] },
    distances: onlyHorizontal(1.2),
  },
  {
    where: { infrastructure_type: [INSULATED], infra_category: ['Cable KQ'] },
    distances: [keep('Horizontal', 1.2), keep('Vertical', 1.2)],
  },
  {
    where: { infrastructure_type: [BURIED] },
    distances: [keep('Horizontal', 100, 'millimeter'), keep('Vertical', 100, 'millimeter')],
  },
];

/**
 * A row matches if every answer that it names is among its texts, and answers that it doesn't name
 * are ignored. Low voltage with 'Cable KQ' thus has distances before the cable type is chosen, and
 * buried cables have them at once. The result is the table's own list, so callers must not change
 * it.
 */
export function distancesOf(safe: Safe): OfferedDistance[] {
  // A missing answer is looked up as an empty text, which no row contains.
  const row = DISTANCES.find(({ where }) =>
    Object.entries(where).every(([choice, answers]) => answers.includes(safe[choice as Choice] ?? '')),
  );
  return row?.distances ?? [];
}

/** Changes an answer. The distances have to be ticked again, because they may differ. */
export function answered(safe: Safe, choice: Choice, answer: string): Safe {
  // The types depend on the category: 'Iron Pole' isn't offered for 'Cable KQ', so it can't stay
  // when the category changes.
  const open = choice === 'infra_category' ? { cable_installation_type: undefined } : {};
  return { ...safe, ...open, [choice]: answer, distance_list: [] };
}

/** Unticks the distances, which have to be declared again each day. */
export function withoutKept({ safe, ...entered }: SafetyDistance): SafetyDistance {
  // Answers and "Not Safe" measures stay. A selection without `safe` comes back without that key.
  return safe ? { ...entered, safe: { ...safe, distance_list: [] } } : entered;
}

/**
 * Compares the kind of distance and not its figures. That is enough because a row has each kind
 * once and `answered` empties the list whenever the row could change.
 */
export function isKept({ distance_list = [] }: Safe, { installationType }: OfferedDistance): boolean {
  return distance_list.some((kept) => kept.installationType === installationType);
}

/**
 * Ticks a distance, or unticks it if it is in the list. A newly ticked one goes to the end, so the
 * list is in the order of ticking. The cast presumes that `offered` has figures, so a disabled
 * distance must not be passed.
 */
export function toggled(safe: Safe, offered: OfferedDistance): Safe {
  const { installationType } = offered;
  const others = (safe.distance_list ?? []).filter((kept) => kept.installationType !== installationType);
  const kept = { ...offered, type: installationType } as KeptDistance;
  return { ...safe, distance_list: isKept(safe, offered) ? others : [...others, kept] };
}

/** What the user has to do next; undefined once nothing is missing. */
export function nextToDo({ safe, not_safe }: SafetyDistance): FormIssue | undefined {
  // The declaration takes precedence: with `not_safe` present the distances aren't looked at.
  if (not_safe) {
    // Checked before the measures are counted, so a number that is too long is reported even if a
    // letter would be enough.
    const staff = (['supervision', 'cable_shutdown'] as const).find((key) =>
      isTooLong(not_safe[key]?.contact_number),
    );
    if (staff) return issueAt(staff, 'Contact Number is too long');
    return isCovered(not_safe)
      ? undefined
      : issueAt('measures', 'Add the letter, a staff member or another document');
  }
  if (!safe) return issueAt(INFRASTRUCTURES[0].name, 'Choose what is near the work');
  const distances = distancesOf(safe);
  const toKeep = distances.filter(({ disabled }) => !disabled);
  // Distances that are all disabled, as for an iron pole at high voltage, end the matter. An empty
  // list is different: the answers don't lead to a row yet, and the open question is reported
  // below.
  if (distances.length && !toKeep.length) {
    const text = 'No distance is safe here. Choose another type, or declare "Not Safe"';
    return { ...issueAt('Select Type', text), isDanger: true };
  }
  const open = questionsOf(safe).find(({ choice }) => !safe[choice]);
  if (open) return issueAt(open.name, open.name);
  // `every` is true for an empty list, so without the check of the length, answers without any
  // distance would pass as done. Disabled distances need no tick: a concrete pole at low voltage
  // needs just the horizontal one.
  const isDone = toKeep.length > 0 && toKeep.every((distance) => isKept(safe, distance));
  return isDone ? undefined : issueAt('Select Installation Type', 'Tick each distance that you keep');
}

/**
 * One complete measure is enough. A staff member counts only with both an ID and a contact number,
 * so the empty objects that the form starts with cover nothing.
 */
function isCovered({ approval_letter, supervision, cable_shutdown, others }: NotSafe): boolean {
  const isKnown = (staff?: UtilityStaff) => !!staff?.staff_id && !!staff.contact_number;
  return !!approval_letter || isKnown(supervision) || isKnown(cable_shutdown) || !!others?.length;
}
