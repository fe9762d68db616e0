import type { Certificates } from './certificates';
import { HOSTS, type Host, itemFor } from './hosts';
import { DECLARATIONS, ITEMS, type Item, type ItemId, type Segment } from './items';
import type { Entry, WorkForm } from './work-form';

/** The default host. Its rules apply unless another host has its own. */
export const ONLINE: Host = HOSTS.creation;

/** The equipment that each kind of work requires, in the order in which it is checked. */
const REQUIREMENTS: { work: ItemId[]; items: ItemId[] }[] = [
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
export const REQUIRABLE = new Set(REQUIREMENTS.flatMap(({ items }) => items));

/** A trench has one depth, so only one of these can be ticked. */
const DEPTHS: [ItemId, ItemId] = ['shallowDigging', 'deepDigging'];

/** Whether an item is part of the work: it is ticked, has named items, or is required by other work. */
export function applies(form: WorkForm, id: ItemId, host = ONLINE): boolean {
  const { kind, within } = itemFor(host, id);
  if (within && !applies(form, within, host)) return false;
  if (kind === 'photo' || mayStandAlone(id, host)) {
    return !REQUIRABLE.has(id) || (form[id]?.ticked ?? isRequiredByWork(form, id, host));
  }
  return kind === 'others' ? !!form[id]?.others?.length : !!form[id]?.ticked;
}

/**
 * Whether equipment can be ticked regardless of the work. In a change request, the permit may already have the extinguisher for
 * new hot work, or only an extinguisher is added.
 */
export function mayStandAlone(id: ItemId, host: Host): boolean {
  return ITEMS[id].kind === 'photo' && itemFor(host, id).kind === 'tick';
}

export function isRequiredByWork(form: WorkForm, id: ItemId, host: Host): boolean {
  return requiredItems(form, host).includes(id);
}

export function requiredItems(form: WorkForm, host: Host): ItemId[] {
  const requiresEquipment = (id: ItemId) => id !== host.unequipped && applies(form, id, host);
  return REQUIREMENTS.flatMap(({ work, items }) => (work.some(requiresEquipment) ? items : []));
}

/**
 * A card's visible rows. Items within another one are only shown while that one applies, and photos without a box while the
 * work requires them. If the first row below a heading is hidden, the heading moves to the next one.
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

/** Why an item can't be ticked now. A ticked item can always be unticked. */
export function lockOf(
  form: WorkForm,
  id: ItemId,
  certificates: Certificates = {},
  host = ONLINE,
): string | undefined {
  if (mayStandAlone(id, host) || applies(form, id, host)) return undefined;
  const { certificate } = itemFor(host, id);
  if (certificate && certificates[certificate] === 'loading') return "Checking the team's certificates ...";
  if (certificate && certificates[certificate] === 'missing') return 'No team member has this certificate';
  const opposite = oppositeOf(form, id, host);
  if (opposite) return `Untick "${opposite.label}" first`;
  return REQUIRABLE.has(id) && !isRequiredByWork(form, id, host)
    ? 'Not needed for the selected work'
    : undefined;
}

/** A ticked item that excludes this one. Both are ticked if two users have each added one of them. */
export function oppositeOf(form: WorkForm, id: ItemId, host: Host): Item | undefined {
  const pairs = host.apart ? [DEPTHS, host.apart] : [DEPTHS];
  const opposites = pairs.flatMap((pair) => (pair.includes(id) ? pair : []));
  const opposite = opposites.find((other) => other !== id && applies(form, other, host));
  return opposite && itemFor(host, opposite);
}

/** Why an item's photo can't be taken yet. */
export function photoLockOf(form: WorkForm, id: ItemId, host = ONLINE): string | undefined {
  return undeclared(form, host) && itemFor(host, id).photoLock;
}

/** The first declaration that is missing for the photo of a tower. */
export function undeclared(form: WorkForm, host = ONLINE): ItemId | undefined {
  const declarations: ItemId[] = ['towerChecklist', 'healthDeclaration'];
  return declarations.find((id) => !applies(form, id, host));
}

/** Why there can't be one more photo or named item. */
export function limitOf(form: WorkForm, { id, kind, most = 0, limit }: Item): string | undefined {
  const { photos = [], others = [] } = form[id] ?? {};
  return (kind === 'others' ? others : photos).length < most ? undefined : limit;
}

export function enter(form: WorkForm, id: ItemId, parts: Entry): WorkForm {
  return { ...form, [id]: { ...form[id], ...parts } };
}

/** Ticks an item or answers a question. Unticking removes what was entered for the item and for those within it. */
export function tick(form: WorkForm, id: ItemId, ticked: boolean, host = ONLINE): WorkForm {
  const { kind, stored } = ITEMS[id];
  if (ticked && stored.at) return enter(form, id, { ticked, at: Date.now() });
  if (ticked || kind === 'question') return withRequiredItems(enter(form, id, { ticked }), id, host);
  if (host.untick) return host.untick(form, id);

  const next = { ...form };
  for (const item of Object.values(ITEMS)) {
    // The answer to a question is kept for when the item around it is ticked again.
    if (!isPartOf(item, id) || item.kind === 'question') continue;
    const { keeps } = itemFor(host, item.id);
    const entry = keeps === 'more' ? { photos: form[item.id]?.photos } : form[item.id];
    next[item.id] = keeps && { ...entry, ticked: false };
  }
  // The harness goes with the last work at height: its photo alone would tick it again when the record is read.
  const harness = isRequiredByWork(next, 'harness', host) ? next.harness : undefined;
  return { ...withRequiredItems(next, id, host), harness };
}

/** Ticks the equipment that added work requires, and unticks it with the last such work. The user can untick it earlier. */
export function withRequiredItems(form: WorkForm, work: ItemId, host: Host): WorkForm {
  const next = { ...form };
  for (const item of REQUIREMENTS.flatMap((requirement) =>
    requirement.work.includes(work) ? requirement.items : [],
  )) {
    const isDue = applies(form, work, host) || !isRequiredByWork(form, item, host);
    if (isDue && itemFor(host, item).kind === 'tick') {
      next[item] = { ...form[item], ticked: isRequiredByWork(form, item, host) };
    }
  }
  return next;
}

/** Unticks the declarations, which have to be made again. Confirmations that are recorded with their time stay. */
export function withoutDeclarations(form: WorkForm): WorkForm {
  const declared = DECLARATIONS.filter(({ id }) => form[id]);
  return { ...form, ...Object.fromEntries(declared.map(({ id }) => [id, { ...form[id], ticked: false }])) };
}

function isPartOf({ id, within }: Item, whole: ItemId): boolean {
  return id === whole || (!!within && isPartOf(ITEMS[within], whole));
}

/** Whether anything is entered in a card. */
export function isEntered(form: WorkForm, { items }: Segment, host = ONLINE): boolean {
  return items.some(({ id }) => applies(form, id, host));
}
