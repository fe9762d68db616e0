import { UserError } from '../core/api/failure';
import { mergeValue, isEquivalent } from '../core/merging';
import { type ObjectDetection, type UploadResult, photoOf } from '../photos/photo';
import { HOSTS, type Host, itemFor } from './hosts';
import type { Stored } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Segment, TRACES } from './items';
import type { HighRiskWork, StoredSegment } from './high-risk-work';
import { ONLINE, applies, isCalledFor, isEntered } from './rules';
import type { Entry, WorkForm } from './work-form';

const CATEGORIES: Segment[] = PAGES.work.segments;
const EQUIPMENT: Segment[] = [...PAGES.equipment.segments, ...PAGES.measures.segments];

/** What a record says about the work. Whatever it lacks reads as not entered; what can't be read is thrown. */
export function readWork(record?: HighRiskWork | null, host: Host = HOSTS.creation): WorkForm {
  const form: WorkForm = {};
  for (const { key, items } of [...CATEGORIES, ...EQUIPMENT]) {
    for (const { id } of items) form[id] = entryIn(record?.[key] ?? {}, itemFor(host, id));
  }
  for (const { id, within } of TRACES) form[within!] = form[id];
  // Without a tower nobody was asked; the record says "no" all the same.
  if (!form.tower?.ticked && !form.antenna?.ticked) form.antenna = undefined;
  return form;
}

/** The five categories of work, every member of them. What wasn't touched goes back as the record holds it. */
export function categoriesToSave(form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  return whole(CATEGORIES, form, record);
}

/** Equipment, safety measures and the checklist, in the same way. */
export function equipmentToSave(form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  return whole(EQUIPMENT, form, record);
}

/** What a change request adds: categories whole or not at all, of the rest only what there is. */
export function additionsToSend(form: WorkForm): HighRiskWork {
  const added: HighRiskWork = {};
  for (const segment of CATEGORIES) {
    if (isEntered(form, segment)) added[segment.key] = written(form, segment.items);
  }
  for (const { key, items } of EQUIPMENT) {
    const segment = written(
      form,
      items.flatMap((item) => withoutGaps(form, item)),
    );
    if (Object.keys(segment).length) added[key] = segment;
  }
  return added;
}

function withoutGaps(form: WorkForm, item: Item): Item[] {
  const { photo, photos } = form[item.id] ?? {};
  if (item.stored.photo ? !photo : !applies(form, item.id)) return [];
  return [photos?.length ? item : { ...item, stored: { ...item.stored, photos: undefined } }];
}

/** Segments replace those of the record: they take along what only others write, too. */
function whole(segments: Segment[], form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  const stored = readWork(record);
  const isTouched = ({ id }: Item) =>
    !isEquivalent(form[id], stored[id]) || applies(form, id) !== applies(stored, id);
  return Object.fromEntries(
    segments.map(({ key, items }) => [key, written(form, items, { kept: record?.[key], isTouched })]),
  );
}

export type Written = { [Part in keyof Stored]-?: (entry: Entry) => unknown };

/** What the record holds for each part of an item; every part has its own way to be empty. */
export const WRITTEN: Written = {
  ticked: ({ ticked = false }) => ticked,
  at: ({ at = null }) => at,
  photo: ({ photo }) => photo?.url ?? '',
  found: ({ photo }) => photo?.objDetection ?? [],
  photos: ({ photos = [] }) => photos.map(({ url }) => ({ image_url: url, status: true })),
  others: ({ others = [] }) =>
    others.map(({ name, photo }) => ({ name, image_url: photo?.url ?? '', status: true })),
  number: ({ number = '' }) => number,
  expiry: ({ expiry }) => expiry ?? '',
};

/** To be compared: what was recognised on a photo, the photo itself says. */
const values: Written = { ...WRITTEN, found: () => null };

/** What a form says in some segments. */
export function workSaid(segments: Segment[], form: WorkForm): unknown {
  return segments.map(({ items }) => written(form, items, { values }));
}

/**
 * What two people have made of one form. An item is one thing, as the record would hold it: what was ticked by mistake and
 * taken back was never changed. Its further photos and named items are lists.
 */
