/*
 * Describes three cards of the form as data: protective equipment, safety measures and the SSKA
 * checklist. Each item states its kind, its texts and, in `stored`, which fields of the record
 * belong to it. Small helpers build the parts that similar items share, and the items spread them
 * into one object, where a later property replaces an earlier one of the same name. Code such as
 * `gapsOf` reads these facts to decide what is missing, so changing a kind or dropping a message
 * also changes what the user must fill in.
 */
import { type ItemFacts, type OBJECTS, type Stored, full, noPhoto, segment } from './item';

// Protective equipment, safety measures and the equipment checklist, as the form shows them.

/** The fields for a main photo and further ones. The record has no field for the tick: an item with a photo counts as ticked. */
function photographed(
  subsegment: string,
  object?: keyof typeof OBJECTS,
): { object?: typeof object; stored: Stored } {
  // For example, 'subsegment_head_protection' with 'safety_helmet' gives the photo field
  // 'subsegment_head_protection.image_url' and the `found` field
  // 'subsegment_head_protection.image_recognition'. Without an object, `found` is undefined.
  return {
    object,
    stored: {
      photo: `${subsegment}.image_url`,
      found: object && `${subsegment}.image_recognition`,
      photos: `${subsegment}.additional_images`,
    },
  };
}

/** Equipment that is worn. `name` is used in messages. */
const worn = (name: string, example: string, title: string): Omit<ItemFacts, 'stored'> => ({
  kind: 'tick',
  label: `${name} (e.g. ${example})`,
  most: 3,
  title,
  missing: noPhoto(`of ${name}`),
  limit: full(`adding ${name}`),
  viewed: { more: `Additional ${name}`, title: 'Image PPE' },
});

/**
 * `photographed` supplies the `stored` that `worn` leaves out. In `face`, `limit` has to follow
 * the spread of `worn`, or the general text would win. `vest` is written out, as its label has no
 * example, which `worn` would add. Because of `othersSuffice`, `gapsOf` stops asking for the
 * photos of ticked equipment once `otherEquipment` applies, unless the host sets `othersCount`.
 */
export const PROTECTIVE_EQUIPMENT = segment(
  { key: 'form_segment_PPE', title: 'PPE Item', othersSuffice: true },
  {
    respiratory: {
      ...worn('Respiratory PPE', 'N95', 'Respiratory Protection'),
      ...photographed('subsegment_respiratory_protection'),
    },
    hand: {
      ...worn('Hand PPE', 'Safety glove', 'Hand Protection'),
      ...photographed('subsegment_hand_protection'),
    },
    head: {
      ...worn('Head PPE', 'Safety helmet', 'Head Protection'),
      ...photographed('subsegment_head_protection', 'safety_helmet'),
    },
    foot: {
      ...worn('Foot PPE', 'Safety shoes', 'Foot Protection'),
      ...photographed('subsegment_foot_protection', 'safety_boot'),
    },
    face: {
      ...worn('Face PPE', 'Safety spectacle', 'Face Protection'),
      limit: full('adding more Face PPE'),
      ...photographed('subsegment_face_protection'),
    },
    vest: {
      kind: 'tick',
      label: 'Reflective Vest',
      most: 3,
      missing: noPhoto('of Reflective Vest'),
      limit: full('adding more Vest PPE'),
      viewed: { more: 'Additional Vest PPE', title: 'Image PPE' },
      ...photographed('subsegment_reflective_vest'),
    },
    otherEquipment: {
      kind: 'others',
      label: 'Add other PPE',
      most: 3,
      title: 'Other PPE',
      limit: full('adding more PPE'),
      unnamed: 'No PPE Name.',
      viewed: { label: 'Additional PPE', title: 'Image PPE' },
      stored: { others: 'subsegment_additional_ppe' },
    },
  },
);

/**
 * Spread into `viewed` before an item's own `label` or `more`, so that the measures share one
 * title.
 */
const VIEWED = { title: 'Image Safety Measures' };

/**
 * `where` completes the label and `place` the other texts: 'front' and 'Front' give "Traffic
 * Control from the front" and "Additional Traffic Control (Front)".
 */
const cones = (where: string, place: string, title: string): Omit<ItemFacts, 'stored'> => ({
  kind: 'tick',
  label: `Traffic Control from the ${where}`,
  title,
  missing: noPhoto(`of Traffic Control (${place})`),
  viewed: {
    ...VIEWED,
    label: `Traffic Control (${place})`,
    more: `Additional Traffic Control (${place})`,
  },
});

