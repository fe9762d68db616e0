import { EQUIPMENT_CHECKLIST, PROTECTIVE_EQUIPMENT, SAFETY_MEASURES } from './equipment-items';
import type { ItemFacts, SegmentFacts } from './item';
import { DIGGING, ELECTRICAL_WORK, HOT_WORK, MACHINERY, WORK_AT_HEIGHT } from './work-items';

type IdIn<Segments extends SegmentFacts[]> = Segments[number]['items'][number]['id'];
type IdInTwo<Segments extends SegmentFacts[]> = Segments extends [
  infer One extends SegmentFacts,
  ...infer Others extends SegmentFacts[],
]
  ? (IdIn<[One]> & IdIn<Others>) | IdInTwo<Others>
  : never;

/** All items by their ids. Doesn't compile if two segments use the same id, because one of the items would be lost. */
function itemsIn<Segments extends SegmentFacts[]>(
  ...segments: Segments & Record<IdInTwo<Segments>, 'only once'>
) {
  const items = segments.flatMap(({ items }) => items.map((item) => [item.id, item]));
  return Object.fromEntries(items) as { [Id in IdIn<Segments>]: ItemFacts & { id: IdIn<Segments> } };
}

export const ITEMS = itemsIn(
  WORK_AT_HEIGHT,
  ELECTRICAL_WORK,
  DIGGING,
  HOT_WORK,
  MACHINERY,
  PROTECTIVE_EQUIPMENT,
  SAFETY_MEASURES,
  EQUIPMENT_CHECKLIST,
);
export type ItemId = keyof typeof ITEMS;
export type Item = ItemFacts & { id: ItemId };
export type Segment = SegmentFacts<ItemId>;

/** Declarations about another item: they are only shown while that item is ticked. */
export const DECLARATIONS = Object.values(ITEMS).filter(
  ({ kind, within }) => within && (kind === 'declaration' || kind === 'tick'),
);

/** Declarations about an item that has no field in the record. If one of them is recorded, the item counts as ticked, too. */
export const PARENT_MARKERS = DECLARATIONS.filter(({ within }) => !Object.keys(ITEMS[within!].stored).length);

export interface Page {
  title: string;
  segments: Segment[];
  /** Why "Next" is refused if nothing is chosen. A page without this text may stay empty. */
  nothingChosen?: string;
}

/** The form's three pages, each with its cards from top to bottom. */
export const PAGES = {
  work: {
    title: 'High Risk Work Category',
    segments: [WORK_AT_HEIGHT, ELECTRICAL_WORK, DIGGING, HOT_WORK, MACHINERY],
    nothingChosen: 'No selection was made. Please check and complete High Risk Work Category to proceed ...',
  },
  equipment: {
    title: 'Personal Protective Equipment (PPE)',
    segments: [PROTECTIVE_EQUIPMENT],
    nothingChosen: 'Please tick Personal Protective Equipment (PPE) to proceed ... ',
  },
  measures: {
    title: 'Safety Measures (Optional)',
    segments: [SAFETY_MEASURES, EQUIPMENT_CHECKLIST],
  },
} satisfies Record<string, Page>;

export type PageId = keyof typeof PAGES;
