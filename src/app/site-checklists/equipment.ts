import { keyOf } from '../core/key-of';
import { counted } from '../core/counted';
import { plainNumber } from '../core/plain-number';
import { type Lack, lacks } from '../core/ui/lack';
import { presentIn, textsIn } from '../people/person';
import type { UploadResult } from '../photos/photo';
import {
  type ScreenSegment,
  type SsChecklistConfig,
  type SsChecklistRecord,
  type SsChecklistSegment,
  type SsEquipmentItem,
} from './checklist';

/** Nothing is on site until somebody says so. */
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

/** A stored segment as screens have it. An entry without a name says nothing. */
export function storedSegment(segment: SsChecklistSegment): ScreenSegment {
  const { equipment, image_urls } = segment;
  const images = image_urls ? textsIn(image_urls).map((url) => ({ url })) : undefined;
  return { ...segment, equipmentsData: presentIn(equipment).filter(({ name }) => name), images };
}

/** What is answered, by the keys of the segments and of the equipment in them. */
export interface Answers {
  /** Each piece is one thing. Nothing ticked and nothing counted is missing. */
  items: Partial<Record<string, { available?: boolean; quantity?: string }>>;
  photos: Partial<Record<string, UploadResult[]>>;
  /** Whose cards were opened or closed. */
  open: Partial<Record<string, boolean>>;
}

export const keyOfItem = (segments: ScreenSegment[], place: number, item: number) =>
  `${keyOf(segments, place)}: ${keyOf(segments[place].equipmentsData, item)}`;

/** What some segments say, with numbers as the server has them. */
export function answersIn(segments: ScreenSegment[]): Pick<Answers, 'items' | 'photos'> {
  const items = segments.flatMap(({ equipmentsData }, place) =>
    equipmentsData.map(({ available, quantity }, item) => {
      const answer = { available: available || undefined, quantity: `${plainNumber(quantity) || ''}` };
      return [keyOfItem(segments, place, item), answer];
    }),
  );
  const photos = segments.map(({ images }, place) => [keyOf(segments, place), images]);
  return { items: Object.fromEntries(items), photos: Object.fromEntries(photos) };
}

/** The same segments, answered like this. */
export function withAnswers(segments: ScreenSegment[], { items, photos, open }: Answers): ScreenSegment[] {
  return segments.map((segment, place) => ({
    ...segment,
    isExpanded: open[keyOf(segments, place)] ?? segment.isExpanded,
    images: photos[keyOf(segments, place)] ?? segment.images,
    equipmentsData: segment.equipmentsData.map((each, item) => {
      const { available = false, quantity = '' } = items[keyOfItem(segments, place, item)] ?? {};
      return { ...each, available, quantity };
    }),
  }));
}

export function isHandedIn({ checklist_status }: SsChecklistRecord): boolean {
  return ['PENDING', 'SUBMITTED', 'APPROVED'].includes(checklist_status);
}

/** In a line what is available of a segment, and how many. */
export function availableIn({ equipmentsData, images = [] }: ScreenSegment): string {
  const available = equipmentsData.filter(({ available }) => available);
  const items = available.map(({ name, quantity }) => (quantity ? `${quantity} ${name}` : name));
  return [...items, ...(images.length ? [counted(images.length, 'photo')] : [])].join(', ');
}

export const lacksQuantity = ({ available, quantity }: SsEquipmentItem) =>
  available && !(plainNumber(quantity) >= 1);

export const hasAvailable = ({ equipmentsData }: ScreenSegment) =>
  equipmentsData.some(({ available }) => available);

/** What is available has to be proved where the segment asks for it. */
export function lacksPhoto(segment: ScreenSegment): boolean {
  return !!segment.image_required && !segment.images?.length && hasAvailable(segment);
}

/** What one segment lacks before it can be handed in. */
export function missingIn(segments: ScreenSegment[], place: number): Lack[] {
  const segment = segments[place];
  const isUnclear = ({ quantity }: SsEquipmentItem) => quantity && Number.isNaN(plainNumber(quantity));
  return [
    ...segment.equipmentsData.flatMap((item, number) => {
      const text = `${item.name}: ${isUnclear(item) ? 'write a plain number' : 'how many?'}`;
      return lacksQuantity(item) ? lacks(keyOfItem(segments, place, number), text) : [];
    }),
    ...(lacksPhoto(segment) ? [lacks(keyOf(segments, place), 'Photo needed')] : []),
  ];
}

/** Why a checklist can't be handed in yet: the first thing that it lacks. */
export function missing(segments: ScreenSegment[], isUndeclared: boolean): Lack | undefined {
  if (!segments.some(hasAvailable)) {
    return { text: 'Tick what is available on site', place: segments[0]?.equipmentsData[0]?.name };
  }
  const [first] = segments.flatMap(({ name }, place) =>
    missingIn(segments, place).map((lack) => ({ ...lack, text: `${name} - ${lack.text}` })),
  );
  if (first || !isUndeclared) return first;
  return lacks('Agree', 'Agree that you are qualified to climb the pole');
}
