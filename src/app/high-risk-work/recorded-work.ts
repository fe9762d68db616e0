import { pluralize } from '../core/pluralize';
import { dateText } from '../core/dates';
import type { Detail, Section } from '../records/section';
import type { UploadResult } from '../photos/photo';
import { EQUIPMENT_CHECKLIST, SAFETY_MEASURES, SSKA_PICTURE } from './equipment-items';
import { HOSTS, type Host, itemFor } from './hosts';
import { OBJECTS } from './item';
import { type Item, type ItemId, PAGES, type Segment } from './items';
import type { HighRiskWork } from './high-risk-work';
import { gapsOf } from './gaps';
import { applies, isEntered, mayStandAlone } from './rules';
import { readWork } from './stored-work';
import type { Entry, WorkForm } from './work-form';
import { HOT_WORK } from './work-items';

const CATEGORIES: Segment[] = PAGES.work.segments;

/** Items that follow another one in the record view, although the form has them in another order. */
const READ_AFTER: { [Id in ItemId]?: ItemId } = {
  highTensionLive: 'lowVoltageDead',
  highTensionDead: 'lowVoltageDead',
  otherHotWork: 'hotWorkTools',
};

/**
 * The recorded work as sections to read. Anything that the work requires by the host's rules, but the record lacks, has a row
 * with a warning.
 */
export function recordedWork(
  record: HighRiskWork | null | undefined,
  host: Host = HOSTS.creation,
): Section[] {
  const rows = (segment: Segment) => rowsOf(record, segment, host);
  const categories = CATEGORIES.flatMap((segment) => {
    const [first, ...others] = rows(segment);
    return first ? [{ title: segment.title, details: [{ ...first, group: segment.title }, ...others] }] : [];
  });
  const work = categories.flatMap(({ details }) => details);
  return [
    folded(PAGES.work.title, work, ...categories.map(({ title }) => title)),
    folded('Personal Protective Equipment', PAGES.equipment.segments.flatMap(rows)),
    folded('Safety Measures', rows(SAFETY_MEASURES)),
    { heading: EQUIPMENT_CHECKLIST.title, details: rows(EQUIPMENT_CHECKLIST) },
  ];
}

function folded(heading: string, details: Detail[], ...content: string[]): Section {
  const photos = details.flatMap((detail) => detail.photos ?? []).length;
  if (photos) content.push(pluralize(photos, 'photo'));
  return { heading, summary: content.join(', ') || (details.length ? '' : 'None'), details };
}

/** A segment's rows. If it can't be read, its only row says so, and the other segments are still shown. */
function rowsOf(record: HighRiskWork | null | undefined, segment: Segment, host: Host): Detail[] {
  let form: WorkForm;
  try {
    form = readWork({ [segment.key]: record?.[segment.key] }, host);
  } catch {
    return [{ label: segment.title, warning: "Can't be shown", isDanger: true }];
  }
  // Protective equipment alone doesn't count as work, but the tools of hot work do.
  const mayBeNone = CATEGORIES.includes(segment) && segment.key !== HOT_WORK.key;
  if (mayBeNone && !isEntered(form, segment, host)) return [];
  const due = gapsOf(form, segment, host).flatMap(({ target }) =>
    target && !mayStandAlone(target, host) ? target : [],
  );
  const followers = (id?: ItemId) => segment.items.filter((item) => READ_AFTER[item.id] === id);
  return followers()
    .flatMap((item) => [item, ...followers(item.id)])
    .map(({ id }) => itemFor(host, id))
    .flatMap((item) =>
      item.kind === 'others' ? othersOf(form, item) : rowsOfItem(form, item, due.includes(item.id)),
    );
}

function othersOf(form: WorkForm, item: Item): Detail[] {
  const { others = [] } = form[item.id] ?? {};
  return others.map(({ name, photo }, index) => ({
    group: index ? undefined : item.viewed?.label,
    label: name,
    ...photographed(item, photo),
  }));
}

function rowsOfItem(form: WorkForm, item: Item, isDue: boolean): Detail[] {
  const { id, kind, label, object, stored, viewed, within } = item;
  const entry = form[id] ?? {};
  const { ticked, photo, photos = [] } = entry;
  // If the record has a field for the tick, a photo doesn't count: an unticked item may have kept it.
  const isThere = within ? applies(form, within) : ticked || isDue || stored.at || (!stored.ticked && photo);
  if (!isThere || !Object.values(stored).some((place) => place)) return [];

  const row: Detail = {
    label: viewed?.label ?? label,
    // A photo makes "Selected" unnecessary.
    ...((!stored.photo || kind === 'machine') && answered(item, entry)),
    ...(stored.photo && photographed(item, photo)),
    found: photo?.objDetection?.slice(0, 1),
    object: object && OBJECTS[object],
    ...(kind === 'machine' && certified(entry)),
  };
  const hasMore = photos.length || (stored.photos && !stored.photo);
  return hasMore ? [row, { label: viewed?.more ?? label, ...photographed(item, ...photos) }] : [row];
}

function answered({ kind, stored, viewed, title }: Item, { ticked, at }: Entry): Partial<Detail> {
  if (at) return { value: viewed?.ticked, lines: [dateText(at, 'second')], photos: SSKA_PICTURE, title };
  if (ticked) return { value: viewed?.ticked ?? 'Selected' };
  // A missing answer isn't a "no".
  const isNo = kind === 'question' ? ticked === false : stored.at;
  return isNo ? { value: 'No' } : { warning: 'Not declared' };
}

function photographed(
  { label, title, viewed }: Item,
  ...photos: (UploadResult | undefined)[]
): Partial<Detail> {
  const addresses = photos.flatMap((photo) => photo?.url ?? []);
  const warning = addresses.length ? undefined : 'No photo';
  return { photos: addresses, title: viewed?.title ?? title ?? label, warning };
}

function certified({ number, expiry, photo }: Entry): Partial<Detail> {
  const lines = [`PMA No: ${number ?? ''}`, `Expiry Date: ${dateText(expiry, 'day')}`];
  return number && expiry && photo ? { lines } : { lines, warning: 'The certificate is incomplete' };
}
