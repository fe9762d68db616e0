import { keyOf } from '../core/key-of';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { presentIn, textsIn } from '../people/person';
import type { UploadResult } from '../photos/photo';
import type {
  CmAnswer,
  CmAssessedSegment,
  CmAssessment,
  CmCombinedSegment,
  CmSegmentConfig,
} from './checklist-record';

export const ANSWERS: { answer: CmAnswer; code: string; meaning: string }[] = [
  { answer: 'Yes', code: 'C', meaning: 'Comply' },
  { answer: 'No', code: 'NC', meaning: 'Not Comply' },
  { answer: 'N/A', code: 'N/A', meaning: 'Not Applicable' },
];

/** The server's answers as screens show them. A missing or unknown one counts as not applicable. */
export function codeOf(answer: CmAnswer | null | undefined): string {
  return ANSWERS.find((known) => known.answer === answer)?.code ?? 'N/A';
}

export interface Item {
  name: string;
  /** The categories under which the server stores its answer. */
  categories: string[];
  /** Undefined until the user has answered. It is sent as "N/A", but still shown as open. */
  answer?: CmAnswer;
}

export interface Segment {
  name: string;
  info?: string | null;
  image_required?: boolean;
  items: Item[];
  remark?: string;
  photos: UploadResult[];
}

/** Says how many items of a segment have at least one answer "No". `parts` has the segment once for each person's answers. */
export function nonCompliance(parts: (Segment | undefined)[]): string[] {
  const { items } = parts[0]!;
  const failed = items.filter((_, index) => parts.some((part) => part?.items[index]?.answer === 'No'));
  return failed.length ? [`${failed.length} of ${items.length} NC`] : [];
}

/** The answers about a work site, by segment. */
export interface Assessment {
  segments: Segment[];
  summary?: string;
}

/** The unanswered assessment for a type of checklist. */
export function unansweredAssessment(config: CmSegmentConfig[]): Assessment {
  return {
    segments: presentIn(config).map(({ name, info, image_required, item }) => ({
      name,
      info,
      image_required,
      items: presentIn(item).map(({ name, cause_code }) => ({ name, categories: presentIn(cause_code) })),
      photos: [],
    })),
  };
}

/** Whether the record has answers. */
export function hasAnswers(stored: CmAssessment | null | undefined): stored is CmAssessment {
  return !!stored?.assessment?.length;
}

export function readAssessment({ assessment, summary_finding }: CmAssessment): Assessment {
  return {
    segments: presentIn(assessment).map(({ name, info, image_required, item, remark, image_urls }) => ({
      name,
      info,
      image_required,
      items: presentIn(item).map(({ name, cause_code }) => ({
        name,
        categories: presentIn(cause_code).map(({ category }) => category),
        answer: knownAnswer(presentIn(cause_code)[0]?.comply),
      })),
      remark: remark ?? undefined,
      photos: textsIn(image_urls).map((url) => ({ url })),
    })),
    summary: summary_finding ?? undefined,
  };
}

/** The items of an assessment without answers, remarks and photos, to be answered again. */
export function withoutAnswers(assessment: CmAssessedSegment[]): Assessment {
  return {
    segments: readAssessment({ assessment }).segments.map(({ name, info, image_required, items }) => ({
      name,
      info,
      image_required,
      items: items.map(({ name, categories }) => ({ name, categories })),
      remark: '',
      photos: [],
    })),
  };
}

/** The assessor's or the inspector's answers in a segment that has both. */
export function partOf(segment: CmCombinedSegment, role: 'qa' | 'ci'): CmAssessedSegment {
  const { name, info, image_required, item } = segment;
  return {
    name,
    info,
    image_required,
    item: presentIn(item).map(({ name, cause_code }) => ({
      name,
      cause_code: presentIn(cause_code).map((code) => ({
        category: code.category,
        comply: code[`${role}_comply`],
      })),
    })),
    remark: segment[`${role}_remark`],
    image_urls: segment[`${role}_image_urls`],
  };
}

const knownAnswer = (answer: CmAnswer | null | undefined) =>
  ANSWERS.some((each) => each.answer === answer) ? answer! : undefined;

/** The segments as the server expects them. Unanswered items are sent as "N/A". */
export function toSegments({ segments }: Assessment): CmAssessedSegment[] {
  return segments.map(({ name, image_required, items, remark, photos }) => ({
    name,
    image_required,
    item: items.map(({ name, categories, answer = 'N/A' }) => ({
      name,
      cause_code: categories.map((category) => ({ category, comply: answer })),
    })),
    remark,
    image_urls: photos.map(({ url }) => url),
  }));
}

/** Which segments need a photo once they have an answer: those for which the type of checklist requires it, or all. */
export type PhotoRule = 'as required' | 'always';

const applies = ({ answer }: Item) => !!answer && answer !== 'N/A';

export function lacksPhoto({ items, image_required, photos }: Segment, rule: PhotoRule): boolean {
  return (rule === 'always' || !!image_required) && !photos.length && items.some(applies);
}

export function unansweredCount({ items }: Segment): number {
  return items.filter(({ answer }) => !answer).length;
}

/** What is missing before the assessment can be submitted. Undefined if it is complete. */
export function missing({ segments }: Assessment, rule: PhotoRule): FormIssue | undefined {
  if (!segments.length) return { text: 'This checklist has no questions' };
  if (!segments.some(({ items }) => items.some(applies))) {
    const [first] = idsOf(segments, () => true);
    return { text: 'At least one item must be answered C or NC', target: first };
  }
  const lacking = segments.filter((segment) => lacksPhoto(segment, rule));
  if (!lacking.length) return undefined;
  const names = lacking.map(({ name }) => name).join(', ');
  return issueAt(keyOf(segments, segments.indexOf(lacking[0])), `Photo needed: ${names}`);
}

/** The id of an item's element on the screen. The id of a segment's photos is the segment's key. */
export const itemId = (segments: Segment[], index: number, item: number) =>
  `${keyOf(segments, index)}: ${keyOf(segments[index].items, item)}`;

const idsOf = (segments: Segment[], matches: (item: Item) => boolean) =>
  segments.flatMap(({ items }, index) =>
    items.flatMap((item, itemIndex) => (matches(item) ? itemId(segments, index, itemIndex) : [])),
  );

/** Says how many items are unanswered, and leads to the first one. They are submitted as "N/A". */
export function openAnswers({ segments }: Assessment): FormIssue | undefined {
  const open = idsOf(segments, ({ answer }) => !answer);
  if (!open.length) return undefined;
  return issueAt(
    open[0],
    `${open.length} not answered: ${open.length === 1 ? 'it counts' : 'they count'} as N/A`,
  );
}
