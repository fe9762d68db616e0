/*
 * Checks how ticking work on a form pulls in, locks and removes other items, and which messages
 * then hold the user up at "Next". Forms are built by passing an empty form through the same tick
 * and enter functions that are under test, so a form also holds what those functions add by
 * themselves. The resulting form then goes to the functions that derive rows, locks, gaps, limits
 * or certificate warnings from it. Rules that depend on the host are run with the hosts side by
 * side; where none is passed, the rules fall back to the creation host.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Certificates, certificateWarning, certificatesToCheck, uncertified } from './certificates';
import { HOSTS, type Host } from './hosts';
import { ITEMS, type ItemId, type PageId } from './items';
import { gapsOf, mayGoOn, blockingIssues } from './gaps';
import { applies, enter, limitOf, lockOf, photoLockOf, rowsOf, tick } from './rules';
import type { WorkForm } from './work-form';
import { ELECTRICAL_WORK, MACHINERY, WORK_AT_HEIGHT } from './work-items';

const photo = { url: 'photo' };
const others = [{ name: 'Crowbar', photo }];

/**
 * Goes through tick instead of writing the entries by hand, so side effects are included: ticking
 * 'flatRooftop' also ticks 'harness'. It doesn't ask lockOf, which lets a test build combinations
 * that the locks would prevent, such as both trench depths.
 */
function ticked(...items: ItemId[]): WorkForm {
  return items.reduce((form, item) => tick(form, item, true), {});
}

/**
 * Adds a photo to each item and keeps the rest of its entry. It doesn't tick anything, so the
 * items have to be ticked or required already if they are to count as part of the work.
 */
function photographed(form: WorkForm, ...items: ItemId[]): WorkForm {
  return items.reduce((filled, item) => enter(filled, item, { photo }), form);
}

// Confirmations store Date.now(), so the clock stands still to make the stored time an exact
// value. Real timers return after each test.
beforeEach(() => void vi.useFakeTimers({ now: 1_700_000_000_000 }));
afterEach(() => void vi.useRealTimers());

const G0 = 'gloveClass0';
const G2 = 'gloveClass2';
const SHOES = 'insulatedShoes';
const SPECTACLE = 'spectacle';
const SUIT = 'arcFlashSuit';
const HOOD = 'lineHood';
const STICK = 'highVoltageStick';

// The expected equipment has to be in the order of the list that the test filters, because arrays
// are compared in order. The combined rows show a union: 'lowVoltageDead' needs spectacle and
// suit, 'highTensionDead' needs shoes and spectacle, and together that makes three items, not
// four.
test.each<[systems: ItemId[], equipment: ItemId[]]>([
  [[], []],
  [['lowVoltageLive'], [G0, SHOES, SPECTACLE, SUIT]],
  [['lowVoltageDead'], [SPECTACLE, SUIT]],
  [['highTensionDead'], [SHOES, SPECTACLE]],
  [['highTensionLive'], [G2, SHOES, SPECTACLE, SUIT, HOOD, STICK]],
  [
    ['lowVoltageDead', 'highTensionDead'],
    [SHOES, SPECTACLE, SUIT],
  ],
  [
    ['lowVoltageLive', 'lowVoltageDead'],
    [G0, SHOES, SPECTACLE, SUIT],
  ],
  [
    ['lowVoltageLive', 'highTensionLive'],
    [G0, G2, SHOES, SPECTACLE, SUIT, HOOD, STICK],
  ],
])('%j requires %j', (systems, equipment) => {
  const form = ticked(...systems);
  // The cast is needed because the constants widen to plain strings inside an array that has no
  // declared type.
  const required = [G0, G2, SHOES, SPECTACLE, SUIT, HOOD, STICK].filter((item) =>
    applies(form, item as ItemId),
  );
  expect(required).toEqual(equipment);
  // No photo has been entered, so the items with gaps must be exactly the required ones. Sets are
  // compared because neither order nor repetition matters here: two systems can both require the
  // spectacle.
  expect(new Set(gapsOf(form, ELECTRICAL_WORK).map(({ target }) => target))).toEqual(new Set(equipment));
});

