import { counted } from '../core/counted';
import { merged } from '../core/merging';
import type { Certificates } from './certificates';
import { HOSTS, type Host, itemFor } from './hosts';
import { NO_PHOTO, noPhoto } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Page, type PageId, type Segment } from './items';
import type { Entry, WorkForm } from './work-form';
import { DIGGING, ELECTRICAL_WORK, HOT_WORK, MACHINERY, WORK_AT_HEIGHT } from './work-items';

// Each rule is that of the online form, unless its host has another.
const ONLINE: Host = HOSTS.creation;

/** What work calls for, in the order in which it is checked. */
const CALLS: { work: ItemId[]; items: ItemId[] }[] = [
  {
    work: [
      'tower',
      'cableGantry',
      'flatRooftop',
      'verticalLadder',
      'abseiling',
      'cableRacking',
      'parameterDeck',
      'scaffold',
    ],
    items: ['harness'],
  },
  { work: ['lowVoltageLive'], items: ['gloveClass0', 'insulatedShoes', 'spectacle', 'arcFlashSuit'] },
  { work: ['lowVoltageDead'], items: ['spectacle', 'arcFlashSuit'] },
  { work: ['highTensionDead'], items: ['insulatedShoes', 'spectacle'] },
  {
    work: ['highTensionLive'],
    items: ['gloveClass2', 'insulatedShoes', 'spectacle', 'arcFlashSuit', 'lineHood', 'highVoltageStick'],
  },
  {
    work: [
      'welding',
      'grinding',
      'oxyAcetyleneCutting',
      'heatShrink',
      'torchOnMembrane',
      'brazing',
      'exothermic',
      'otherHotWork',
    ],
    items: ['hotWorkTools', 'hotWorkExtinguisher'],
  },
];
const CALLABLE = new Set(CALLS.flatMap(({ items }) => items));

/** A trench has one depth. */
const DEPTHS: [ItemId, ItemId] = ['shallowDigging', 'deepDigging'];

/** The categories in the order in which they are checked. */
const CHECKED: Segment[] = [DIGGING, HOT_WORK, MACHINERY, ELECTRICAL_WORK, WORK_AT_HEIGHT];

/** Whether an item is part of the work: ticked, named, or called for by what is. */
export function applies(form: WorkForm, id: ItemId, host = ONLINE): boolean {
  const { kind, within } = itemFor(host, id);
  if (within && !applies(form, within, host)) return false;
  if (kind === 'photo' || mayStandAlone(id, host)) {
    return !CALLABLE.has(id) || !!form[id]?.ticked || isCalledFor(form, id, host);
  }
  return kind === 'others' ? !!form[id]?.others?.length : !!form[id]?.ticked;
}

/** Where only additions are asked for, an extinguisher may be one without any hot work. */
function mayStandAlone(id: ItemId, host: Host): boolean {
  return ITEMS[id].kind === 'photo' && itemFor(host, id).kind === 'tick';
}

function isCalledFor(form: WorkForm, id: ItemId, host: Host): boolean {
  return callsOf(form, host).includes(id);
}

function callsOf(form: WorkForm, host: Host): ItemId[] {
  const isCalling = (id: ItemId) => id !== host.unequipped && applies(form, id, host);
  return CALLS.flatMap(({ work, items }) => (work.some(isCalling) ? items : []));
}

/**
 * A card's rows: what belongs to an item is there only while that applies, and a photo without a box only while the work
 * calls for it. A heading stands above the first that is there of those below it.
 */
export function rowsOf(form: WorkForm, { items }: Segment, host = ONLINE): Item[] {
  let waiting: string | undefined;
  return items.flatMap((item) => {
    const heading = item.heading ?? waiting;
    const isThere =
      item.kind === 'photo' ? applies(form, item.id, host) : !item.within || applies(form, item.within, host);
    waiting = isThere ? undefined : heading;
    if (!isThere) return [];
    return [heading === item.heading ? item : { ...item, heading }];
  });
}

/** Why an item can't be chosen now. What is chosen can always be dropped. */
export function lockOf(
  form: WorkForm,
  id: ItemId,
  certificates: Certificates = {},
  host = ONLINE,
): string | undefined {
  if (mayStandAlone(id, host)) {
    return isCalledFor(form, id, host) ? 'Needed for what is ticked' : undefined;
  }
  if (applies(form, id, host)) return undefined;
  const { certificate } = itemFor(host, id);
  if (certificate && certificates[certificate] === 'asked') return "Checking the team's certificates ...";
  if (certificate && certificates[certificate] === 'missing')
    return 'Nobody in the team holds the certificate';
  const opposite = oppositeOf(form, id, host);
  if (opposite) return `Untick "${opposite.label}" first`;
  return CALLABLE.has(id) && !isCalledFor(form, id, host) ? 'Not needed for what is ticked' : undefined;
}

/** What can't be ticked together with an item, and is. Two people who correct one permit bring both into it. */
export function oppositeOf(form: WorkForm, id: ItemId, host: Host): Item | undefined {
  const pairs = host.apart ? [DEPTHS, host.apart] : [DEPTHS];
  const opposites = pairs.flatMap((pair) => (pair.includes(id) ? pair : []));
  const opposite = opposites.find((other) => other !== id && applies(form, other, host));
  return opposite && itemFor(host, opposite);
}

