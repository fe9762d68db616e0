import { expect, test } from 'vitest';
import { capturedHighRisk } from '../../testing/offline-permits';
import type { ItemId, PageId } from './items';
import { OFFLINE, distanceToKeep, workToKeep } from './offline';
import type { HighRiskWork } from './high-risk-work';
import { missingOn } from './gaps';
import { applies, enter, lockOf, tick } from './rules';
import { readWork } from './stored-work';
import type { Entry, WorkForm } from './work-form';

const photo = { url: 'photo' };
const PAGES: PageId[] = ['work', 'equipment', 'measures'];

/** Ticks some items, and takes photos of others. */
function entered(ticked: ItemId[], photographed: ItemId[] = [], rest: WorkForm = {}): WorkForm {
  const form = ticked.reduce((form, id) => tick(form, id, true, OFFLINE), rest);
  return photographed.reduce((form, id) => enter(form, id, { photo }), form);
}
const named = (name: string): Entry => ({ others: [{ name, photo }] });
const TOWER: ItemId[] = ['tower', 'towerChecklist', 'healthDeclaration'];
const PMA = { number: '17', expiry: 1 };

test.each<[what: string, WorkForm, PageId, missing: string]>([
  ['no work', {}, 'work', 'No selection was made. Please check and complete High Risk Work Category'],
  ['a tower alone, which needs no harness', entered(['tower']), 'work', '4 still missing'],
  [
    'a tower whose climbers have no photo',
    tick(entered(TOWER, ['tower']), 'antenna', false, OFFLINE),
    'work',
    '1 still missing',
  ],
  [
    'a tower with all that it needs',
    tick(entered(TOWER, ['tower', 'healthDeclaration']), 'antenna', false, OFFLINE),
    'work',
    '',
  ],
  [
    'a tower whose team is not declared healthy any more',
    tick(entered(['tower', 'towerChecklist'], ['tower', 'healthDeclaration']), 'antenna', false, OFFLINE),
    'work',
    '1 still missing',
  ],
  ['a rooftop', entered(['flatRooftop']), 'work', '1 photo needed'],
  ['a rooftop, and a photo of the harness', entered(['flatRooftop'], ['harness']), 'work', ''],
  ['other machinery alone', { otherMachinery: named('Generator') }, 'work', ''],
  ['other hot work alone', { otherHotWork: named('Forge') }, 'work', '2 photos needed'],
  [
    'a crane without its photo',
    entered(['mobileCrane'], [], { mobileCrane: PMA }),
    'work',
    '1 still missing',
  ],
  ['a crane', entered(['mobileCrane'], ['mobileCrane'], { mobileCrane: PMA }), 'work', ''],
  ['no equipment', {}, 'equipment', 'Please tick Personal Protective Equipment (PPE)'],
  ['other equipment alone', { otherEquipment: named('Apron') }, 'equipment', ''],
  [
    "other equipment, which doesn't make up for a missing photo",
    entered(['foot'], [], { otherEquipment: named('Apron') }),
    'equipment',
    '1 photo needed',
  ],
  ['no measures', {}, 'measures', ''],
  ["a ladder that isn't declared safe", entered(['ladder']), 'measures', '1 still missing'],
  ['cones without photo', entered(['conesBehind']), 'measures', '1 photo needed'],
])('tells what is missing offline: %s', (_, form, page, missing) => {
  expect(missingOn(form, page, OFFLINE)?.text ?? '').toBe(missing);
});

const SYSTEMS: ItemId[] = ['highTensionLive', 'highTensionDead'];
const EQUIPMENT: ItemId[] = ['insulatedShoes', 'spectacle', 'arcFlashSuit', 'lineHood'];