test('shows only the required photos, with their heading above the first one', () => {
  // Skips the rows of the four electrical systems, which are shown whether ticked or not. The
  // heading belongs to an earlier row that is hidden here, so it must have moved down to the
  // spectacle, and the suit must not repeat it.
  const rows = rowsOf(ticked('lowVoltageDead'), ELECTRICAL_WORK).slice(4);
  expect(rows.map(({ id, heading }) => [id, heading])).toEqual([
    [SPECTACLE, 'Personal Protective Equipment'],
    [SUIT, undefined],
  ]);
});

/**
 * A tower with both declarations and a photographed harness, which ticking the tower has ticked.
 * Still open are the tower's own photo, the workers' photos and the answer about the antenna; the
 * rows below fill some of these to reach one particular message.
 */
const tower = photographed(ticked('tower', 'towerChecklist', 'healthDeclaration'), 'harness');
/**
 * Messages are compared as whole strings, so trailing and double spaces in these texts count.
 */
const NO_HARNESS = 'No photo taken. Please take a photo for Full Body Harness (WAH) to proceed ... ';
const NOTHING = 'No selection was made. Please check and complete High Risk Work Category to proceed ...';
const tab = (name: string) => `Please check and complete the tick item in ${name} segment tab.`;
const noPhoto = (what: string) => `No photo taken. Please take a photo ${what} to proceed ... `;
const { creation, edit, change } = HOSTS;

