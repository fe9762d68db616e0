import { keyOf } from '../core/key-of';
import { pluralize } from '../core/pluralize';
import { plainNumber } from '../core/plain-number';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { presentIn, textsIn } from '../people/person';
import type { UploadResult } from '../photos/photo';
import {
  type ScreenSegment,
  type SsChecklistConfig,
  type SsChecklistRecord,
  type SsChecklistSegment,
  type SsEquipmentItem,
} from './checklist';

/** The segments of a new checklist, with no equipment available yet. */
export function emptySegments([config]: SsChecklistConfig[]): ScreenSegment[] {
  return presentIn(config?.checklist_config_segment).map((segment) => {
    const names = textsIn(segment.equipment);
    return {
      ...segment,
      equipmentsData: names.map((name) => ({ name, available: false, quantity: 0, isExpanded: false })),
      ...(segment.image_required && names.length ? { images: [], image_urls: null } : {}),
    };
  });
}

/** A recorded segment as screens use it, without nameless entries. */
export function storedSegment(segment: SsChecklistSegment): ScreenSegment {
  const { equipment, image_urls } = segment;
  const images = image_urls ? textsIn(image_urls).map((url) => ({ url })) : undefined;
  return { ...segment, equipmentsData: presentIn(equipment).filter(({ name }) => name), images };
}

/** The user's answers, by the keys of segments and of their equipment. */
export interface Answers {
  /** An item that is neither ticked nor counted is left out. */
  items: Partial<Record<string, { available?: boolean; quantity?: string }>>;
  photos: Partial<Record<string, UploadResult[]>>;
  /** Segments whose cards the user has opened or closed. */
  open: Partial<Record<string, boolean>>;
}

export const keyOfItem = (segments: ScreenSegment[], index: number, item: number) =>
  `${keyOf(segments, index)}: ${keyOf(segments[index].equipmentsData, item)}`;

/** The answers in segments, with numbers as the server returns them. */
export function answersIn(segments: ScreenSegment[]): Pick<Answers, 'items' | 'photos'> {
  const items = segments.flatMap(({ equipmentsData }, index) =>
    equipmentsData.map(({ available, quantity }, item) => {
      const answer = { available: available || undefined, quantity: `${plainNumber(quantity) || ''}` };
      return [keyOfItem(segments, index, item), answer];
    }),
  );
  const photos = segments.map(({ images }, index) => [keyOf(segments, index), images]);
  return { items: Object.fromEntries(items), photos: Object.fromEntries(photos) };
}

/** The segments with these answers. */
export function withAnswers(segments: ScreenSegment[], { items, photos, open }: Answers): ScreenSegment[] {
  return segments.map((segment, index) => ({
    ...segment,
    isExpanded: open[keyOf(segments, index)] ?? segment.isExpanded,
    images: photos[keyOf(segments, index)] ?? segment.images,
    equipmentsData: segment.equipmentsData.map((each, item) => {
      const { available = false, quantity = '' } = items[keyOfItem(segments, index, item)] ?? {};
      return { ...each, available, quantity };
    }),
  }));
}

export function isSubmitted({ checklist_status }: SsChecklistRecord): boolean {
  return ['PENDING', 'SUBMITTED', 'APPROVED'].includes(checklist_status);
}

/** A line with a segment's available equipment, its quantities and the number of photos. */
export function availableIn({ equipmentsData, images = [] }: ScreenSegment): string {
  const available = equipmentsData.filter(({ available }) => available);
  const items = available.map(({ name, quantity }) => (quantity ? `${quantity} ${name}` : name));
  return [...items, ...(images.length ? [pluralize(images.length, 'photo')] : [])].join(', ');
}

export const lacksQuantity = ({ available, quantity }: SsEquipmentItem) =>
  available && !(plainNumber(quantity) >= 1);

export const hasAvailable = ({ equipmentsData }: ScreenSegment) =>
  equipmentsData.some(({ available }) => available);

/** Whether a photo is missing: some segments need one as soon as something is available. */
export function lacksPhoto(segment: ScreenSegment): boolean {
  return !!segment.image_required && !segment.images?.length && hasAvailable(segment);
}

/** What is missing in a segment before the checklist can be submitted. */
export function missingIn(segments: ScreenSegment[], index: number): FormIssue[] {
  const segment = segments[index];
  const isUnclear = ({ quantity }: SsEquipmentItem) => quantity && Number.isNaN(plainNumber(quantity));
  return [
    ...segment.equipmentsData.flatMap((item, number) => {
      const text = `${item.name}: ${isUnclear(item) ? 'enter a number' : 'how many?'}`;
      return lacksQuantity(item) ? issueAt(keyOfItem(segments, index, number), text) : [];
    }),
    ...(lacksPhoto(segment) ? [issueAt(keyOf(segments, index), 'Photo needed')] : []),
  ];
}

/** The first thing that is missing before the checklist can be submitted. */
export function missing(segments: ScreenSegment[], isUndeclared: boolean): FormIssue | undefined {
  if (!segments.some(hasAvailable)) {
    return { text: 'Tick what is available on site', target: segments[0]?.equipmentsData[0]?.name };
  }
  const [first] = segments.flatMap(({ name }, index) =>
    missingIn(segments, index).map((issue) => ({ ...issue, text: `${name} - ${issue.text}` })),
  );
  if (first || !isUndeclared) return first;
  return issueAt('Agree', 'Agree that you are qualified to climb the pole');
}
