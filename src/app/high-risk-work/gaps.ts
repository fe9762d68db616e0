import { pluralize } from '../core/pluralize';
import type { FormIssue } from '../core/ui/form-issue';
import { type Host, itemFor } from './hosts';
import { NO_PHOTO, noPhoto } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Page, type PageId, type Segment } from './items';
import {
  REQUIRABLE,
  ONLINE,
  applies,
  requiredItems,
  mayStandAlone,
  oppositeOf,
  photoLockOf,
  undeclared,
} from './rules';
import type { WorkForm } from './work-form';
import { DIGGING, ELECTRICAL_WORK, HOT_WORK, MACHINERY, WORK_AT_HEIGHT } from './work-items';

/** The categories in the order in which they are checked. */
const CHECKED: Segment[] = [DIGGING, HOT_WORK, MACHINERY, ELECTRICAL_WORK, WORK_AT_HEIGHT];

/** Something that is missing in an item. */
export interface Gap extends FormIssue {
  target?: ItemId;
}

/** Everything that is missing in a card, in the order in which it is shown. */
export function gapsOf(form: WorkForm, { items, othersSuffice }: Segment, host = ONLINE): Gap[] {
  const isOther = ({ kind }: Item) => kind === 'others';
  const suffice =
    othersSuffice && !host.othersCount && items.some((item) => isOther(item) && applies(form, item.id));
  // Named items make up for missing photos, but not for missing declarations.
  const checked = suffice ? items.filter((item) => isOther(item) || item.kind === 'declaration') : items;
  const ids = checked.map(({ id }) => id);
  const required = requiredItems(form, host).filter((id) => ids.includes(id) && !mayStandAlone(id, host));
  const chosen = ids.filter((id) => mayStandAlone(id, host) && applies(form, id, host));
  const due = new Set([...ids.filter((id) => !REQUIRABLE.has(id)), ...required, ...chosen]);
  return [...due].flatMap((id) => {
    const text = gapIn(form, id, host);
    return text ? [{ text, target: id }] : [];
  });
}

/** What is missing in one item, as a message for the user. */
function gapIn(form: WorkForm, id: ItemId, host: Host): string | undefined {
  const { kind, label, missing, stored, unnamed, within } = itemFor(host, id);
  const { ticked, number, photo, photos = [], others = [], expiry, naming } = form[id] ?? {};
  if (kind === 'others') {
    if (others.some(({ name }) => !name.trim())) return unnamed;
    // A new item is only added with its photo: without one, its name would be lost.
    const name = (others.find(({ photo }) => !photo)?.name ?? naming)?.trim();
    return name ? noPhoto(`of ${name}`) : undefined;
  }
  if (kind === 'declaration' && !(ticked && stored.photo)) {
    const undeclared = stored.photo ? ITEMS.tower.photoLock : missing;
    return applies(form, within!, host) && !ticked ? undeclared : undefined;
  }
  // An unanswered question would be stored as "no".
  if (kind === 'question') {
    return applies(form, within!, host) && ticked === undefined ? missing : undefined;
  }
  if (!applies(form, id, host) && !REQUIRABLE.has(id)) return withdrawn(form, id, host);
  const opposite = oppositeOf(form, id, host);
  if (opposite) return `Please untick "${label}" or "${opposite.label}" to proceed ... `;
  if (kind !== 'machine') return (stored.photo ? photo : photos.length) ? undefined : missing;
  const gap =
    (!number && 'PMO details not completed') ||
    (!photo && 'No image captured') ||
    (!expiry && 'Expiry date not entered');
  return gap ? `${gap}. Please complete ${label} data entry to proceed ... ` : undefined;
}

/** A tower's photo requires the health declaration. It has to be made again if it was unticked after the photo was taken. */
function withdrawn(form: WorkForm, id: ItemId, host: Host): string | undefined {
  const isDemanded = id === 'healthDeclaration' && applies(form, 'tower', host) && form.tower?.photo;
  return isDemanded ? photoLockOf(form, 'tower', host) : undefined;
}

/** Whether anything is chosen in a card. Named items don't always count: other machinery alone isn't a category of work. */
function isChosen(form: WorkForm, { items, othersSuffice }: Segment, host = ONLINE): boolean {
  const othersCount = othersSuffice || host.othersCount;
  return items.some(({ id, kind }) => (kind !== 'others' || othersCount) && applies(form, id, host));
}

/** Whether "Next" is enabled on a page. */
export function mayGoOn(form: WorkForm, page: PageId, host: Host): boolean {
  const { segments, nothingChosen }: Page = PAGES[page];
  return !nothingChosen || !!host.mayAddNothing || segments.some((segment) => isChosen(form, segment, host));
}

/** The messages that explain why "Next" doesn't go on, in the order in which they are shown. Empty if it does. */
export function blockingIssues(form: WorkForm, page: PageId, host: Host): Gap[] {
  const { segments, nothingChosen }: Page = PAGES[page];
  const incomplete = (page === 'work' ? CHECKED : segments).filter((card) => gapsOf(form, card, host).length);
  const messages = incomplete.flatMap((card) => {
    const [gap] = gapsOf(form, card, host);
    // The second message is about ticked items, and the harness may not be ticked.
    if (page !== 'work' || (gap.target === 'harness' && !form.harness?.ticked)) return [gap];
    const tab = card.tab ?? card.title;
    return [gap, { ...gap, text: `Please check and complete the tick item in ${tab} segment tab.` }];
  });
  if (incomplete.length === CHECKED.length) messages.push({ text: host.allIncomplete });
  return messages.length || mayGoOn(form, page, host) ? messages : [{ text: nothingChosen! }];
}

/** What is missing on a page, in a few words, and where the first gap is. */
export function missingOn(form: WorkForm, page: PageId, host: Host): FormIssue | undefined {
  const { segments, nothingChosen }: Page = PAGES[page];
  if (!mayGoOn(form, page, host)) {
    return { text: nothingChosen!.replace(/ to proceed .*/, ''), target: segments[0].key };
  }
  const gaps = segments.flatMap((card) => gapsOf(form, card, host));
  return gaps.length ? { ...whereToFill(form, gaps[0], host), text: needed(gaps, host) } : undefined;
}

/** The gap with the item where the user has to start: a locked photo needs its declarations first. */
export function whereToFill(form: WorkForm, gap: Gap, host: Host): Gap {
  const isLocked = gap.target && photoLockOf(form, gap.target, host);
  return isLocked ? { ...gap, target: undeclared(form, host) } : gap;
}

/** What is missing, in a few words. */
export function needed(gaps: Gap[], host: Host): string {
  if (!gaps.length) return '';
  const isPhoto = ({ target, text }: Gap) =>
    text.startsWith(NO_PHOTO) && itemFor(host, target!).kind !== 'declaration';
  if (!gaps.every(isPhoto)) return `${gaps.length} still missing`;
  return `${pluralize(gaps.length, 'photo')} needed`;
}