// Messages are listed in the order in which they must appear. With all five categories incomplete,
// digging comes first and work at height last, each followed by the name of its tab.
test.each<[what: string, WorkForm, PageId, Host, messages: string[]]>([
  ['no work', {}, 'work', creation, [NOTHING]],
  ['a change without work', {}, 'work', change, []],
  [
    'an extinguisher that is added without hot work',
    tick({}, 'hotWorkExtinguisher', true),
    'work',
    change,
    [
      'No photo taken. Please take a photo of Portable Fire Extinguisher Hot Work to proceed ... ',
      tab('Hot Work'),
    ],
  ],
  ['other machinery alone', { otherMachinery: { others } }, 'work', edit, [NOTHING]],
  ['a shallow trench', ticked('shallowDigging'), 'work', creation, []],
  [
    'a rooftop without harness',
    tick(ticked('flatRooftop'), 'harness', false),
    'work',
    creation,
    [NO_HARNESS],
  ],
  ['a harness without photo', ticked('flatRooftop'), 'work', creation, [NO_HARNESS, tab('Work at Height')]],
  ['a rooftop with harness', photographed(ticked('flatRooftop'), 'harness'), 'work', change, []],
  [
    'a tower without its checklist',
    photographed(tick(tower, 'towerChecklist', false), 'tower'),
    'work',
    creation,
    [
      'Please read and comply Tower Checklist for tower working perimeter (WAH) to proceed ... ',
      tab('Work at Height'),
    ],
  ],
  [
    'a tower that was photographed, and whose team is not declared healthy any more',
    photographed(tick(tick(tower, 'antenna', false), 'healthDeclaration', false), 'tower'),
    'work',
    creation,
    [
      'Please comply with Tower Checklist and Health Declaration before proceeding ...',
      tab('Work at Height'),
    ],
  ],
  [
    'a tower without workers',
    photographed(tower, 'tower'),
    'work',
    creation,
    [noPhoto('for qualified worker  (WAH)'), tab('Work at Height')],
  ],
  [
    'a tower without an answer about the antenna',
    enter(photographed(tower, 'tower'), 'healthDeclaration', { photos: [photo] }),
    'work',
    creation,
    [
      'Please answer whether a high power UHF/VHF antenna is nearby (WAH) to proceed ... ',
      tab('Work at Height'),
    ],
  ],
  [
    'a tower near an antenna',
    enter(photographed(tick(tower, 'antenna', true), 'tower'), 'healthDeclaration', { photos: [photo] }),
    'work',
    creation,
    [noPhoto('for tower approval document  (WAH)'), tab('Work at Height')],
  ],
  [
    'low and high voltage, switched off: the low one is checked first',
    ticked('lowVoltageDead', 'highTensionDead'),
    'work',
    creation,
    [noPhoto('of Safety Spectacle'), tab('Electrical Work')],
  ],
  [
    'hot work that the user named',
    photographed({ otherHotWork: { others } }, 'hotWorkTools'),
    'work',
    creation,
    [noPhoto('of Portable Fire Extinguisher Hot Work'), tab('Hot Work')],
  ],
  [
    'further machinery that was only named',
    enter(ticked('scissorLifter'), 'otherMachinery', { others, naming: 'Generator ' }),
    'work',
    creation,
    [noPhoto('of Generator'), tab('Machinery')],
  ],
  [
    'a named item whose photo was refused',
    enter(ticked('scissorLifter'), 'otherMachinery', { others: [...others, { name: 'Winch' }] }),
    'work',
    creation,
    [noPhoto('of Winch'), tab('Machinery')],
  ],
  [
    'a machine without expiry',
    enter(ticked('electricHoist'), 'electricHoist', { number: ' ', photo }),
    'work',
    creation,
    [
      'Expiry date not entered. Please complete Electric Hoist (winch) data entry to proceed ... ',
      tab('Machinery'),
    ],
  ],
  [
    'all five categories incomplete',
    ticked('skylift', 'lowVoltageDead', 'tower', 'welding', 'deepDigging'),
    'work',
    creation,
    [
      noPhoto('of digging > 1.5 meters'),
      tab('Digging/Trenching'),
      noPhoto('of Hot Work Selected Tools'),
      tab('Hot Work'),
      'PMO details not completed. Please complete Skylift data entry to proceed ... ',
      tab('Machinery'),
      noPhoto('of Safety Spectacle'),
      tab('Electrical Work'),
      noPhoto('for tower working perimeter (WAH)'),
      tab('Work at Height'),
      'High Risk Work Category Uncompleted. Please check and complete High Risk Work Category to proceed ...',
    ],
  ],
  [
    'no equipment',
    {},
    'equipment',
    edit,
    ['Please tick Personal Protective Equipment (PPE) to proceed ... '],
  ],
  ['a change without equipment', {}, 'equipment', change, []],
  ['two items without photo', ticked('foot', 'hand'), 'equipment', creation, [noPhoto('of Hand PPE')]],
  ['a named item', { ...ticked('foot'), otherEquipment: { others } }, 'equipment', creation, []],
  ['no measures', {}, 'measures', creation, []],
  [
    "a ladder that isn't declared safe",
    ticked('ladder', 'ventilator'),
    'measures',
    creation,
    ['No Ladder Safety Declaration. Please comply ladder safety declaration to proceed ... '],
  ],
  [
    'a named measure, which makes up for a missing photo, but not for a declaration',
    { ...ticked('ladder', 'ventilator'), otherMeasures: { others } },
    'measures',
    change,
    ['No Ladder Safety Declaration. Please comply ladder safety declaration to proceed ... '],
  ],
  [
    'cones without photo',
    ticked('ladder', 'ladderIsSafe', 'conesBehind', 'equipmentChecklist'),
    'measures',
    creation,
    [noPhoto('of Traffic Control (Behind)')],
  ],
])('tells at "Next" what is missing: %s', (_, form, page, host, messages) => {
  expect(blockingIssues(form, page, host).map(({ text }) => text)).toEqual(messages);
  // A message doesn't always stop the user. Only texts that start with "No selection" or "Please
  // tick" do: an empty form at creation may not go on, while a rooftop without harness shows its
  // message and may.
  expect(mayGoOn(form, page, host)).toBe(!messages.some((text) => /^(No selection|Please tick)/.test(text)));
});

