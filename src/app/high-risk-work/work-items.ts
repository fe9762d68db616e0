/*
 * Describes the items of the high-risk work form as plain data, one constant per segment. An
 * item's property name is its id in the entered form, `stored` gives its paths in the server's
 * record, and the other fields hold texts and conditions for the pages that show it. `tick` and
 * `machine` build the items that differ just in label and paths; an item that needs more spreads
 * their result or is written out in full. The constants are built once, when the module loads, so
 * both helpers have to stand above the segments that call them.
 */
import { type ItemFacts, full, noPhoto, segment } from './item';

// The five categories of work, as the form shows them. The misspelt names are the server's: don't correct them.

const tick = (label: string, ticked: string): ItemFacts => ({ kind: 'tick', label, stored: { ticked } });

/**
 * `within` names the item that another one belongs to, and this can nest: `antennaApproval` is
 * within `antenna`, which is within `tower`. Whoever renames one of those two keys has to change
 * the `within` that refers to it. The tower's own tick is stored at the top as `tower_selected`,
 * but its photo and what is within it lie under `subsegment_tower`. `healthDeclaration` has a path
 * `photos` for up to 12 of them, where other items have a single `photo`. `harness` has no path
 * for a tick: the record holds just its photo.
 */
export const WORK_AT_HEIGHT = segment(
  { key: 'form_segment_work_at_height', title: 'Work at Height' },
  {
    tower: {
      kind: 'tick',
      label: 'Tower (Working Perimeter)',
      statement: '* There are employees who have a Work at Height (WAH) certificate.',
      certificate: 'TOWER_SUBWORKTYPE',
      title: 'Tower',
      photoLock: 'Please comply with Tower Checklist and Health Declaration before proceeding ...',
      missing: noPhoto('for tower working perimeter (WAH)'),
      viewed: { title: 'Tower Working Perimeter' },
      stored: { ticked: 'tower_selected', photo: 'subsegment_tower.tower_perimeter_image_url' },
    },
    towerChecklist: {
      kind: 'declaration',
      within: 'tower',
      label: 'Senarai Semakan Peralatan Bagi Kerja di Menara (SSKM)',
      checklist: 'SSKM',
      missing: 'Please read and comply Tower Checklist for tower working perimeter (WAH) to proceed ... ',
      viewed: { label: 'SSKM', ticked: 'Comply' },
      stored: { ticked: 'subsegment_tower.checklist_of_tower_work' },
    },
    healthDeclaration: {
      kind: 'tick',
      within: 'tower',
      label: 'Health Declaration',
      statement: 'I hereby declare that all the workers working on this tower are healthy.',
      keeps: true,
      most: 12,
      more: 'Qualified healthy workers photo (required)',
      title: 'Worker Photo',
      missing: noPhoto('for qualified worker  (WAH)'),
      limit: full('adding a worker at this tower'),
      viewed: {
        more: 'Qualified healthy worker(s) Photo',
        title: 'Qualified Healthy Worker',
        ticked: 'Yes',
      },
      stored: {
        ticked: 'subsegment_tower.declaration_of_health',
        photos: 'subsegment_tower.climber_face_images',
      },
    },
    antenna: {
      kind: 'question',
      within: 'tower',
      label: 'Work nearby high power UHF/VHF antenna?',
      sentWhenDue: true,
      missing: 'Please answer whether a high power UHF/VHF antenna is nearby (WAH) to proceed ... ',
      viewed: { ticked: 'Yes' },
      stored: { ticked: 'subsegment_tower.nearby_highpower_UHF_VHF_antenna' },
    },
    antennaApproval: {
      kind: 'photo',
      within: 'antenna',
      label: 'Approval from VI Devizeriv Uruvu',
      sentWhenDue: true,
      isPaper: true,
      title: 'Approval Document',
      missing: noPhoto('for tower approval document  (WAH)'),
      viewed: { title: 'KQ Broadband Media Approval' },
      stored: { photo: 'subsegment_tower.KQ_broadcast_media_approval_document_image_url' },
    },
    cableGantry: tick('Cable Gantry', 'cable_gantry_selected'),
    flatRooftop: tick('Flat Rooftop', 'flat_rooftop_selected'),
    verticalLadder: tick('Vertical Ladder', 'vertical_ladder_selected'),
    abseiling: tick('Abseilling Work', 'abseilling_work_selected'),
    cableRacking: tick('Cable Racking', 'cable_racking_selected'),
    parameterDeck: tick('Parameter Deck', 'parameter_deck_selected'),
    scaffold: {
      ...tick('Scaffold > 2 Frames', 'scaffold_two_plus_frame_selected'),
      certificate: 'SCAFFOLD_SUBWORKTYPE',
    },
    harness: {
      kind: 'tick',
      heading: 'Personal Protective Equipment (PPE)',
      label: 'Full Body Harness',
      missing: noPhoto('for Full Body Harness (WAH)'),
      stored: { photo: 'fullbody_harness_image_url' },
    },
  },
);

