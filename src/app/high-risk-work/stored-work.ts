import { UserError } from '../core/api/failure';
import { isEquivalent, mergeValue } from '../core/merging';
import { type ObjectDetection, type UploadResult, photoOf } from '../photos/photo';
import { HOSTS, type Host, itemFor } from './hosts';
import type { Stored } from './item';
import { ITEMS, type Item, type ItemId, PAGES, PARENT_MARKERS, type Segment } from './items';
import type { HighRiskWork, StoredSegment } from './high-risk-work';
import { ONLINE, applies, isRequiredByWork, isEntered } from './rules';
import type { Entry, WorkForm } from './work-form';

/*
 * Converts the work of a permit between the form and the record, and merges what two users have entered.
 *
 * The form has one entry for each item. The record has segments, and each item's `stored` names its fields there:
 *
 *     record  { form_segment_hot_work: { welding_selected: true, hot_work_tools_image_url: '/tools.jpg', … }, … }
 *     form    { welding: { ticked: true }, hotWorkTools: { photo: { url: '/tools.jpg' } } }
 *
 * - `readWork` turns the record into the form.
 * - `categoriesToSave` and `equipmentToSave` turn it back into whole segments, because the server replaces them as a whole.
 *   Fields of items that the user hasn't edited keep the record's value, and so do fields that the form doesn't know.
 * - `mergeWork` takes each item from the user who has changed it; if both have, the local one wins. Equipment follows the work
 *   that requires it:
 *
 *     base    { welding, hotWorkTools: photo A }
 *     local   { welding, grinding, hotWorkTools: photo A }   this user has added grinding
 *     remote  { }                                            a colleague has removed welding, and with it the photo
 *     merged  { grinding, hotWorkTools: photo A }            grinding still requires the photo
 */

const CATEGORIES: Segment[] = PAGES.work.segments;
const EQUIPMENT: Segment[] = [...PAGES.equipment.segments, ...PAGES.measures.segments];

/** Reads the form from a record. Missing values count as not entered. Throws if a value can't be read. */
export function readWork(record?: HighRiskWork | null, host: Host = HOSTS.creation): WorkForm {
  const form: WorkForm = {};
  for (const { key, items } of [...CATEGORIES, ...EQUIPMENT]) {
    for (const { id } of items) form[id] = entryIn(record?.[key] ?? {}, itemFor(host, id));
  }
  for (const { id, within } of PARENT_MARKERS) form[within!] = form[id];
  // The record also says "no" if the question was never asked, because there is no tower.
  if (!form.tower?.ticked && !form.antenna?.ticked) form.antenna = undefined;
  return form;
}

/** The five categories of work with all their fields. Fields of unedited items keep the record's value. */
export function categoriesToSave(form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  return wholeSegments(CATEGORIES, form, record);
}

/** The same for equipment, safety measures and the checklist. */
export function equipmentToSave(form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  return wholeSegments(EQUIPMENT, form, record);
}

/** The additions of a change request: whole categories if anything is entered there, but only single items of equipment. */
export function additionsToSend(form: WorkForm): HighRiskWork {
  const added: HighRiskWork = {};
  for (const segment of CATEGORIES) {
    if (isEntered(form, segment)) added[segment.key] = writeSegment(form, segment.items);
  }
  for (const { key, items } of EQUIPMENT) {
    const segment = writeSegment(
      form,
      items.flatMap((item) => withoutEmptyFields(form, item)),
    );
    if (Object.keys(segment).length) added[key] = segment;
  }
  return added;
}

/** Leaves out items without content, and empty lists of further photos. */
function withoutEmptyFields(form: WorkForm, item: Item): Item[] {
  const { photo, photos } = form[item.id] ?? {};
  if (item.stored.photo ? !photo : !applies(form, item.id)) return [];
  return [photos?.length ? item : { ...item, stored: { ...item.stored, photos: undefined } }];
}

/** The server replaces whole segments, so they also contain the record's fields that this form doesn't know. */
function wholeSegments(segments: Segment[], form: WorkForm, record?: HighRiskWork | null): HighRiskWork {
  const before = readWork(record);
  const isEdited = ({ id }: Item) =>
    !isEquivalent(form[id], before[id]) || applies(form, id) !== applies(before, id);
  return Object.fromEntries(
    segments.map(({ key, items }) => [key, writeSegment(form, items, { recorded: record?.[key], isEdited })]),
  );
}

export type FieldWriters = { [Part in keyof Stored]-?: (entry: Entry) => unknown };

