/*
 * Builds the sections of a filled-in high-risk form and the forms that ask for a change to a
 * permit. The sections list unused items too, so small helpers fill in the unticked and photoless
 * ones, and only what is in use is written out. Photos are drawn by `picture`, so building a
 * section with photos also stores files in the world. Project details and recognition results come
 * from the confined-space forms.
 */
import type { ChangeForm } from '../permits/permit.ts';
import type { World } from '../world.ts';
import { OLD_HOST, picture, projectDetails, recognised } from './confined-space-forms.ts';

// The contents of the demo's high-risk forms: welding on a tower beside a road, with a lorry crane.

export function highRiskProject(world: World) {
  // Takes over the confined-space project and adds what is particular to high-risk work. The
  // duration is in seconds, unlike the milliseconds of the dates: eight hours are 28,800.
  return {
    ...projectDetails(),
    additional_documents_image_url: { document_image_url: picture(world, 'Permission letter', OLD_HOST) },
    additional_input_text: { input_text: 'test input text saja' },
    estimated_working_duration_seconds: 8 * 3600,
  };
}

/** Only for work near high voltage. */
export function safeDistance() {
  // The orientation is stored under two keys, `installationType` and `type`; the second is copied
  // from the first, so they can't drift apart.
  const distance = { installationType: 'Horizontal', distance: 4.57, unit: 'meter', disabled: false };
  return {
    safe: {
      infrastructure_type: 'Non-insulated Overhead Cable & Electric Cable',
      voltage_level: 'High voltage 11000V and above',
      infra_category: 'Infra KQ',
      cable_installation_type: 'Concrete Pole',
      distance_list: [{ ...distance, type: distance.installationType }],
    },
    not_safe: {},
  };
}

/** The safeguards that are used if the site is too close to high voltage. */
export function otherSafeguards(world: World) {
  // The counterpart of `safeDistance`: there `safe` is filled and `not_safe` is empty, here it is
  // the other way round. Both keys are present in either case.
  return {
    safe: {},
    not_safe: {
      approval_letter: picture(world, 'Approval letter'),
      supervision: { staff_id: 'TN-20417', contact_number: '0123456789' },
      cable_shutdown: {},
      others: [picture(world, 'Shutdown notice')],
    },
  };
}

/** The forms contain every item, including those that aren't ticked or have no photo. */
const unticked = (...items: string[]) => Object.fromEntries(items.map((item) => [`${item}_selected`, false]));
/**
 * `withoutPhoto('line_hood')` gives `{ line_hood_image_url: '' }`, just as `unticked('gondola')`
 * gives `{ gondola_selected: false }`. The names passed in become parts of keys, so their spelling
 * has to be kept exactly.
 */
const withoutPhoto = (...items: string[]) =>
  Object.fromEntries(items.map((item) => [`${item}_image_url`, '']));

/**
 * One item is ticked in each of three segments: the tower, the welding and the lorry crane, each
 * with its photos. The electrical and digging segments have nothing ticked but still list their
 * items. An item that gets ticked must also leave the `unticked` list, or the order of the two
 * decides which value wins.
 */
export function highRiskWork(world: World) {
  // Four machines share this one object, so it must not be changed in place: a change for one
  // would show in all four.
  const idleMachine = { PMA_number: '', expiry_date: '', PMA_image_url: '' };
  return {
    form_segment_work_at_height: {
      ...unticked('cable_gantry', 'flat_rooftop', 'vertical_ladder', 'abseilling_work', 'cable_racking'),
      ...unticked('parameter_deck', 'scaffold_two_plus_frame'),
      tower_selected: true,
      fullbody_harness_image_url: picture(world, 'Harness'),
      subsegment_tower: {
        checklist_of_tower_work: true,
        declaration_of_health: true,
        climber_face_images: [photo(world, 'Climber')],
        tower_perimeter_image_url: picture(world, 'Tower perimeter', OLD_HOST),
        nearby_highpower_UHF_VHF_antenna: false,
        KQ_broadcast_media_approval_document_image_url: '',
      },
    },
    form_segment_electrical_work: {
      ...withoutPhoto('electrical_rubber_glove_class_1', 'electrical_rubber_glove_class_2'),
      ...withoutPhoto('electrical_insulated_safety_shoes', 'safety_glasses', 'arc_flash_suit'),
      ...withoutPhoto('line_hood', 'high_voltage_stick'),
      electrical_insulated_safety_shoes_image_recognition: [],
      subsegment_system_type: { LV_live: false, LV_dead: false, HV_live: false, HV_dead: false },
    },
    form_segment_digging_trenching: {
      ...unticked('digging_less_one_and_half_meter', 'digging_more_one_and_half_meter'),
      ...unticked('unstable_pace_structure'),
      ...withoutPhoto('digging_more_one_and_half_meter', 'unstable_pace_structure'),
    },
    form_segment_hot_work: {
      ...unticked('grinding', 'oxy_acetylyne_cuting', 'heat_shrink', 'torch_of_membrane', 'brazing'),
      ...unticked('exhothermic'),
      welding_selected: true,
      hot_work_tools_image_url: picture(world, 'Welding set'),
      portable_fire_extinguisher_image_url: picture(world, 'Fire extinguisher'),
      portable_fire_extinguisher_image_recognition: recognised('fire_extinguisher'),
      sub_segment_others: [],
    },
    form_segment_machinery: {
      ...unticked('mobile_crane', 'skylift_crane', 'gondola', 'electric_hoist', 'scissor_lifter'),
      ...unticked('backhoe_excavator'),
      lorry_crane_selected: true,
      subsegment_mobile_crane: idleMachine,
      subsegment_skylift: idleMachine,
      subsegment_lorry_crane: {
        PMA_number: 'PMA-55012',
        expiry_date: world.now() + 200 * 86_400_000,
        PMA_image_url: picture(world, 'Crane certificate'),
      },
      subsegment_gondola: idleMachine,
      subsegment_electric_hoist: idleMachine,
      sub_segment_others: [{ ...photo(world, 'Generator'), name: 'Generator' }],
    },
  };
}

