/*
 * Checks the way from a stored permit to the form and back, and the merging of two users'
 * corrections. `readWork` turns a record into a form, `categoriesToSave` and `equipmentToSave`
 * turn the form into a full record, and `additionsToSend` yields only what a change request adds.
 * Many tests go round this loop, because a value that is lost on the way would be overwritten on
 * the server. The merge tests pass three forms to `mergeWork`: the user's own, the one it started
 * from and the one that has been saved in the meantime.
 */
import { expect, test } from 'vitest';
import { highRiskEquipment, highRiskWork } from '../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../permit-server/world.ts';
import type { HighRiskWork } from './high-risk-work';
import { DECLARATIONS, PAGES } from './items';
import { gapsOf } from './gaps';
import { enter, tick, withoutDeclarations } from './rules';
import { additionsToSend, categoriesToSave, equipmentToSave, mergeWork, readWork } from './stored-work';
import type { WorkForm } from './work-form';

const photo = (url: string) => ({ url });
/**
 * An object recognised on a photo. The form holds such objects in `objDetection`, the record in
 * `image_recognition`.
 */
const cone = { object: 'traffic_cone', label_confidence: 'Almost' };

const noMachine = { PMA_number: '', expiry_date: '', PMA_image_url: '' };
const noPhoto = { image_url: '', additional_images: [] };
/**
 * For equipment whose record also lists the objects recognised on the photo.
 */
const noGradedPhoto = { ...noPhoto, image_recognition: [] };

/** What the server receives for an empty form: all fields. */
const EMPTY = {
  form_segment_work_at_height: {
    cable_gantry_selected: false,
    flat_rooftop_selected: false,
    vertical_ladder_selected: false,
    abseilling_work_selected: false,
    cable_racking_selected: false,
    parameter_deck_selected: false,
    scaffold_two_plus_frame_selected: false,
    fullbody_harness_image_url: '',
    tower_selected: false,
    subsegment_tower: {
      checklist_of_tower_work: false,
      declaration_of_health: false,
      climber_face_images: [],
      tower_perimeter_image_url: '',
      nearby_highpower_UHF_VHF_antenna: false,
      KQ_broadcast_media_approval_document_image_url: '',
    },
  },
  form_segment_electrical_work: {
    electrical_rubber_glove_class_1_image_url: '',
    electrical_rubber_glove_class_2_image_url: '',
    electrical_insulated_safety_shoes_image_url: '',
    electrical_insulated_safety_shoes_image_recognition: [],
    safety_glasses_image_url: '',
    arc_flash_suit_image_url: '',
    line_hood_image_url: '',
    high_voltage_stick_image_url: '',
    subsegment_system_type: { LV_live: false, LV_dead: false, HV_live: false, HV_dead: false },
  },
  form_segment_digging_trenching: {
    digging_less_one_and_half_meter_selected: false,
    digging_more_one_and_half_meter_selected: false,
    digging_more_one_and_half_meter_image_url: '',
    unstable_pace_structure_selected: false,
    unstable_pace_structure_image_url: '',
  },
  form_segment_hot_work: {
    welding_selected: false,
    grinding_selected: false,
    oxy_acetylyne_cuting_selected: false,
    heat_shrink_selected: false,
    torch_of_membrane_selected: false,
    brazing_selected: false,
    exhothermic_selected: false,
    hot_work_tools_image_url: '',
    portable_fire_extinguisher_image_url: '',
    portable_fire_extinguisher_image_recognition: [],
    sub_segment_others: [],
  },
  form_segment_machinery: {
    mobile_crane_selected: false,
    skylift_crane_selected: false,
    lorry_crane_selected: false,
    gondola_selected: false,
    electric_hoist_selected: false,
    scissor_lifter_selected: false,
    backhoe_excavator_selected: false,
    subsegment_mobile_crane: noMachine,
    subsegment_skylift: noMachine,
    subsegment_lorry_crane: noMachine,
    subsegment_gondola: noMachine,
    subsegment_electric_hoist: noMachine,
    sub_segment_others: [],
  },
  form_segment_PPE: {
    subsegment_respiratory_protection: noPhoto,
    subsegment_hand_protection: noPhoto,
    subsegment_head_protection: noGradedPhoto,
    subsegment_foot_protection: noGradedPhoto,
    subsegment_face_protection: noPhoto,
    subsegment_reflective_vest: noPhoto,
    subsegment_additional_ppe: [],
  },
  form_segment_safety_measures: {
    declaration_of_ladder_is_secure: false,
    subsegment_spot_flood_light: noPhoto,
    subsegment_ventilator: noPhoto,
    subsegment_fire_extinguisher: noGradedPhoto,
    subsegment_traffic_control_front: noGradedPhoto,
    subsegment_traffic_control_middle: noGradedPhoto,
    subsegment_traffic_control_back: noGradedPhoto,
    subsegment_additional_safety_measures: [],
  },
  form_segment_miscellaneous: { SSKA_approve_date: null },
};