test('allows only one depth of a trench, and always allows unticking', () => {
  expect(lockOf({}, 'deepDigging')).toBeUndefined();
  expect(lockOf(ticked('shallowDigging'), 'deepDigging')).toMatch('< 1.5 meters');
  expect(lockOf(ticked('deepDigging'), 'shallowDigging')).toMatch('> 1.5 meters');
  // Both depths can be ticked if two users each added one. The lock must then be open, or neither
  // could be unticked.
  expect(lockOf(ticked('deepDigging', 'shallowDigging'), 'shallowDigging')).toBeUndefined();
});

test('offers the harness only with work at height, and removes it with the last', () => {
  expect(lockOf({}, 'harness')).toBeDefined();
  const worn = photographed(ticked('cableGantry', 'flatRooftop'), 'harness');
  // The harness is unticked here but the work still requires it, so it must be possible to tick it
  // again.
  expect(lockOf(tick(worn, 'harness', false), 'harness')).toBeUndefined();
  const rooftop = tick(worn, 'cableGantry', false);
  expect(rooftop.harness?.photo).toEqual(photo);
  // The cable gantry could go without touching the harness, because the rooftop still required it.
  // Without the rooftop nothing does, so the whole entry goes, including its photo.
  expect(tick(rooftop, 'flatRooftop', false).harness).toBeUndefined();
});

test('ticks the tools of hot work that a change request adds, and lets the user untick them', () => {
  const tools = (form: WorkForm) =>
    (['hotWorkTools', 'hotWorkExtinguisher'] as const).filter((id) => applies(form, id, change));
  // Acts like a click: an item that applies is unticked, any other is ticked. Naming 'welding'
  // twice therefore ticks and unticks it.
  const press = (form: WorkForm, ...items: ItemId[]) =>
    items.reduce((next, id) => tick(next, id, !applies(next, id, change), change), form);

  const welding = photographed(press({}, 'welding'), 'hotWorkTools', 'hotWorkExtinguisher');
  expect(tools(welding)).toHaveLength(2);
  expect(lockOf(welding, 'hotWorkExtinguisher', {}, change)).toBeUndefined();
  const without = press(welding, 'hotWorkExtinguisher');
  expect(tools(without)).toEqual(['hotWorkTools']);
  expect(blockingIssues(without, 'work', change)).toEqual([]);
  // Digging requires no hot work tools, so the extinguisher that the user unticked stays unticked.
  expect(tools(press(without, 'deepDigging'))).toEqual(['hotWorkTools']);
  // Adding grinding ticks both tools again. Unticking welding afterwards leaves them, since
  // grinding still requires them.
  expect(tools(press(without, 'grinding', 'welding'))).toHaveLength(2);

  // The last hot work unticks both, even one that was ticked by hand. Their photos return with the next hot work.
  const none = press({}, 'hotWorkExtinguisher', 'welding', 'welding');
  expect(tools(none)).toEqual([]);
  expect(blockingIssues(press(welding, 'welding', 'brazing'), 'work', change)).toEqual([]);
});

test('keeps the further photos of an extinguisher that is unticked in a change request', () => {
  const shown = enter(ticked('fireExtinguisher'), 'fireExtinguisher', { photo, photos: [photo] });
  const again = (host: Host) => tick(tick(shown, 'fireExtinguisher', false, host), 'fireExtinguisher', true);
  // Only the further photos survive in a change request; the first photo is lost. With the edit
  // host nothing survives.
  expect(again(change).fireExtinguisher).toEqual({ ticked: true, photos: [photo] });
  expect(again(edit).fireExtinguisher).toEqual({ ticked: true });
});