test.each<[what: string, WorkForm, unticked: ItemId, left: ItemId[]]>([
  [
    'removes all photos with one electrical system',
    entered(SYSTEMS, EQUIPMENT),
    'highTensionLive',
    ['highTensionDead'],
  ],
  [
    'keeps the harness for other work',
    entered(['cableGantry', 'scaffold'], ['harness']),
    'scaffold',
    ['cableGantry', 'harness'],
  ],
  [
    'removes the harness with the last work but a tower',
    entered(['tower', 'scaffold'], ['harness']),
    'scaffold',
    ['tower'],
  ],
  [
    'keeps the answers about a tower, and the harness',
    entered([...TOWER, 'scaffold'], ['tower', 'harness']),
    'tower',
    ['towerChecklist', 'healthDeclaration', 'scaffold', 'harness'],
  ],
  ['removes the photo of a trench', entered(['deepDigging'], ['deepDigging']), 'deepDigging', []],
  [
    'keeps the tools for named work',
    entered(['welding'], ['hotWorkTools'], { otherHotWork: named('Forge') }),
    'welding',
    ['otherHotWork', 'hotWorkTools'],
  ],
  ['removes the tools with the last hot work', entered(['welding'], ['hotWorkTools']), 'welding', []],
  ['removes the certificate of a machine', entered(['gondola'], [], { gondola: PMA }), 'gondola', []],
  ['removes the declaration about a ladder', entered(['ladder', 'ladderIsSafe']), 'ladder', []],
])('unticking offline %s', (_, form, unticked, left) => {
  const after = tick(form, unticked, false, OFFLINE);
  expect(
    Object.keys(after)
      .filter((id) => after[id as ItemId])
      .sort(),
  ).toEqual([...left].sort());
});

test.each<[chosen: ItemId, locked: ItemId[]]>([
  ['shallowDigging', ['deepDigging', 'unstableStructure']],
  ['deepDigging', ['shallowDigging']],
  ['unstableStructure', ['shallowDigging']],
])('%s excludes %j', (chosen, locked) => {
  const form = entered([chosen]);
  const digging: ItemId[] = ['shallowDigging', 'deepDigging', 'unstableStructure'];
  expect(digging.filter((id) => lockOf(form, id, {}, OFFLINE))).toEqual(locked);
  expect(applies(form, chosen, OFFLINE)).toBe(true);
});

test('leaves a captured permit unchanged when it is opened and stored again', () => {
  const { permit_form_work_type_high_risk: stored } = capturedHighRisk(17, (group) => group).permit_forms;
  const form = readWork(stored as HighRiskWork, OFFLINE);
  const kept = PAGES.map((page) => workToKeep(form, page));
  expect(Object.assign({}, ...kept)).toEqual(stored);
});

test('stores all fields of an empty page', () => {
  const none = { image_url: null, image_recognition: [], additional_images: [] };
  expect(workToKeep({}, 'measures')).toEqual({
    form_segment_safety_measures: {
      declaration_of_ladder_is_secure: false,
      subsegment_spot_flood_light: none,
      subsegment_ventilator: none,
      subsegment_fire_extinguisher: none,
      subsegment_traffic_control_front: none,
      subsegment_traffic_control_middle: none,
      subsegment_traffic_control_back: none,
      subsegment_additional_safety_measures: [],
    },
    form_segment_miscellaneous: { SSKA_approve_date: null },
  });
  expect(workToKeep({}, 'work')).toMatchObject({
    form_segment_work_at_height: { subsegment_tower: { climber_face_images: null } },
    form_segment_machinery: {
      subsegment_gondola: { PMA_number: '', expiry_date: null, PMA_image_url: null },
    },
  });
});

test('stores only the choice of safe distances, and one document of the other measures', () => {
  const kept = { type: 'Radius', distance: 9.15, unit: 'meter' } as const;
  const safe = { voltage_level: 'High', distance_list: [{ ...kept, installationType: 'Radius' }] };
  expect(distanceToKeep({ safe })).toEqual({ safe: { ...safe, distance_list: [kept] } });
  const not_safe = { supervision: {}, cable_shutdown: {} };
  expect(distanceToKeep({ not_safe })).toEqual({ not_safe });
  expect(distanceToKeep({ not_safe: { ...not_safe, others: ['file'] } })).toEqual({
    not_safe: { ...not_safe, others: 'file' },
  });
});