/**
 * Joins the two halves of the record, which have different segments. `stored` is the record that
 * the form was read from; without it the form is the only source.
 */
const save = (form: WorkForm, stored?: HighRiskWork) => ({
  ...categoriesToSave(form, stored),
  ...equipmentToSave(form, stored),
});

/** A stored permit with work in all segments. */
function storedPermit() {
  // Both halves are built from the same world, so that they belong to one permit.
  const world = demoWorld();
  return { ...highRiskWork(world), ...highRiskEquipment(world) };
}

test('sends all fields of an empty form, and none of an empty change request', () => {
  expect(save({})).toEqual(EMPTY);
  // A permit without any stored work has to give the same record as a form that was never filled
  // in.
  expect(save(readWork(null))).toEqual(EMPTY);
  // Not even the question about the antenna counts as answered.
  expect(readWork(EMPTY)).toEqual({});
  expect(additionsToSend({})).toEqual({});
});

test('leaves a stored permit unchanged when it is opened and saved again', () => {
  const stored = storedPermit();
  const saved = save(readWork(stored), stored);
  // Saving may add fields that the stored permit lacks, so only the stored ones are compared.
  expect(saved).toMatchObject(stored);
  // The first save has filled in all fields, so a second round has to reproduce the record
  // exactly.
  expect(save(readWork(saved), saved)).toEqual(saved);
  // Also without the record, from the form alone.
  expect(save(readWork(saved))).toEqual(saved);
});

test('changes only the edited item of a stored permit', () => {
  // Saved once beforehand, so that the comparison below shows the edit and not the fields that the
  // first save adds.
  const saved = save(readWork(storedPermit()));
  const form = readWork(saved);
  const grinding = save(tick(form, 'grinding', true), saved);
  expect(grinding).toEqual({
    ...saved,
    form_segment_hot_work: { ...saved.form_segment_hot_work, grinding_selected: true },
  });
});

test('keeps unedited values that another client has written', () => {
  // The values come in other shapes than this form writes: one text in place of a list of photos,
  // a number in place of a text, and null in place of lists and texts.
  const stored: HighRiskWork = {
    form_segment_work_at_height: {
      tower_selected: true,
      subsegment_tower: { climber_face_images: 'climber', nearby_highpower_UHF_VHF_antenna: false },
    },
    form_segment_hot_work: { hot_work_tools_image_url: 'tools', sub_segment_others: null },
    form_segment_machinery: {
      scissor_lifter_image_url: 'scissor lifter',
      skylift_crane_selected: true,
      subsegment_skylift: { PMA_number: 4711, expiry_date: null, PMA_image_url: null },
    },
    form_segment_safety_measures: {
      subsegment_ventilator: { image_url: 'ventilator', additional_images: ['from behind'] },
      subsegment_fire_extinguisher: { image_url: '', image_recognition: [cone] },
    },
  };
  const form = readWork(stored);
  // Only the nulls are expected to change, to an empty list or an empty text. The number 4711
  // stays a number in the record, although the form holds it as text.
  const kept = {
    ...stored,
    form_segment_hot_work: { hot_work_tools_image_url: 'tools', sub_segment_others: [] },
    form_segment_machinery: {
      ...stored.form_segment_machinery,
      subsegment_skylift: { PMA_number: 4711, expiry_date: '', PMA_image_url: '' },
    },
  };
  expect(save(form, stored)).toMatchObject(kept);
  // The backhoe is in the same segment as the skylift and the scissor lifter, so this shows that
  // an edit doesn't rewrite its neighbours.
  expect(save(tick(form, 'backhoe', true), stored)).toMatchObject(kept);
  // With the tower selected, false is an answer to the question about the antenna, unlike in the
  // empty record above. The single climber photo becomes a list of one.
  expect(form).toMatchObject({
    antenna: { ticked: false },
    healthDeclaration: { photos: [{ url: 'climber' }] },
    skylift: { ticked: true, number: '4711' },
    ventilator: { ticked: true, photos: [{ url: 'from behind' }] },
  });
  // Recognised objects without a photo don't make an item in the form. They still survive in the
  // record, as the comparisons with `kept` show.
  expect(form.fireExtinguisher).toBeUndefined();
});