export function mergedWork(entered: WorkForm, known: WorkForm, now: WorkForm): WorkForm {
  const form = { ...now };
  for (const id of Object.keys({ ...now, ...entered }) as ItemId[]) {
    const { within } = ITEMS[id];
    const trace = TRACES.find((item) => item.within === id);
    const { photos: _, others: __, ...stored } = (trace ?? ITEMS[id]).stored;
    const said = (version: WorkForm) => written(version, [{ ...ITEMS[id], stored }], { values });
    const isChanged = !isEquivalent(said(entered), said(known)) || isEquivalent(said(entered), said(now));
    // What is there for the sake of something that only one of them has is as he has it: with the other's it went, too.
    const isDue = (version: WorkForm) =>
      within ? applies(version, within) : isCalledFor(version, id, ONLINE);
    const isOwn = isDue(form) && isDue(entered) !== isDue(now) ? isDue(entered) : isChanged;
    const [own, old, present] = [entered, known, now].map((version) => version[id] ?? {});
    const photos = mergeValue(own.photos, old.photos, present.photos);
    const others = mergeValue(own.others, old.others, present.others);
    form[id] = { ...(isOwn ? own : present), photos, others };
  }
  return form;
}

interface Writing {
  /** What the record has of the segment, and whether an item of it was changed. */
  kept?: StoredSegment;
  isTouched?: (item: Item) => boolean;
  values?: Written;
}

/** A segment of the record with these items. */
export function written(
  form: WorkForm,
  items: Item[],
  { kept, isTouched, values = WRITTEN }: Writing = {},
): StoredSegment {
  const segment: StoredSegment = { ...kept };
  for (const item of items) {
    const { id, sentWhenDue, stored } = item;
    const entry = (!sentWhenDue || applies(form, id)) && form[id] ? form[id] : {};
    for (const part of Object.keys(stored) as (keyof Stored)[]) {
      if (!stored[part]) continue;
      const before = isTouched?.(item) ? undefined : valueAt(segment, stored[part]);
      // What came back as null is sent as it was: empty.
      const value = before ?? values[part](entry);
      const [member, inner] = stored[part].split('.');
      segment[member] = inner ? { ...(segment[member] as StoredSegment), [inner]: value } : value;
    }
  }
  return segment;
}

function entryIn(segment: StoredSegment, { kind, stored }: Item): Entry | undefined {
  const value = (part: keyof Stored) => stored[part] && valueAt(segment, stored[part]);
  const photo = photoOf(text(value('photo')), list(value('found')) as ObjectDetection[]);
  const photos = list(value('photos')).flatMap((entry) => photoIn(entry) ?? []);
  const at = Number(value('at')) || undefined;
  const parts: Entry = {
    ticked: !!(stored.ticked
      ? value('ticked')
      : kind === 'tick' && (at || (stored.photo ? photo : photos.length))),
    at,
    photo,
    photos,
    others: list(value('others')).map((entry) => ({
      name: text((entry as StoredSegment | null)?.name),
      photo: photoIn(entry),
    })),
    number: text(value('number')),
    expiry: Number(value('expiry')) || null,
  };
  const held = Object.entries(parts).filter(([, part]) => (Array.isArray(part) ? part.length : part));
  if (held.length) return Object.fromEntries(held);
  return kind === 'question' && value('ticked') === false ? { ticked: false } : undefined;
}

function valueAt(segment: StoredSegment, path: string): unknown {
  return path.split('.').reduce<unknown>((whole, member) => {
    if (typeof whole === 'object') return (whole as StoredSegment | null)?.[member];
    return whole === undefined ? undefined : unreadable();
  }, segment);
}

/** A further photo or item. Permits that were captured offline may hold the bare address. */
function photoIn(entry: unknown): UploadResult | undefined {
  return photoOf(text(typeof entry === 'string' ? entry : (entry as StoredSegment | null)?.image_url));
}

/** Where there is only one, the text itself may stand in place of the list. */
function list(value: unknown): unknown[] {
  if (typeof value === 'object') return value === null ? [] : Array.isArray(value) ? value : unreadable();
  return value ? [value] : [];
}

function text(value: unknown): string {
  return typeof value === 'object' && value ? unreadable() : String(value ?? '');
}

/** Read as empty it would be saved as empty, and the evidence be gone. */
function unreadable(): never {
  throw new UserError("This permit's work can't be read. Nothing was changed.");
}
