import { plainNumber } from '../core/plain-number';
import { type Lack, lacks } from '../core/ui/lack';
import { presentIn, textsIn } from '../people/person';
import { type UploadResult, photoNeeded } from '../photos/photo';
import {
  type ScreenSegment,
  type SsChecklistConfig,
  type SsChecklistRecord,
  type SsChecklistSegment,
  type SsEquipmentItem,
  type TypeCode,
  typeName,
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

/** What is answered, by the names of the segments and of the equipment in them. */
export interface Answers {
  /** Each piece is one thing. Nothing ticked and nothing counted is missing. */
  items: Partial<Record<string, { available?: boolean; quantity?: string }>>;
  photos: Partial<Record<string, UploadResult[]>>;
  /** Whose cards were opened or closed. */
  open: Partial<Record<string, boolean>>;
}

export const keyOf = (segment: { name: string }, item: { name: string }) => `${segment.name}: ${item.name}`;

/** What some segments say, with numbers as the server has them. */
export function answersIn(segments: ScreenSegment[]): Pick<Answers, 'items' | 'photos'> {
  const items = segments.flatMap((segment) =>
    segment.equipmentsData.map((item) => {
      const quantity = `${plainNumber(item.quantity) || ''}`;
      return [keyOf(segment, item), { available: item.available || undefined, quantity }];
    }),
  );
  const photos = segments.map(({ name, images }) => [name, images]);
  return { items: Object.fromEntries(items), photos: Object.fromEntries(photos) };
}

/** The same segments, answered like this. */
export function withAnswers(segments: ScreenSegment[], { items, photos, open }: Answers): ScreenSegment[] {
  return segments.map((segment) => ({
    ...segment,
    isExpanded: open[segment.name] ?? segment.isExpanded,
    images: photos[segment.name] ?? segment.images,
    equipmentsData: segment.equipmentsData.map((item) => {
      const { available = false, quantity = '' } = items[keyOf(segment, item)] ?? {};
      return { ...item, available, quantity };
    }),
  }));
}

/** What can be told of a stored segment's equipment: an entry without a name says nothing. */
export const itemsOf = ({ equipment }: SsChecklistSegment) => presentIn(equipment).filter(({ name }) => name);
export const photosOf = ({ image_urls }: SsChecklistSegment) => textsIn(image_urls);

export function isHandedIn({ checklist_status }: SsChecklistRecord): boolean {
  return checklist_status !== 'CREATED' && checklist_status !== 'REJECTED';
}

type Answered = Pick<ScreenSegment, 'equipmentsData' | 'image_required'> & { photos: number };

/** In a line what is available of a segment, and how many. */
export function availableIn({ equipmentsData, photos }: Answered): string {
  const available = equipmentsData.filter(({ available }) => available);
  const items = available.map(({ name, quantity }) => (quantity ? `${quantity} ${name}` : name));
  const proof = photos ? [`${photos}\u00a0${photos === 1 ? 'photo' : 'photos'}`] : [];
  return [...items, ...proof].join(', ');
}

export const lacksQuantity = ({ available, quantity }: SsEquipmentItem) =>
  available && !(plainNumber(quantity) >= 1);

export const hasAvailable = ({ equipmentsData }: Pick<ScreenSegment, 'equipmentsData'>) =>
  equipmentsData.some(({ available }) => available);

/** What is available has to be proved where the segment asks for it. */
export function lacksPhoto(answered: Answered): boolean {
  return !!answered.image_required && !answered.photos && hasAvailable(answered);
}

/** What one segment lacks before it can be handed in. */
export function missingIn(segment: ScreenSegment): Lack[] {
  const answered = { ...segment, photos: segment.images?.length ?? 0 };
  const isUnclear = ({ quantity }: SsEquipmentItem) => quantity && Number.isNaN(plainNumber(quantity));
  return [
    ...segment.equipmentsData
      .filter(lacksQuantity)
      .map((item) =>
        lacks(
          keyOf(segment, item),
          `${item.name}: ${isUnclear(item) ? 'write a plain number' : 'how many?'}`,
        ),
      ),
    ...(lacksPhoto(answered) ? [{ ...photoNeeded(segment.name), text: 'Photo needed' }] : []),
  ];
}

/** Why a checklist can't be handed in yet: the first thing that it lacks. */
export function missing(
  segments: ScreenSegment[],
  type: TypeCode | undefined,
  agreed: boolean,
): Lack | undefined {
  if (!segments.some(hasAvailable)) {
    return { text: 'Tick what is available on site', place: segments[0]?.equipmentsData[0]?.name };
  }
  for (const segment of segments) {
    const [first] = missingIn(segment);
    if (first) return { ...first, text: `${segment.name} - ${first.text}` };
  }
  if (!asksToClimb(type) || agreed) return undefined;
  return lacks('Agree', 'Agree that you are qualified to climb the pole');
}

export const asksToClimb = (type: TypeCode | undefined) => typeName(type) === 'SSTA';