/**
 * Gives each piece of equipment an entry of the same shape, with or without a photo, so a piece
 * that isn't there has an empty address rather than no entry.
 */
export function highRiskEquipment(world: World) {
  // Each call draws and stores a new picture, so the result belongs to a single entry.
  const worn = (name: string) => ({ image_url: picture(world, name), additional_images: [] });
  // Shared by the three pieces that aren't there, including its list of additional images; adding
  // to that list would change all three.
  const missing = { image_url: '', additional_images: [] };
  // Without a `grade`, undefined is passed on, and the default of `recognised` takes effect: the
  // cones in front count as "Recognised", those beside as "Probably".
  const cones = (name: string, grade?: string) => ({
    ...worn(name),
    image_recognition: recognised('traffic_cone', grade),
  });
  // Where an entry adds to `worn`, the spread comes first. For the vest this matters, because its
  // own `additional_images` has to replace the empty list from the spread.
  return {
    form_segment_PPE: {
      subsegment_respiratory_protection: missing,
      subsegment_hand_protection: worn('Gloves'),
      subsegment_head_protection: { ...worn('Helmet'), image_recognition: recognised('safety_helmet') },
      subsegment_foot_protection: {
        ...worn('Boots'),
        image_recognition: recognised('safety_boot', 'Almost'),
      },
      subsegment_face_protection: worn('Face shield'),
      subsegment_reflective_vest: { ...worn('Vest'), additional_images: [photo(world, 'Vest from behind')] },
      subsegment_additional_ppe: [],
    },
    form_segment_safety_measures: {
      declaration_of_ladder_is_secure: true,
      subsegment_spot_flood_light: missing,
      subsegment_ventilator: missing,
      subsegment_fire_extinguisher: {
        ...worn('Fire extinguisher'),
        image_recognition: recognised('fire_extinguisher'),
      },
      subsegment_traffic_control_front: cones('Cones in front'),
      subsegment_traffic_control_middle: cones('Cones beside', 'Probably'),
      subsegment_traffic_control_back: cones('Cones behind'),
      subsegment_additional_safety_measures: [],
    },
    form_segment_miscellaneous: { SSKA_approve_date: world.now() },
  };
}

/** Adds a member, removes another, and adds grinding to the work. */
export function changeForms(world: World): ChangeForm[] {
  // The removed member is the one with an account in `fieldTeam`, and the added one isn't in that
  // team yet, so both changes make a difference to it. Grinding is likewise unticked in
  // `highRiskWork`. The third form sends only the hot-work segment, not the whole set of work
  // types.
  return [
    {
      permit_change_form_type: 1,
      team_member_type: 1,
      team_member_id: 'person-devi',
      team_member_image_url: picture(world, 'Devi'),
    },
    { permit_change_form_type: 2, team_member_type: 1, team_member_id: 'person-jamal' },
    {
      permit_change_form_type: 4,
      permit_form_work_type_high_risk: {
        form_segment_hot_work: {
          grinding_selected: true,
          hot_work_tools_image_url: picture(world, 'Grinder'),
          portable_fire_extinguisher_image_url: picture(world, 'Fire extinguisher'),
          portable_fire_extinguisher_image_recognition: recognised('fire_extinguisher', 'Probably'),
          sub_segment_others: [],
        },
      },
    },
  ];
}

/**
 * The shape of a photo inside a list, where address and status go together. The generator among
 * the machinery uses it too and adds its name.
 */
function photo(world: World, name: string) {
  return { image_url: picture(world, name), status: true };
}