test("removes a tower's declarations with it, but keeps the workers' photos and the answer about the antenna", () => {
  expect(photoLockOf(ticked('tower', 'towerChecklist'), 'tower')).toMatch('Health Declaration');
  expect(photoLockOf(tower, 'tower')).toBeUndefined();
  const full = enter(
    photographed(tick(tower, 'antenna', true), 'tower', 'antennaApproval'),
    'healthDeclaration',
    {
      photos: [photo],
    },
  );
  // The health declaration comes back unticked and has to be made again, though its photos are
  // kept. The harness is ticked by the tower but has lost its photo. Entries that were removed may
  // remain as undefined keys, which toEqual ignores.
  const again = tick(tick(full, 'tower', false), 'tower', true);
  expect(again).toEqual({
    tower: { ticked: true },
    antenna: { ticked: true },
    healthDeclaration: { ticked: false, photos: [photo] },
    harness: { ticked: true },
  });
  // The approval's row depends on the antenna answer, which was kept as "yes", so it is back at
  // once. Changing the answer to "no" hides it.
  expect(rowsOf(again, WORK_AT_HEIGHT)).toContainEqual(ITEMS.antennaApproval);
  expect(rowsOf(tick(again, 'antenna', false), WORK_AT_HEIGHT)).not.toContainEqual(ITEMS.antennaApproval);
});

test('stores the time of a confirmation', () => {
  const confirmed = ticked('equipmentChecklist');
  expect(confirmed).toEqual({ equipmentChecklist: { ticked: true, at: 1_700_000_000_000 } });
  // The time goes with the tick, so a later confirmation can't carry an old one.
  expect(tick(confirmed, 'equipmentChecklist', false)).toEqual({});
});

test.each<[ItemId, held: object, limit: string | undefined]>([
  ['vest', { photos: Array(2).fill(photo) }, undefined],
  ['vest', { photos: Array(3).fill(photo) }, ITEMS.vest.limit],
  ['healthDeclaration', { photos: Array(11).fill(photo) }, undefined],
  ['healthDeclaration', { photos: Array(12).fill(photo) }, ITEMS.healthDeclaration.limit],
  ['otherHotWork', { others: Array(3).fill(others[0]) }, ITEMS.otherHotWork.limit],
])('limits the number of photos and named items: %s with %j', (item, held, limit) => {
  // The limit is reached when the count equals the maximum: two vest photos leave room for one
  // more, three don't. Named items are counted for 'otherHotWork', photos for the others.
  expect(limitOf({ [item]: held }, ITEMS[item])).toBe(limit);
});

// An unknown certificate doesn't lock its work but has to be checked. One that is loading locks it
// without a second check or a warning, and a missing one locks it with a warning. The rooftop
// needs no certificate, so it stays open throughout.
test.each<[Certificates, locked: ItemId[], unchecked: number, header: string | undefined]>([
  [{}, [], 2, undefined],
  [{ TOWER_SUBWORKTYPE: 'loading' }, ['tower'], 1, undefined],
  [{ TOWER_SUBWORKTYPE: 'held', SCAFFOLD_SUBWORKTYPE: 'missing' }, ['scaffold'], 0, 'Scaffold Certificate'],
  [
    { TOWER_SUBWORKTYPE: 'missing', SCAFFOLD_SUBWORKTYPE: 'missing' },
    ['tower', 'scaffold'],
    0,
    'Tower & Scaffold Certificate',
  ],
])('locks work without a certificate, and checks unknown ones: %j', (known, locked, unchecked, header) => {
  const items: ItemId[] = ['tower', 'flatRooftop', 'scaffold'];
  // The form is empty on purpose, because lockOf never locks an item that is already ticked.
  expect(items.filter((item) => lockOf({}, item, known))).toEqual(locked);
  expect(certificatesToCheck(WORK_AT_HEIGHT, known)).toHaveLength(unchecked);
  expect(certificateWarning(WORK_AT_HEIGHT, known)?.header).toBe(header);
});

test('unticks work only if the server has said that no team member is certified', () => {
  const form = ticked('mobileCrane', 'skylift');
  expect(uncertified(form, MACHINERY, {})).toEqual([]);
  expect(uncertified(form, MACHINERY, { MOBILECRANE_SUBWORKTYPE: 'loading' })).toEqual([]);
  // Unknown and loading states leave the ticks alone, so a slow answer can't cost the user their
  // entries. Only the crane is returned, not the skylift that is ticked beside it.
  expect(uncertified(form, MACHINERY, { MOBILECRANE_SUBWORKTYPE: 'missing' })).toEqual(['mobileCrane']);
});