/** Returns the record's value for each part of an item. Each part has its own empty value. */
export const FIELD_WRITERS: FieldWriters = {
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

/** For comparisons. The objects recognised on a photo are left out: they only change with the photo. */
const COMPARABLE: FieldWriters = { ...FIELD_WRITERS, found: () => null };

/** The content of some segments in a form that can be compared with `isEquivalent`. */
export function comparableWork(segments: Segment[], form: WorkForm): unknown {
  return segments.map(({ items }) => writeSegment(form, items, { writers: COMPARABLE }));
}

/**
 * Merges the work that two users have entered; see the example above. Each item is compared as the record would store it, so
 * that ticking and unticking it is no change. It is taken as a whole, but its further photos and named items are merged.
 */
export function mergeWork(local: WorkForm, base: WorkForm, remote: WorkForm): WorkForm {
  const merged = { ...remote };
  for (const id of Object.keys({ ...remote, ...local }) as ItemId[]) {
    const { within } = ITEMS[id];
    const marker = PARENT_MARKERS.find((item) => item.within === id);
    const { photos: _, others: __, ...stored } = (marker ?? ITEMS[id]).stored;
    const comparable = (version: WorkForm) =>
      writeSegment(version, [{ ...ITEMS[id], stored }], { writers: COMPARABLE });
    const isSame = (one: WorkForm, other: WorkForm) => isEquivalent(comparable(one), comparable(other));
    // If both would be stored the same, the local entry is kept: it may have more than the record, such as a name that is being
    // typed, or the photo for work that isn't ticked now.
    const isChanged = !isSame(local, base) || isSame(local, remote);
    // If the merged work requires the item, but only one version did, the other one has lost it with the work that required it.
    const isRequired = (version: WorkForm) =>
      within ? applies(version, within) : isRequiredByWork(version, id, ONLINE);
    const isRequiredByOne = isRequired(merged) && isRequired(local) !== isRequired(remote);
    const isLocal = isRequiredByOne ? isRequired(local) : isChanged;
    const [own, old, current] = [local, base, remote].map((version) => version[id] ?? {});
    const photos = mergeValue(own.photos, old.photos, current.photos);
    const others = mergeValue(own.others, old.others, current.others);
    merged[id] = { ...(isLocal ? own : current), photos, others };
  }
  return merged;
}

interface WriteOptions {
  /** The segment as the record has it. Its values are kept, except those of edited items. */
  recorded?: StoredSegment;
  isEdited?: (item: Item) => boolean;
  writers?: FieldWriters;
}

/** Writes items into a segment of the record. */
export function writeSegment(
  form: WorkForm,
  items: Item[],
  { recorded, isEdited, writers = FIELD_WRITERS }: WriteOptions = {},
): StoredSegment {
  const segment: StoredSegment = { ...recorded };
  for (const item of items) {
    const { id, sentWhenDue, stored } = item;
    const entry = (!sentWhenDue || applies(form, id)) && form[id] ? form[id] : {};
    for (const part of Object.keys(stored) as (keyof Stored)[]) {
      if (!stored[part]) continue;
      const before = isEdited?.(item) ? undefined : valueAt(segment, stored[part]);
      // The server may return null for an empty value. It is sent as the form's empty value again.
      const value = before ?? writers[part](entry);
      const [member, inner] = stored[part].split('.');
      segment[member] = inner ? { ...(segment[member] as StoredSegment), [inner]: value } : value;
    }
  }
  return segment;
}

/** What a segment holds about one item; undefined if nothing was entered. */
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
  const filled = Object.entries(parts).filter(([, part]) => (Array.isArray(part) ? part.length : part));
  if (filled.length) return Object.fromEntries(filled);
  return kind === 'question' && value('ticked') === false ? { ticked: false } : undefined;
}

function valueAt(segment: StoredSegment, path: string): unknown {
  return path.split('.').reduce<unknown>((value, member) => {
    if (typeof value === 'object') return (value as StoredSegment | null)?.[member];
    return value === undefined ? undefined : unreadable();
  }, segment);
}

/** The photo of an entry in a list. In permits that were captured offline, the entry may be the address itself. */
function photoIn(entry: unknown): UploadResult | undefined {
  return photoOf(text(typeof entry === 'string' ? entry : (entry as StoredSegment | null)?.image_url));
}

/** The server may return a single text in place of a list. */
function list(value: unknown): unknown[] {
  if (typeof value === 'object') return value === null ? [] : Array.isArray(value) ? value : unreadable();
  return value ? [value] : [];
}

function text(value: unknown): string {
  return typeof value === 'object' && value ? unreadable() : String(value ?? '');
}

/** Throws: a value that was read as empty would be saved as empty, and the evidence would be lost. */
function unreadable(): never {
  throw new UserError("This permit's work can't be read. Nothing was changed.");
}