/**
 * The four voltage ticks share the object `subsegment_system_type` and differ in its last field,
 * for example `HV_live`. The protective equipment below them has no `ticked` path, so an address
 * in the photo field is what the record keeps. Both gloves have the same label: the note tells
 * them apart in the form, and a longer label with the class does so when viewed. `insulatedShoes`
 * names an `object` and has a second path, `found`, for the image recognition.
 */
export const ELECTRICAL_WORK = segment(
  { key: 'form_segment_electrical_work', title: 'Electrical Work' },
  {
    highTensionLive: tick('High Tension (Live)', 'subsegment_system_type.HV_live'),
    highTensionDead: tick('High Tension (Dead)', 'subsegment_system_type.HV_dead'),
    lowVoltageLive: tick('Low Voltage (Live)', 'subsegment_system_type.LV_live'),
    lowVoltageDead: tick('Low Voltage (Dead)', 'subsegment_system_type.LV_dead'),
    gloveClass0: {
      kind: 'photo',
      heading: 'Personal Protective Equipment',
      label: 'Electrical Rubber Glove',
      note: '( Class 0, working up to 1000V AC )',
      title: 'Rubber Glove (Class 0)',
      missing: noPhoto('of Electrical Rubber Glove ( Class 0 )'),
      viewed: {
        label: 'Electrical Rubber Glove (Class 0, working up to 1000V AC)',
        title: 'Rubber Glove Class 0',
      },
      // The record has no other place for it.
      stored: { photo: 'electrical_rubber_glove_class_1_image_url' },
    },
    gloveClass2: {
      kind: 'photo',
      label: 'Electrical Rubber Glove',
      note: '( Class 2, working up to 17,000V AC )',
      title: 'Rubber Glove (Class 2)',
      missing: noPhoto('of Electrical Rubber Glove ( Class 2 )'),
      viewed: {
        label: 'Electrical Rubber Glove (Class 2, working up to 17,000V AC)',
        title: 'Rubber Glove Class 2',
      },
      stored: { photo: 'electrical_rubber_glove_class_2_image_url' },
    },
    insulatedShoes: {
      kind: 'photo',
      label: 'Electrical Insulated Safety Shoes',
      object: 'safety_boot',
      title: 'Safety Shoes',
      missing: noPhoto('of Safety Shoes'),
      viewed: {
        label: 'Electrical insulated Safety Shoes',
        title: 'Electrical Insulated Safety Shoes',
      },
      stored: {
        photo: 'electrical_insulated_safety_shoes_image_url',
        found: 'electrical_insulated_safety_shoes_image_recognition',
      },
    },
    spectacle: {
      kind: 'photo',
      label: 'Safety Spectacle',
      missing: noPhoto('of Safety Spectacle'),
      stored: { photo: 'safety_glasses_image_url' },
    },
    arcFlashSuit: {
      kind: 'photo',
      label: 'Arc Flash Suit',
      missing: noPhoto('of Arc Flash Suit'),
      stored: { photo: 'arc_flash_suit_image_url' },
    },
    lineHood: {
      kind: 'photo',
      label: 'Line Hood',
      note: '( If necessary for working conditions in potential head injury )',
      missing: noPhoto('of Line Hood'),
      stored: { photo: 'line_hood_image_url' },
    },
    highVoltageStick: {
      kind: 'photo',
      label: 'High Voltage Stick',
      note: '( For HT data retrieval work )',
      missing: noPhoto('of High Voltage Stick'),
      stored: { photo: 'high_voltage_stick_image_url' },
    },
  },
);

/**
 * The one segment with a `tab`, a title without the spaces around the slash. `shallowDigging` has
 * a path for the tick alone, while `deepDigging` and `unstableStructure` have a second path for a
 * photo, and a message for when it is missing. So digging 1 meter deep belongs in
 * `digging_less_one_and_half_meter_selected`, and 2 meters in
 * `digging_more_one_and_half_meter_selected` with the image address beside it.
 */
export const DIGGING = segment(
  { key: 'form_segment_digging_trenching', title: 'Digging / Trenching', tab: 'Digging/Trenching' },
  {
    shallowDigging: tick('Digging < 1.5 meters', 'digging_less_one_and_half_meter_selected'),
    deepDigging: {
      kind: 'tick',
      label: 'Digging > 1.5 meters',
      keeps: true,
      title: 'Digging & Trenching Photo',
      missing: noPhoto('of digging > 1.5 meters'),
      viewed: { title: 'Digging > 1.5 Meters' },
      stored: {
        ticked: 'digging_more_one_and_half_meter_selected',
        photo: 'digging_more_one_and_half_meter_image_url',
      },
    },
    unstableStructure: {
      kind: 'tick',
      label: 'Unstable Pace Structure',
      keeps: true,
      title: 'Unstable Pace Structure Photo',
      missing: noPhoto('of unstable pace structure'),
      viewed: { label: 'Unstable pace structure', title: 'Unstable pace structure' },
      stored: { ticked: 'unstable_pace_structure_selected', photo: 'unstable_pace_structure_image_url' },
    },
  },
);