// Each record has a shape that can't be converted: an object as a photo's address, an object as a
// list, and a text as a machine. Reading it as empty would let the next save erase it.
test.each<HighRiskWork>([
  { form_segment_hot_work: { hot_work_tools_image_url: { address: 'tools' } } },
  { form_segment_hot_work: { sub_segment_others: { name: 'Forge' } } },
  { form_segment_machinery: { subsegment_gondola: 'gondola' } },
])("fails to read %j, so that it can't be overwritten", (record) => {
  expect(() => readWork(record)).toThrow("can't be read");
});

test('keeps some photos after unticking, and sends others only while the work requires them', () => {
  // Each photo is entered while its work is ticked. The loop below then unticks all three, so what
  // is left in the record no longer depends on a tick.
  let form = enter(tick({}, 'deepDigging', true), 'deepDigging', { photo: photo('trench') });
  form = enter(tick(form, 'welding', true), 'hotWorkTools', { photo: photo('tools') });
  form = enter(tick(form, 'highTensionLive', true), 'lineHood', { photo: photo('hood') });
  for (const item of ['deepDigging', 'welding', 'highTensionLive'] as const) form = tick(form, item, false);
  // The photos of the trench and the line hood are still sent, while the one of the hot work tools
  // is sent as empty because no hot work is left.
  expect(categoriesToSave(form)).toMatchObject({
    form_segment_digging_trenching: {
      digging_more_one_and_half_meter_selected: false,
      digging_more_one_and_half_meter_image_url: 'trench',
    },
    form_segment_electrical_work: { line_hood_image_url: 'hood' },
    form_segment_hot_work: { hot_work_tools_image_url: '' },
  });
  // A change request leaves out all three photos, since nothing is ticked. Ticking the tools
  // themselves is enough to send theirs.
  expect(additionsToSend(form)).toEqual({});
  expect(additionsToSend(tick(form, 'hotWorkTools', true))).toMatchObject({
    form_segment_hot_work: { hot_work_tools_image_url: 'tools' },
  });
  // The form has kept the photo of the tools although it wasn't sent, so other hot work brings it
  // back without a new one.
  expect(categoriesToSave(tick(form, 'brazing', true))).toMatchObject({
    form_segment_hot_work: { hot_work_tools_image_url: 'tools' },
  });
});

test('sends the answer about the antenna, whether or not there is a photo', () => {
  let form = enter(tick(tick({}, 'tower', true), 'antenna', true), 'antennaApproval', {
    photo: photo('approval'),
  });
  // A function rather than a value, because `form` is assigned again below and each check needs
  // the current one.
  const sent = () => categoriesToSave(form).form_segment_work_at_height?.['subsegment_tower'];
  expect(sent()).toMatchObject({
    nearby_highpower_UHF_VHF_antenna: true,
    KQ_broadcast_media_approval_document_image_url: 'approval',
  });
  // The answer "no" is sent as false, and the approval, which is then not needed, as an empty
  // text.
  form = tick(form, 'antenna', false);
  expect(sent()).toMatchObject({
    nearby_highpower_UHF_VHF_antenna: false,
    KQ_broadcast_media_approval_document_image_url: '',
  });
  // The antenna is ticked again before the tower is removed, so the false comes from the missing
  // tower and not from the antenna's own tick.
  form = tick(tick(form, 'antenna', true), 'tower', false);
  expect(sent()).toMatchObject({ nearby_highpower_UHF_VHF_antenna: false });
});

