import type { Certificates } from './certificates';
import { HOSTS, type Host, itemFor } from './hosts';
import { DECLARATIONS, ITEMS, type Item, type ItemId, type Segment } from './items';
import type { Entry, WorkForm } from './work-form';

// Each rule is that of the online form, unless its host has another.
export const ONLINE: Host = HOSTS.creation;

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
export const CALLABLE = new Set(CALLS.flatMap(({ items }) => items));

/** A trench has one depth. */
const DEPTHS: [ItemId, ItemId] = ['shallowDigging', 'deepDigging'];

/** Whether an item is part of the work: ticked, named, or called for by what is. */
export function applies(form: WorkForm, id: ItemId, host = ONLINE): boolean {
  const { kind, within } = itemFor(host, id);
  if (within && !applies(form, within, host)) return false;
  if (kind === 'photo' || mayStandAlone(id, host)) {
    return !CALLABLE.has(id) || (form[id]?.ticked ?? isCalledFor(form, id, host));
  }
  return kind === 'others' ? !!form[id]?.others?.length : !!form[id]?.ticked;
}

/** Where only additions are asked for, hot work may have its extinguisher already, or an extinguisher come alone. */
export function mayStandAlone(id: ItemId, host: Host): boolean {
  return ITEMS[id].kind === 'photo' && itemFor(host, id).kind === 'tick';
}

export function isCalledFor(form: WorkForm, id: ItemId, host: Host): boolean {
  return callsOf(form, host).includes(id);
}

export function callsOf(form: WorkForm, host: Host): ItemId[] {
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
  if (mayStandAlone(id, host) || applies(form, id, host)) return undefined;
  const { certificate } = itemFor(host, id);
  if (certificate && certificates[certificate] === 'asked') return "Checking the team's certificates ...";
  if (certificate && certificates[certificate] === 'missing') return 'No team member has this certificate';
  const opposite = oppositeOf(form, id, host);
  if (opposite) return `Untick "${opposite.label}" first`;
  return CALLABLE.has(id) && !isCalledFor(form, id, host) ? 'Not needed for the selected work' : undefined;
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

/** Ticks an item or answers a question. Unticking drops what was entered for it and within it. */
export function tick(form: WorkForm, id: ItemId, ticked: boolean, host = ONLINE): WorkForm {
  const { kind, stored } = ITEMS[id];
  if (ticked && stored.at) return enter(form, id, { ticked, at: Date.now() });
  if (ticked || kind === 'question') return withCalled(enter(form, id, { ticked }), id, host);
  if (host.untick) return host.untick(form, id);

  const next = { ...form };
  for (const item of Object.values(ITEMS)) {
    // The answer to a question stands when its item is ticked again.
    if (!isPartOf(item, id) || item.kind === 'question') continue;
    const { keeps } = itemFor(host, item.id);
    const entry = keeps === 'more' ? { photos: form[item.id]?.photos } : form[item.id];
    next[item.id] = keeps && { ...entry, ticked: false };
  }
  // Without work at height nobody could untick the harness.
  const harness = isCalledFor(next, 'harness', host) ? next.harness : undefined;
  return { ...withCalled(next, id, host), harness };
}

/** Work that is added ticks what it calls for, and the last to go unticks it: until then everybody may do so himself. */
export function withCalled(form: WorkForm, work: ItemId, host: Host): WorkForm {
  const next = { ...form };
  for (const item of CALLS.flatMap((call) => (call.work.includes(work) ? call.items : []))) {
    const isDue = applies(form, work, host) || !isCalledFor(form, item, host);
    if (isDue && itemFor(host, item).kind === 'tick') {
      next[item] = { ...form[item], ticked: isCalledFor(form, item, host) };
    }
  }
  return next;
}

/** What was entered, without what somebody vouched for in it: that is due anew. What says when it was confirmed stands. */
export function withoutDeclarations(form: WorkForm): WorkForm {
  const left = DECLARATIONS.filter(({ id }) => form[id]);
  return { ...form, ...Object.fromEntries(left.map(({ id }) => [id, { ...form[id], ticked: false }])) };
}

function isPartOf({ id, within }: Item, whole: ItemId): boolean {
  return id === whole || (!!within && isPartOf(ITEMS[within], whole));
}

/** Whether a card holds anything. */
export function isEntered(form: WorkForm, { items }: Segment, host = ONLINE): boolean {
  return items.some(({ id }) => applies(form, id, host));
}