/** Why an item's photo can't be taken yet. */
export function photoLockOf(form: WorkForm, id: ItemId, host = ONLINE): string | undefined {
  const isDeclared = applies(form, 'towerChecklist', host) && applies(form, 'healthDeclaration', host);
  return isDeclared ? undefined : itemFor(host, id).photoLock;
}

/** Why there can't be one more photo or named item. */
export function limitOf(form: WorkForm, { id, kind, most = 0, limit }: Item): string | undefined {
  const { photos = [], others = [] } = form[id] ?? {};
  return (kind === 'others' ? others : photos).length < most ? undefined : limit;
}

export function enter(form: WorkForm, id: ItemId, parts: Entry): WorkForm {
  return { ...form, [id]: { ...form[id], ...parts } };
}

/** Ticks an item or answers a question. Unticking drops what was entered for it and within it. */
export function tick(form: WorkForm, id: ItemId, ticked: boolean, host = ONLINE): WorkForm {
  const { kind, stored } = ITEMS[id];
  if (ticked && stored.at) return enter(form, id, { ticked, at: Date.now() });
  if (ticked || kind === 'question') return enter(form, id, { ticked });
  if (host.untick) return host.untick(form, id);

  const next = { ...form };
  for (const item of Object.values(ITEMS)) {
    // The answer to a question stands when its item is ticked again.
    if (!isPartOf(item, id) || item.kind === 'question') continue;
    next[item.id] = item.keeps && { ...form[item.id], ticked: false };
  }
  // Without work at height nobody could untick the harness.
  if (!isCalledFor(next, 'harness', host)) next.harness = undefined;
  return next;
}

/**
 * What two people have corrected, as one form. What the work of only one of them calls for is as he has it: with the
 * other's work its photo went, too.
 */
export function mergedWork(entered: WorkForm, began: WorkForm, now: WorkForm): WorkForm {
  const form = { ...merged(entered, began, now) };
  const [own, others] = [entered, now].map((each) => callsOf(each, ONLINE));
  for (const id of callsOf(form, ONLINE)) {
    if (!own.includes(id)) form[id] = now[id];
    else if (!others.includes(id)) form[id] = entered[id];
  }
  return form;
}

const DECLARED: ItemId[] = ['towerChecklist', 'healthDeclaration', 'equipmentChecklist'];

/** What was entered, without what somebody vouches for. */
export function withoutDeclarations(form: WorkForm): WorkForm {
  const left = DECLARED.filter((id) => form[id]);
  return {
    ...form,
    ...Object.fromEntries(left.map((id) => [id, { ...form[id], ticked: false, at: undefined }])),
  };
}

function isPartOf({ id, within }: Item, whole: ItemId): boolean {
  return id === whole || (!!within && isPartOf(ITEMS[within], whole));
}

/** What "Next" finds missing, and where to lead the user. */
export interface Gap {
  text: string;
  item?: ItemId;
}

/** All that a card's items still lack, in the order in which it is told. */
export function gapsOf(form: WorkForm, { items, othersSuffice }: Segment, host = ONLINE): Gap[] {
  const others = items.filter(({ kind }) => kind === 'others');
  const suffice = othersSuffice && !host.othersCount && others.some(({ id }) => applies(form, id));
  const ids = (suffice ? others : items).map(({ id }) => id);
  const called = callsOf(form, host).filter((id) => ids.includes(id));
  const alone = ids.filter((id) => mayStandAlone(id, host) && applies(form, id, host));
  const due = new Set([...ids.filter((id) => !CALLABLE.has(id)), ...called, ...alone]);
  return [...due].flatMap((item) => {
    const text = gapIn(form, item, host);
    return text ? [{ text, item }] : [];
  });
}

/** What an item lacks that is there to be answered, or is called for. */
function gapIn(form: WorkForm, id: ItemId, host: Host): string | undefined {
  const { kind, label, limit, missing, most = Infinity, stored, unnamed, within } = itemFor(host, id);
  const { ticked, number, photo, photos = [], others = [], expiry, naming } = form[id] ?? {};
  if (Math.max(photos.length, others.length) > most) return limit;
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

/** Whether a card holds anything. */
export function isEntered(form: WorkForm, { items }: Segment, host = ONLINE): boolean {
  return items.some(({ id }) => applies(form, id, host));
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
    if (page !== 'work' || (gap.item === 'harness' && !form.harness?.ticked)) return [gap];
    const tab = card.tab ?? card.title;
    return [gap, { ...gap, text: `Please check and complete the tick item in ${tab} segment tab.` }];
  });
  if (incomplete.length === CHECKED.length) told.push({ text: host.allIncomplete });
  return told.length || mayGoOn(form, page, host) ? told : [{ text: nothingChosen! }];
}

/** What a page still lacks, in a few words; empty when it is complete. */
export function missingOn(form: WorkForm, page: PageId, host: Host): string {
  const { segments, nothingChosen }: Page = PAGES[page];
  return mayGoOn(form, page, host)
    ? needed(
        segments.flatMap((card) => gapsOf(form, card, host)),
        host,
      )
    : nothingChosen!.replace(/ to proceed .*/, '');
}

export function needed(gaps: Gap[], host: Host): string {
  if (!gaps.length) return '';
  const isPhoto = ({ item, text }: Gap) =>
    text.startsWith(NO_PHOTO) && itemFor(host, item!).kind !== 'declaration';
  if (!gaps.every(isPhoto)) return `${gaps.length} still missing`;
  return `${counted(gaps.length, 'photo')} needed`;
}