test('sends only additions in a change request', () => {
  // The ticks for `ladder` and `hand` come without photos and are expected to leave no trace in
  // the request. The declaration about the ladder needs none and is sent.
  const form: WorkForm = {
    ...tick(tick(tick({}, 'ladder', true), 'ladderIsSafe', true), 'hand', true),
    otherMachinery: { others: [{ name: 'Generator', photo: photo('generator') }] },
    vest: { ticked: true, photo: photo('vest'), photos: [] },
    conesBehind: { ticked: true, photo: { url: 'cones', objDetection: [cone] } },
  };
  // The segments differ: machinery goes out with all its fields as soon as there is one addition,
  // while the other two contain just the added items. The empty `photos` of the vest don't appear
  // as a list either.
  expect(additionsToSend(form)).toEqual({
    form_segment_machinery: {
      ...EMPTY.form_segment_machinery,
      sub_segment_others: [{ name: 'Generator', image_url: 'generator', status: true }],
    },
    form_segment_PPE: { subsegment_reflective_vest: { image_url: 'vest' } },
    form_segment_safety_measures: {
      declaration_of_ladder_is_secure: true,
      subsegment_traffic_control_back: { image_url: 'cones', image_recognition: [cone] },
    },
  });
});

/**
 * A user's edits as a function from form to form, so that the test can apply them to the same base
 * in either order.
 */
type Change = (form: WorkForm) => WorkForm;
/**
 * Hot work comes with these two photos from the start, so the cases about it have no gap that the
 * merge didn't cause.
 */
const tools = {
  hotWorkTools: { photo: photo('tools') },
  hotWorkExtinguisher: { photo: photo('extinguisher') },
};
const harness = { ticked: true, photo: photo('harness') };
/**
 * Appends to the names that are already in the form, so calls can be nested: 'Plasma' inside
 * 'Laser' gives both, in that order.
 */
const further =
  (name: string): Change =>
  (form) =>
    enter(form, 'otherHotWork', {
      others: [...(form.otherHotWork?.others ?? []), { name, photo: photo(name) }],
    });

// `lacks` has the texts of the gaps that remain after the merge, and `both` what the form must
// contain. The trench is judged by its two texts alone, one for each depth, as its `both` is
// empty.
test.each<[what: string, before: WorkForm, one: Change, other: Change, lacks: string[], both: WorkForm]>([
  [
    'grinding takes the place of welding',
    { welding: { ticked: true }, ...tools },
    (form) => tick(form, 'welding', false),
    (form) => tick(form, 'grinding', true),
    [],
    { grinding: { ticked: true }, ...tools },
  ],
  [
    'work on a rooftop takes the place of work on a ladder',
    { verticalLadder: { ticked: true }, harness },
    (form) => tick(form, 'verticalLadder', false),
    (form) => tick(form, 'flatRooftop', true),
    [],
    { flatRooftop: { ticked: true }, harness },
  ],
  [
    'both add named work',
    { welding: { ticked: true }, ...tools },
    further('Thermal lance'),
    further('Laser'),
    [],
    { otherHotWork: { others: expect.arrayContaining([1, 2].map(() => expect.anything())) }, ...tools },
  ],
  [
    'both add two named works, and all four are kept although the limit is three',
    { welding: { ticked: true }, ...tools },
    (form) => further('Thermal lance')(further('Torch')(form)),
    (form) => further('Laser')(further('Plasma')(form)),
    [],
    { otherHotWork: { others: expect.arrayContaining([1, 2, 3, 4].map(() => expect.anything())) }, ...tools },
  ],
  [
    'a trench gets two depths, which "Next" refuses',
    {},
    (form) => tick(form, 'shallowDigging', true),
    (form) => enter(tick(form, 'deepDigging', true), 'deepDigging', { photo: photo('trench') }),
    [
      'Please untick "Digging < 1.5 meters" or "Digging > 1.5 meters" to proceed ... ',
      'Please untick "Digging > 1.5 meters" or "Digging < 1.5 meters" to proceed ... ',
    ],
    {},
  ],
])("merges two users' corrections: %s", (_what, before, one, other, lacks, both) => {
  const record = categoriesToSave(before);
  // Both users start from this form, which is read from the record rather than taken from
  // `before`, as on a real screen.
  const base = readWork(record);
  // Either user may be the first to save, and the outcome has to be the same.
  for (const [first, second] of [
    [one, other],
    [other, one],
  ]) {
    // The first user's form makes the trip through the record, so the second merges with what can
    // really be stored.
    const saved = readWork(categoriesToSave(first(base), record));
    const form = mergeWork(second(base), base, saved);
    // Collects the gaps of all cards on the page, so a gap that the merge opens in some other
    // segment shows up too.
    expect(PAGES.work.segments.flatMap((card) => gapsOf(form, card).map(({ text }) => text))).toEqual(lacks);
    expect(form).toMatchObject(both);
  }
});