/**
 * `ladder` and `ladderIsSafe` belong together. The first has no `missing` text, so its lack of a
 * photo is no gap; the second names it in `within`, and `gapIn` returns its message while `ladder`
 * applies and the declaration is unticked. A named other measure makes up for photos, but `gapsOf`
 * keeps declarations in its check. Renaming an item's key means renaming each `within` that refers
 * to it.
 */
export const SAFETY_MEASURES = segment(
  { key: 'form_segment_safety_measures', title: 'Checklist', othersSuffice: true },
  {
    ladder: {
      kind: 'tick',
      label: 'Ladder Safety Declaration',
      statement: 'The ladder has been inspected and secured. It is safe for workers to use.',
      // The record only has the declaration.
      stored: {},
    },
    ladderIsSafe: {
      kind: 'declaration',
      within: 'ladder',
      label: 'Comply',
      missing: 'No Ladder Safety Declaration. Please comply ladder safety declaration to proceed ... ',
      viewed: { label: 'Ladder Safety Declaration', ticked: 'Comply' },
      stored: { ticked: 'declaration_of_ladder_is_secure' },
    },
    floodLight: {
      kind: 'tick',
      label: 'Spot Light / Flood Light',
      most: 3,
      title: 'Spot Light or Flood Light',
      missing: noPhoto('of Spot Light / Flood Light'),
      limit: full('adding Spot Light / Flood Light Photo (Safety Measures)'),
      viewed: { ...VIEWED, more: 'Additional Spot/Flood Light' },
      ...photographed('subsegment_spot_flood_light'),
    },
    ventilator: {
      kind: 'tick',
      label: 'Ventilator',
      most: 3,
      missing: noPhoto('of Ventilator'),
      limit: full('adding Ventilator photo (Safety Measures)'),
      viewed: { ...VIEWED, more: 'Additional Ventilator' },
      ...photographed('subsegment_ventilator'),
    },
    fireExtinguisher: {
      kind: 'tick',
      label: 'Fire Extinguisher',
      most: 3,
      missing: noPhoto('of Fire Extinguisher'),
      limit: full('adding Fire Extinguisher photo (Safety Measures)'),
      viewed: { ...VIEWED, more: 'Additional Fire Extinguisher' },
      ...photographed('subsegment_fire_extinguisher', 'fire_extinguisher'),
    },
    conesInFront: {
      ...cones('front', 'Front', 'Traffic Cone'),
      ...photographed('subsegment_traffic_control_front', 'traffic_cone'),
    },
    conesInTheMiddle: {
      ...cones('middle', 'Middle', 'Traffic Cone (Middle)'),
      ...photographed('subsegment_traffic_control_middle', 'traffic_cone'),
    },
    conesBehind: {
      ...cones('behind', 'Behind', 'Traffic Cone (Behind)'),
      ...photographed('subsegment_traffic_control_back', 'traffic_cone'),
    },
    otherMeasures: {
      kind: 'others',
      label: 'Add Others Safety Measures',
      most: 3,
      title: 'Others Safety Measures',
      limit: full('adding more Safety Measures'),
      unnamed: 'No Safety Measures Name.',
      keepsName: true,
      viewed: { ...VIEWED, label: 'Additional Safety Measures' },
      stored: { others: 'subsegment_additional_safety_measures' },
    },
  },
);

/** What the Requestor certifies about the team's equipment. */
export const INSPECTED =
  'Work equipment has been inspected and meets the requirements set by Kavrena Berhad.';

/**
 * Has no leading slash, so the browser resolves it against the page's base address.
 */
export const SSKA_PICTURE = 'assets/sska.svg';

/**
 * `checklist` is the key under which the equipment dialog finds its title, button and picture. The
 * item is stored as a date in `at`, with no photo fields, and has no `missing` text, so `gapIn`
 * reports no missing photo for it.
 */
export const EQUIPMENT_CHECKLIST = segment(
  {
    key: 'form_segment_miscellaneous',
    title: 'Senarai Semakan Peralatan Untuk Kerja Awam (SSKA)',
  },
  {
    equipmentChecklist: {
      kind: 'tick',
      label: 'SSKA Confirmation',
      checklist: 'SSKA',
      title: 'SSKA',
      viewed: { ticked: 'Yes' },
      stored: { at: 'SSKA_approve_date' },
    },
  },
);
