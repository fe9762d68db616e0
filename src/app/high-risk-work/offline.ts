import { type Host, itemFor } from './hosts';
import type { ItemFacts } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Page, type PageId, PARENT_MARKERS } from './items';
import type { HighRiskWork, OfflineSafetyDistance, SafetyDistance } from './high-risk-work';
import { applies } from './rules';
import { FIELD_WRITERS, type FieldWriters, writeSegment } from './stored-work';
import type { WorkForm } from './work-form';
import { ELECTRICAL_WORK } from './work-items';

// How the form differs for work that is captured without a network: in its texts, its rules, and what the phone stores.

const { healthDeclaration } = ITEMS;

/** Offline differences of single items. */
const ITEM_CHANGES: { [Id in ItemId]?: Partial<ItemFacts> } = {
  tower: { statement: undefined, photoLock: undefined },
  healthDeclaration: {
    kind: 'declaration',
    note: healthDeclaration.statement,
    statement: healthDeclaration.more,
    stored: { ticked: healthDeclaration.stored.ticked, photo: healthDeclaration.stored.photos },
  },
  abseiling: { label: 'Abseiling Work' },
  harness: { kind: 'photo' },
  deepDigging: { keeps: undefined },
  unstableStructure: { keeps: undefined },
  hotWorkTools: { heading: 'Hot Work Tools Photo' },
  hotWorkExtinguisher: { heading: 'Compulsory Tools' },
  electricHoist: { label: 'Electric Hoist (Winch)' },
  respiratory: { label: 'Respiratory PPE(e.g N95)' },
  hand: { label: 'Hand PPE (e.g Safety Glove)' },
  head: { label: 'Head PPE (e.g Safety Helmet)' },
  foot: { label: 'Foot PPE (e.g. Safety shoes)' },
  face: { label: 'Face PPE(e.g Safety Spectacle)' },
  conesInFront: { label: 'Traffic Control From The Front' },
  conesInTheMiddle: { label: 'Traffic Control From The Middle' },
  conesBehind: { label: 'Traffic Control From Behind' },
};

/** Segments with a field for recognised objects beside each photo. It stays empty offline. */
const RECOGNISED: (keyof HighRiskWork)[] = [
  'form_segment_digging_trenching',
  'form_segment_hot_work',
  'form_segment_PPE',
  'form_segment_safety_measures',
];

/** How an item differs offline. Without a server, certificates can't be checked, and objects on photos aren't recognised. */
function offline(item: Item, segment: keyof HighRiskWork): Partial<ItemFacts> {
  const { id, kind, stored } = item;
  const found = RECOGNISED.includes(segment) ? stored.photo?.replace(/image_url$/, 'image_recognition') : '';
  return {
    certificate: undefined,
    checklist: undefined,
    object: undefined,
    sentWhenDue: undefined,
    keepsName: undefined,
    digits: kind === 'machine' || undefined,
    most: kind === 'others' ? Infinity : undefined,
    stored: { ...stored, found },
    ...ITEM_CHANGES[id],
  };
}

const SEGMENTS = Object.values<Page>(PAGES).flatMap(({ segments }) => segments);

export const OFFLINE: Host = {
  allIncomplete: PAGES.work.nothingChosen,
  items: Object.fromEntries(
    SEGMENTS.flatMap(({ key, items }) => items.map((item) => [item.id, offline(item, key)])),
  ),
  omits: 'form_segment_miscellaneous',
  unequipped: 'tower',
  apart: ['shallowDigging', 'unstableStructure'],
  othersCount: true,
  untick,
};

const PHOTOS = Object.values(ITEMS).filter(
  ({ id, within }) => itemFor(OFFLINE, id).kind === 'photo' && !within,
);

/**
 * Unticks an item. Removes its photo and details, and the photos that no other work requires. The answers about a tower stay.
 */
function untick(form: WorkForm, id: ItemId): WorkForm {
  const { keeps } = itemFor(OFFLINE, id);
  const next: WorkForm = { ...form, [id]: keeps && { ...form[id], ticked: false } };
  for (const marker of PARENT_MARKERS) if (marker.within === id) next[marker.id] = undefined;
  for (const photo of PHOTOS) {
    // The photos of electrical equipment are taken again whenever an electrical system is removed.
    const mustRetake = isElectrical(id) && isElectrical(photo.id);
    if (mustRetake || !applies(next, photo.id, OFFLINE)) next[photo.id] = undefined;
  }
  return next;
}

function isElectrical(id: ItemId): boolean {
  return ELECTRICAL_WORK.items.some((item) => item.id === id);
}

/** A page's segments with all their fields, as the phone stores them until the permit is uploaded. */
export function workToKeep(form: WorkForm, page: PageId): HighRiskWork {
  const { segments }: Page = PAGES[page];
  return Object.fromEntries(
    segments.map(({ key, items }) => {
      const own = items.map(({ id }) => itemFor(OFFLINE, id));
      return [key, writeSegment(form, own, { writers: OFFLINE_WRITERS })];
    }),
  );
}

const OFFLINE_WRITERS: FieldWriters = {
  ...FIELD_WRITERS,
  photo: ({ photo }) => photo?.url ?? null,
  photos: ({ photos = [] }) => photos.map(({ url }) => url),
  others: ({ others = [] }) =>
    others.map(({ name, photo }) => ({ name, image_url: photo?.url ?? null, image_recognition: [] })),
  expiry: ({ expiry = null }) => expiry,
};

/** Reads the distances that the phone has stored. The user has to tick them again. */
export function distanceKept({ safe, not_safe }: OfflineSafetyDistance = {}): SafetyDistance {
  const others = not_safe?.others ? [not_safe.others] : undefined;
  return {
    ...(safe && { safe: { ...safe, distance_list: [] } }),
    ...(not_safe && { not_safe: { ...not_safe, others } }),
  };
}

/** The distances as the phone stores them: only what was chosen, and one document in place of a list. */
export function distanceToKeep({ safe, not_safe }: SafetyDistance): OfflineSafetyDistance {
  if (not_safe) return { not_safe: { ...not_safe, others: not_safe.others?.[0] } };
  const distance_list = safe?.distance_list?.map(({ type, distance, unit }) => ({ type, distance, unit }));
  return { safe: { ...safe, distance_list } };
}