test('restores a removed tower with its answers if another user has photographed it again', () => {
  const antenna: WorkForm = { antenna: { ticked: true }, antennaApproval: { photo: photo('approval') } };
  const base = { ...readWork(storedPermit()), ...antenna };
  // Only the tower's photo differs from the base here. The antenna and its approval are unchanged
  // on this side.
  const local = enter(base, 'tower', { photo: photo('tower') });
  // The colleague has removed the tower. If the merge took each unchanged item from this side's
  // rival, the tower would come back without the antenna and its approval.
  const remote = readWork(categoriesToSave(tick(base, 'tower', false)));
  expect(mergeWork(local, base, remote)).toMatchObject({
    ...antenna,
    tower: { ticked: true, photo: photo('tower') },
  });
});

test('keeps a name that is being typed, and the photo for work that is no longer ticked', () => {
  // Neither entry is in the base or in the saved form, both of which are empty. The merge must not
  // take that for a removal.
  const local: WorkForm = { otherMachinery: { naming: 'Saw' }, hotWorkTools: { photo: photo('tools') } };
  expect(mergeWork(local, {}, {})).toEqual(local);
});

test('never mixes the certificates that two users have entered for one machine', () => {
  const certified = (number: string, paper: string): WorkForm => ({
    skylift: { ticked: true, number, photo: photo(paper) },
  });
  // This user has changed only the photo, the colleague both number and photo. Merged field by
  // field, the result would be number 2 with the photo of certificate 1, so the whole machine is
  // taken from one side.
  const sharp = certified('1', 'sharp');
  expect(mergeWork(sharp, certified('1', 'blurred'), certified('2', 'other'))).toEqual(sharp);
});

test("keeps a colleague's new photo, although the objects recognised on the old one have new ids", () => {
  // The cast is needed because the type of `cone` has no `_id`.
  const extinguisher = (url: string, _id: string): WorkForm => ({
    fireExtinguisher: { ticked: true, photo: { url, objDetection: [{ ...cone, _id } as typeof cone] } },
  });
  const remote = extinguisher('new', '3');
  // This user's photo is the same as in the base and differs only in the ids, 1 and 2. If that
  // counted as an edit, the old photo would win over the new one.
  expect(mergeWork(extinguisher('old', '1'), extinguisher('old', '2'), remote)).toEqual(remote);
});

test("keeps a colleague's entries for an item that this user has ticked and unticked", () => {
  const approved = enter(tick(tick({}, 'tower', true), 'antenna', true), 'antennaApproval', {
    photo: photo('approval'),
  });
  // The user ends where they began, with no tower. Whatever the ticks have left in the form must
  // not count as an edit against the colleague's approval.
  const mistaken = tick(tick(tick({}, 'tower', true), 'antenna', false), 'tower', false);
  expect(mergeWork(mistaken, {}, approved)).toMatchObject(approved);
});

// Several declarations can belong to the same thing, so the set gives one test for each thing.
test.each([...new Set(DECLARATIONS.map(({ within }) => within!))])(
  'adds and removes the declarations about a %s together with it',
  (thing) => {
    const declared = DECLARATIONS.filter(({ within }) => within === thing);
    // The thing itself is ticked first, and its declarations are then added to that form.
    const there = declared.reduce((form, { id }) => tick(form, id, true), tick({}, thing, true));
    // Nothing was there before, so all of it is the colleague's addition and has to arrive
    // complete.
    expect(mergeWork({}, {}, there)).toMatchObject(there);
    // A colleague has removed it. Declarations that have expired on this phone don't restore it.
    const gone = mergeWork(withoutDeclarations(there), there, {});
    // Lists whatever is still ticked, so a failure names the items that have come back.
    expect([thing, ...declared.map(({ id }) => id)].filter((id) => gone[id]?.ticked)).toEqual([]);
  },
);
