import { type Host, itemFor } from './hosts';
import type { ItemFacts } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Page, type PageId, TRACES } from './items';
import type { HighRiskWork, OfflineSafetyDistance, SafetyDistance } from './high-risk-work';
import { applies } from './rules';
import { WRITTEN, type Written, written } from './stored-work';
import type { WorkForm } from './work-form';
import { ELECTRICAL_WORK } from './work-items';

// The form for work that is captured without a network: where it says, asks and keeps things in its own way.

const { healthDeclaration } = ITEMS;

/** Without a server nobody's certificates are known, nothing is recognised, and one photo shows each thing. */
const OWN: { [Id in ItemId]?: Partial<ItemFacts> } = {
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

/** These segments keep, beside each photo, what was recognised on it: offline nothing. */
const RECOGNISED: (keyof HighRiskWork)[] = [
  'form_segment_digging_trenching',
  'form_segment_hot_work',
  'form_segment_PPE',
  'form_segment_safety_measures',
];

function offline(item: Item, segment: keyof HighRiskWork): Partial<ItemFacts> {
  const { id, kind, stored } = item;
  const found = RECOGNISED.includes(segment) ? stored.photo?.replace(/image_url$/, 'image_recognition') : '';
  return {
    certificate: undefined,
    checklist: undefined,
    object: undefined,
    sentWhenDue: undefined,
    digits: kind === 'machine' || undefined,
    most: kind === 'others' ? Infinity : undefined,
    stored: { ...stored, found },
    ...OWN[id],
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
 * Its photo and details go with an item, and so do the photos for which no other work calls. What was asked about a tower
 * stays.
 */
function untick(form: WorkForm, id: ItemId): WorkForm {
  const { keeps } = itemFor(OFFLINE, id);
  const next: WorkForm = { ...form, [id]: keeps && { ...form[id], ticked: false } };
  for (const trace of TRACES) if (trace.within === id) next[trace.id] = undefined;
  for (const photo of PHOTOS) {
    // Equipment is photographed for the systems on which it is used.
    const isForOthers = isElectrical(id) && isElectrical(photo.id);
    if (isForOthers || !applies(next, photo.id, OFFLINE)) next[photo.id] = undefined;
  }
  return next;
}

function isElectrical(id: ItemId): boolean {
  return ELECTRICAL_WORK.items.some((item) => item.id === id);
}

/** A page's segments as the phone keeps them until there is a network, each with every member. */
export function workToKeep(form: WorkForm, page: PageId): HighRiskWork {
  const { segments }: Page = PAGES[page];
  return Object.fromEntries(
    segments.map(({ key, items }) => {
      const own = items.map(({ id }) => itemFor(OFFLINE, id));
      return [key, written(form, own, { values: KEPT })];
    }),
  );
}

const KEPT: Written = {
  ...WRITTEN,
  photo: ({ photo }) => photo?.url ?? null,
  photos: ({ photos = [] }) => photos.map(({ url }) => url),
  others: ({ others = [] }) =>
    others.map(({ name, photo }) => ({ name, image_url: photo?.url ?? null, image_recognition: [] })),
  expiry: ({ expiry = null }) => expiry,
};

/** What the phone has kept. Its distances are ticked again. */
export function distanceKept({ safe, not_safe }: OfflineSafetyDistance = {}): SafetyDistance {
  const others = not_safe?.others ? [not_safe.others] : undefined;
  return {
    ...(safe && { safe: { ...safe, distance_list: [] } }),
    ...(not_safe && { not_safe: { ...not_safe, others } }),
  };
}

/** The distances as the phone keeps them: only what was chosen, and one document in place of a list. */
export function distanceToKeep({ safe, not_safe }: SafetyDistance): OfflineSafetyDistance {
  if (not_safe) return { not_safe: { ...not_safe, others: not_safe.others?.[0] } };
  const distance_list = safe?.distance_list?.map(({ type, distance, unit }) => ({ type, distance, unit }));
  return { safe: { ...safe, distance_list } };
}
