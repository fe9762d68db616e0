import { counted } from '../core/counted';
import type { FormIssue } from '../core/ui/form-issue';
import { type Host, itemFor } from './hosts';
import { NO_PHOTO, noPhoto } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Page, type PageId, type Segment } from './items';
import {
  CALLABLE,
  ONLINE,
  applies,
  callsOf,
  mayStandAlone,
  oppositeOf,
  photoLockOf,
  undeclared,
} from './rules';
import type { WorkForm } from './work-form';
import { DIGGING, ELECTRICAL_WORK, HOT_WORK, MACHINERY, WORK_AT_HEIGHT } from './work-items';

/** The categories in the order in which they are checked. */
const CHECKED: Segment[] = [DIGGING, HOT_WORK, MACHINERY, ELECTRICAL_WORK, WORK_AT_HEIGHT];

/** What an item lacks. */
export interface Gap extends FormIssue {
  target?: ItemId;
}

/** All that a card's items still lack, in the order in which it is told. */
export function gapsOf(form: WorkForm, { items, othersSuffice }: Segment, host = ONLINE): Gap[] {
  const isOther = ({ kind }: Item) => kind === 'others';
  const suffice =
    othersSuffice && !host.othersCount && items.some((item) => isOther(item) && applies(form, item.id));
  // They excuse photos, never a declaration.
  const asked = suffice ? items.filter((item) => isOther(item) || item.kind === 'declaration') : items;
  const ids = asked.map(({ id }) => id);
  const called = callsOf(form, host).filter((id) => ids.includes(id) && !mayStandAlone(id, host));
  const chosen = ids.filter((id) => mayStandAlone(id, host) && applies(form, id, host));
  const due = new Set([...ids.filter((id) => !CALLABLE.has(id)), ...called, ...chosen]);
  return [...due].flatMap((place) => {
    const text = gapIn(form, place, host);
    return text ? [{ text, target: place }] : [];
  });
}

/** What an item lacks that is there to be answered, or is called for. */
function gapIn(form: WorkForm, id: ItemId, host: Host): string | undefined {
  const { kind, label, missing, stored, unnamed, within } = itemFor(host, id);
  const { ticked, number, photo, photos = [], others = [], expiry, naming } = form[id] ?? {};
  if (kind === 'others') {
    if (others.some(({ name }) => !name.trim())) return unnamed;
    // A further item is added by its photo: left without, it would be lost.
    return naming?.trim() ? noPhoto(`of ${naming.trim()}`) : undefined;
  }
  if (kind === 'declaration' && !(ticked && stored.photo)) {
    const undeclared = stored.photo ? ITEMS.tower.photoLock : missing;
    return applies(form, within!, host) && !ticked ? undeclared : undefined;
  }
  // Unanswered it would be stored as a "no" that nobody gave.
  if (kind === 'question') {
    return applies(form, within!, host) && ticked === undefined ? missing : undefined;
  }
  if (!applies(form, id, host) && !CALLABLE.has(id)) return withdrawn(form, id, host);
  const opposite = oppositeOf(form, id, host);
  if (opposite) return `Please untick "${label}" or "${opposite.label}" to proceed ... `;
  if (kind !== 'machine') return (stored.photo ? photo : photos.length) ? undefined : missing;
  const gap =
    (!number && 'PMO details not completed') ||
    (!photo && 'No image captured') ||
    (!expiry && 'Expiry date not entered');
  return gap ? `${gap}. Please complete ${label} data entry to proceed ... ` : undefined;
}

/** What a photo demanded before it was taken has to hold as long as it is there. */
function withdrawn(form: WorkForm, id: ItemId, host: Host): string | undefined {
  const isDemanded = id === 'healthDeclaration' && applies(form, 'tower', host) && form.tower?.photo;
  return isDemanded ? photoLockOf(form, 'tower', host) : undefined;
}

/** Whether it holds what counts as work: other machinery alone is no category of it. */
function isChosen(form: WorkForm, { items, othersSuffice }: Segment, host = ONLINE): boolean {
  const othersCount = othersSuffice || host.othersCount;
  return items.some(({ id, kind }) => (kind !== 'others' || othersCount) && applies(form, id, host));
}

/** Whether a page offers "Next". */
export function mayGoOn(form: WorkForm, page: PageId, host: Host): boolean {
  const { segments, nothingChosen }: Page = PAGES[page];
  return !nothingChosen || !!host.mayAddNothing || segments.some((segment) => isChosen(form, segment, host));
}

/** Why "Next" doesn't go on, in the words and the order in which it is told; empty when it does. */
export function refusals(form: WorkForm, page: PageId, host: Host): Gap[] {
  const { segments, nothingChosen }: Page = PAGES[page];
  const incomplete = (page === 'work' ? CHECKED : segments).filter((card) => gapsOf(form, card, host).length);
  const told = incomplete.flatMap((card) => {
    const [gap] = gapsOf(form, card, host);
    // A harness that was never ticked speaks for itself.
    if (page !== 'work' || (gap.target === 'harness' && !form.harness?.ticked)) return [gap];
    const tab = card.tab ?? card.title;
    return [gap, { ...gap, text: `Please check and complete the tick item in ${tab} segment tab.` }];
  });
  if (incomplete.length === CHECKED.length) told.push({ text: host.allIncomplete });
  return told.length || mayGoOn(form, page, host) ? told : [{ text: nothingChosen! }];
}

/** What a page still lacks, in a few words, and the first place. */
export function missingOn(form: WorkForm, page: PageId, host: Host): FormIssue | undefined {
  const { segments, nothingChosen }: Page = PAGES[page];
  if (!mayGoOn(form, page, host)) {
    return { text: nothingChosen!.replace(/ to proceed .*/, ''), target: segments[0].key };
  }
  const gaps = segments.flatMap((card) => gapsOf(form, card, host));
  return gaps.length ? { ...whereToFill(form, gaps[0], host), text: needed(gaps, host) } : undefined;
}

/** The gap with the place where the user can fill it: a locked photo needs its declarations first. */
export function whereToFill(form: WorkForm, gap: Gap, host: Host): Gap {
  const isLocked = gap.target && photoLockOf(form, gap.target, host);
  return isLocked ? { ...gap, target: undeclared(form, host) } : gap;
}

export function needed(gaps: Gap[], host: Host): string {
  if (!gaps.length) return '';
  const isPhoto = ({ target: place, text }: Gap) =>
    text.startsWith(NO_PHOTO) && itemFor(host, place!).kind !== 'declaration';
  if (!gaps.every(isPhoto)) return `${gaps.length} still missing`;
  return `${counted(gaps.length, 'photo')} needed`;
}