/**
 * Seven plain ticks come first, then a list that the user fills, then two photos that belong to
 * the hot work as a whole and not to one tick. `otherHotWork` takes up to 3 entries and has a
 * message for one without a name. Its path `sub_segment_others` occurs in the machinery segment
 * too, so a path is unique only together with the segment's key. The change stories enter a photo
 * under the id `hotWorkExtinguisher`, so renaming that property affects them.
 */
export const HOT_WORK = segment(
  { key: 'form_segment_hot_work', title: 'Hot Work' },
  {
    welding: tick('Welding', 'welding_selected'),
    grinding: tick('Grinding', 'grinding_selected'),
    oxyAcetyleneCutting: tick('Oxy Acetylene Cutting', 'oxy_acetylyne_cuting_selected'),
    heatShrink: tick('Heat Shrink', 'heat_shrink_selected'),
    torchOnMembrane: tick('Torch on Membrane', 'torch_of_membrane_selected'),
    brazing: tick('Brazing', 'brazing_selected'),
    exothermic: tick('Exhothermic', 'exhothermic_selected'),
    otherHotWork: {
      kind: 'others',
      label: 'Add more Hot Work',
      most: 3,
      title: 'Others Hot Work',
      limit: full('adding more Hot Work Photo'),
      unnamed: 'No Hot Work name.',
      viewed: { title: 'Others Hotwork' },
      stored: { others: 'sub_segment_others' },
    },
    hotWorkTools: {
      kind: 'photo',
      heading: 'Selected Hot Work Tools Photo',
      label: 'Selected Hot Work Tools',
      sentWhenDue: true,
      title: 'All Selected Hot Work Tools',
      missing: noPhoto('of Hot Work Selected Tools'),
      viewed: { label: 'Hot Work Tools', title: 'Hot work tools' },
      stored: { photo: 'hot_work_tools_image_url' },
    },
    hotWorkExtinguisher: {
      kind: 'photo',
      heading: '**Compulsory Tool',
      label: 'Portable Fire Extinguisher',
      object: 'fire_extinguisher',
      sentWhenDue: true,
      missing: noPhoto('of Portable Fire Extinguisher Hot Work'),
      stored: {
        photo: 'portable_fire_extinguisher_image_url',
        found: 'portable_fire_extinguisher_image_recognition',
      },
    },
  },
);

/**
 * Builds a machine with a PMA document: its tick lies at the top of the segment, its number,
 * expiry date and photo under the prefix `details`. Both are passed in because neither can be
 * derived from the other: the skylift has `skylift_crane_selected`, but `subsegment_skylift`. The
 * viewed title drops " (winch)" with its leading space, so "Electric Hoist (winch)" gives
 * "Electric Hoist - PMA", while "Gondola" stays whole and gives "Gondola - PMA".
 */
const machine = (label: string, ticked: string, details: string): ItemFacts => ({
  kind: 'machine',
  label,
  isPaper: true,
  title: 'PMA Image',
  viewed: { title: `${label.replace(' (winch)', '')} - PMA` },
  stored: {
    ticked,
    number: `${details}.PMA_number`,
    expiry: `${details}.expiry_date`,
    photo: `${details}.PMA_image_url`,
  },
});

/**
 * Five items come from `machine`; the scissor lifter and the backhoe are ticks without a document.
 * `mobileCrane` spreads the result into a new object to add its `certificate`, as `scaffold` does
 * with a tick. The eligibility check sends such a code to the server as `role_name`, so its
 * spelling matters. `otherMachinery` isn't built by the helper and therefore sets `isPaper`
 * itself, which `otherHotWork` leaves out.
 */
export const MACHINERY = segment(
  { key: 'form_segment_machinery', title: 'Machinery' },
  {
    mobileCrane: {
      ...machine('Mobile Crane', 'mobile_crane_selected', 'subsegment_mobile_crane'),
      certificate: 'MOBILECRANE_SUBWORKTYPE',
    },
    skylift: machine('Skylift', 'skylift_crane_selected', 'subsegment_skylift'),
    lorryCrane: machine('Lorry Crane', 'lorry_crane_selected', 'subsegment_lorry_crane'),
    gondola: machine('Gondola', 'gondola_selected', 'subsegment_gondola'),
    electricHoist: machine('Electric Hoist (winch)', 'electric_hoist_selected', 'subsegment_electric_hoist'),
    scissorLifter: tick('Scissor Lifter', 'scissor_lifter_selected'),
    backhoe: tick('Backhoe / Excavator', 'backhoe_excavator_selected'),
    otherMachinery: {
      kind: 'others',
      label: 'Add more Machinery',
      most: 3,
      isPaper: true,
      title: 'Others Machinery',
      limit: full('adding more Machinery'),
      unnamed: 'No machinery name.',
      viewed: { title: 'Other Machinery - PMA' },
      stored: { others: 'sub_segment_others' },
    },
  },
);
