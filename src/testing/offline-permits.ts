/*
 * Builds fully filled-in permits of two types, as the phone's offline store holds them, for tests
 * that need every photo field in use. The caller supplies a number and a callback. The number
 * becomes the id and also serves as each filled-in time, while the callback is asked for an
 * address for each photo group as the object is put together. Fixed values fill the remaining
 * fields, so two permits built with the same number and the same answers have equal contents.
 * Parts that both types share come from common constants and small helpers, and the constants'
 * nested objects and arrays are shared between permits, not copied.
 */
import type {
  OfflineConfinedSpacePermit,
  OfflineHighRiskPermit,
  OfflinePersonEntry,
  PhotoPath,
} from '../app/offline-store/offline-permit';

/** The address of the photo of a group; null for none. */
type PhotoOf = (group: string) => PhotoPath;

/**
 * One number yields the id and both times: 7 gives `_id` '7' with `created_at` and `updated_at` 7.
 * Two permits therefore need different numbers to be told apart, and the higher number is also the
 * later permit. `as const` keeps 'approved' and 'tenant-1' as literal types; otherwise they would
 * widen to `string`, which a field limited to certain values rejects.
 */
const begun = (id: number) =>
  ({
    _id: `${id}`,
    permit_status: 'approved',
    created_at: id,
    updated_at: id,
    tenant_id: 'tenant-1',
  }) as const;

/**
 * Spreading this copies only its top level, so every permit points to the same
 * `project_coordinates` object. A test that wants other coordinates has to replace the object,
 * because changing `lat` in place would change it in the other permits too.
 */
const site = {
  project_title: 'LOR-2026-7001',
  project_number: '',
  project_location: 'Selangor',
  project_coordinates: { lat: 3.1, long: 101.7 },
  administrative_division_type: 'STATE',
  administrative_division_id: 'state-selangor',
} as const;

/**
 * The cast gives empty but mutable array types. `as const` would make them readonly, and
 * TypeScript doesn't accept a readonly array where a mutable one is expected. Both arrays are
 * shared by all permits built here, so a comment pushed into one permit would appear in the
 * others; assign a new array instead.
 */
const comments = { review_comment: [], evaluate_comment: [] } as { review_comment: []; evaluate_comment: [] };

/**
 * A function rather than a constant, because the face comes from the caller's callback. Each
 * permit asks for 'pi_face' once and gets its own issuer object.
 */
const issuer = (photo: PhotoOf) => ({
  division_id: 'division-net',
  division_values: [{ division_value_id: 'value-selangor', division_value_name: 'Selangor' }],
  permit_issuer: person('Noraini', photo('pi_face')),
});

/** A complete permit: 21 photos that are sent, and one of the site, which isn't. */
export function capturedConfinedSpace(id: number, photo: PhotoOf): OfflineConfinedSpacePermit {
  // Each group is asked for exactly once, in the order of the properties: 'site' first, then
  // 'pi_face', then the team's faces. A callback that numbers its calls therefore gives stable
  // addresses as long as this order stays. The entrants' places start at 1, so place 2 yields the
  // group 'ae_team_members_face_2' and the name 'Entrant 2'. `form_segment_ae` repeats the same
  // names in the same order, so change both lists together.
  return {
    ...begun(id),
    permit_type: 1,
    permit_type_name: 'Confined Space Permit',
    permit_forms: {
      ...comments,
      permit_site_image_url: photo('site'),
      permit_form_project_details: {
        ...site,
        confined_space_number: '2',
        kq_supervisor: 'Ismail',
        kq_contact_number: '0123456789',
      },
      permit_form_permit_issuer: issuer(photo),
      permit_form_team_members: {
        es: person('Aminah', photo('es_face')),
        agt: person('Farid', photo('agt_face')),
        sp: person('Siti', photo('sp_face')),
        ae_team_members: [1, 2, 3].map((place) =>
          person(`Entrant ${place}`, photo(`ae_team_members_face_${place}`)),
        ),
      },
      permit_form_work_type_confined_space: {
        form_segment_es: {
          welding_selected: true,
          fire_extinguisher_selected: true,
          face_respirator_selected: true,
          fire_extinguisher_image_url: photo('fire_extinguisher'),
          face_respirator_image_url: photo('face_respirator'),
          team_image_url: photo('team'),
        },
        form_segment_agt: {
          PGD_calibration_expiry_date: id,
          PGD_calibration_expiry_date_image_url: photo('PGD_calibration_expiry_date'),
          PGD_accessories_image_url: photo('PGD_accessories'),
          first_reading_image_url: photo('first_reading'),
          second_reading_image_url: photo('second_reading'),
        },
        form_segment_sp: {
          SSKL_approve_date: id,
          input_rajah: 'Rajah 2',
          work_tools_image_url: photo('work_tools'),
          work_tools_image_recognition: [],
          hygine_tools_image_url: photo('hygine_tools'),
          hygine_tools_image_recognition: [],
          safety_tools_image_url: photo('safety_tools'),
          safety_tools_image_recognition: [],
          personal_protective_image_url: photo('personal_protective'),
          personal_protective_image_recognition: [],
          traffic_control_front_image_url: photo('traffic_control_front'),
          traffic_control_front_image_recognition: [],
          traffic_control_middle_image_url: photo('traffic_control_middle'),
          traffic_control_middle_image_recognition: [],
          traffic_control_back_image_url: photo('traffic_control_back'),
          traffic_control_back_image_recognition: [],
        },
        form_segment_ae: [1, 2, 3].map((place) => ({ is_healthy: true, ae_full_name: `Entrant ${place}` })),
      },
    },
  };
}

/** A complete permit: a photo of every group, two where several are possible, and a permission letter, which isn't sent. */
export function capturedHighRisk(id: number, photo: PhotoOf): OfflineHighRiskPermit {
  // Here the callback is asked more than once for some groups: the four lists made by `others`
  // each request their group twice. The two photos under `not_safe` turn null into undefined, so
  // without a photo these fields hold undefined, whereas most other photo fields keep the null. In
  // the machinery segment, each selected machine has its subsegment, and the two that aren't
  // selected have none; keep flag and subsegment in step when changing one.
  return {
    ...begun(id),
    permit_type: 2,
    permit_type_name: 'High Risk Permit',
    permit_hr_category: 2,
    permit_forms: {
      ...comments,
      permit_site_image_url: photo('permit_site'),
      permit_form_project_details: {
        ...site,
        additional_documents_image_url: [{ document_image_url: photo('letter') }],
        additional_input_text: [{}],
        estimated_working_duration_seconds: 3600,
      },
      permit_form_permit_issuer: issuer(photo),
      permit_form_team_members: {
        requester: person('Hafiz', photo('requester_face')),
        supervisor: person('Ismail', photo('supervisor_face')),
        field_team_members: [1, 2, 3].map((place) =>
          person(`Member ${place}`, photo(`team_members_face_${place}`)),
        ),
      },
      permit_form_safety_distance: {
        not_safe: {
          approval_letter: photo('not_safe_approval_letter') ?? undefined,
          supervision: { staff_id: 'T1', contact_number: '012' },
          cable_shutdown: {},
          others: photo('not_safe_others') ?? undefined,
        },
      },
      permit_form_work_type_high_risk: {
        form_segment_work_at_height: {
          tower_selected: true,
          cable_gantry_selected: false,
          flat_rooftop_selected: false,
          vertical_ladder_selected: false,
          abseilling_work_selected: false,
          cable_racking_selected: false,
          parameter_deck_selected: false,
          scaffold_two_plus_frame_selected: false,
          fullbody_harness_image_url: photo('fullbody_harness'),
          subsegment_tower: {
            checklist_of_tower_work: true,
            tower_perimeter_image_url: photo('tower_perimeter'),
            declaration_of_health: true,
            climber_face_images: photo('climber_face'),
            nearby_highpower_UHF_VHF_antenna: true,
            KQ_broadcast_media_approval_document_image_url: photo('KQ_broadcast_media_approval_document'),
          },
        },
        form_segment_electrical_work: {
          subsegment_system_type: { LV_live: true, LV_dead: false, HV_live: true, HV_dead: false },
          electrical_rubber_glove_class_1_image_url: photo('electrical_rubber_glove_class_1'),
          electrical_rubber_glove_class_2_image_url: photo('electrical_rubber_glove_class_2'),
          electrical_insulated_safety_shoes_image_url: photo('electrical_insulated_safety_shoes'),
          safety_glasses_image_url: photo('safety_glasses'),
          arc_flash_suit_image_url: photo('arc_flash_suit'),
          line_hood_image_url: photo('line_hood'),
          high_voltage_stick_image_url: photo('high_voltage_stick'),
        },
        form_segment_digging_trenching: {
          digging_less_one_and_half_meter_selected: false,
          digging_more_one_and_half_meter_selected: true,
          digging_more_one_and_half_meter_image_url: photo('digging_more_one_and_half_meter'),
          digging_more_one_and_half_meter_image_recognition: [],
          unstable_pace_structure_selected: true,
          unstable_pace_structure_image_url: photo('unstable_pace_structure'),
          unstable_pace_structure_image_recognition: [],
        },
        form_segment_hot_work: {
          welding_selected: true,
          grinding_selected: false,
          oxy_acetylyne_cuting_selected: false,
          heat_shrink_selected: false,
          torch_of_membrane_selected: false,
          brazing_selected: false,
          exhothermic_selected: false,
          hot_work_tools_image_url: photo('hot_work_tools'),
          hot_work_tools_image_recognition: [],
          portable_fire_extinguisher_image_url: photo('portable_fire_extinguisher'),
          portable_fire_extinguisher_image_recognition: [],
          sub_segment_others: others(photo, 'hot_work_sub_segment_others'),
        },
        form_segment_machinery: {
          mobile_crane_selected: true,
          subsegment_mobile_crane: machine(photo('subsegment_mobile_crane')),
          skylift_crane_selected: true,
          subsegment_skylift: machine(photo('subsegment_skylift')),
          lorry_crane_selected: true,
          subsegment_lorry_crane: machine(photo('subsegment_lorry_crane')),
          gondola_selected: true,
          subsegment_gondola: machine(photo('subsegment_gondola')),
          electric_hoist_selected: true,
          subsegment_electric_hoist: machine(photo('subsegment_electric_hoist')),
          scissor_lifter_selected: false,
          backhoe_excavator_selected: false,
          sub_segment_others: others(photo, 'machinery_sub_segment_others'),
        },
        form_segment_PPE: {
          subsegment_respiratory_protection: equipment(photo, 'subsegment_respiratory_protection'),
          subsegment_hand_protection: equipment(photo, 'subsegment_hand_protection'),
          subsegment_head_protection: equipment(photo, 'subsegment_head_protection'),
          subsegment_foot_protection: equipment(photo, 'subsegment_foot_protection'),
          subsegment_face_protection: equipment(photo, 'subsegment_face_protection'),
          subsegment_reflective_vest: equipment(photo, 'subsegment_reflective_vest'),
          subsegment_additional_ppe: others(photo, 'subsegment_additional_ppe'),
        },
        form_segment_safety_measures: {
          declaration_of_ladder_is_secure: true,
          subsegment_spot_flood_light: equipment(photo, 'subsegment_spot_flood_light'),
          subsegment_ventilator: equipment(photo, 'subsegment_ventilator'),
          subsegment_fire_extinguisher: equipment(photo, 'subsegment_fire_extinguisher'),
          subsegment_traffic_control_front: equipment(photo, 'subsegment_traffic_control_front'),
          subsegment_traffic_control_middle: equipment(photo, 'subsegment_traffic_control_middle'),
          subsegment_traffic_control_back: equipment(photo, 'subsegment_traffic_control_back'),
          subsegment_additional_safety_measures: others(photo, 'subsegment_additional_safety_measures'),
        },
        form_segment_miscellaneous: { SSKA_approve_date: id },
      },
    },
  };
}

/**
 * Everyone gets the same `ic`, so people can be told apart only by name or face, not by that
 * field. A null photo stays null in the entry.
 */
function person(full_name: string, face_image_url: PhotoPath): OfflinePersonEntry {
  return { full_name, ic: '800101-14-5000', face_image_url };
}

/**
 * The null `expiry_date` is deliberate data: the permit counts as complete here although no
 * machine has this date.
 */
function machine(PMA_image_url: PhotoPath) {
  return { PMA_number: '17', expiry_date: null, PMA_image_url };
}

/**
 * The extra photo has its own group: 'subsegment_ventilator' also asks for
 * 'subsegment_ventilator_add', and does so before the main photo. If the callback returns null for
 * it, the filter leaves an empty list instead of a list containing null, while a null main photo
 * stays in `image_url`.
 */
function equipment(photo: PhotoOf, group: string) {
  const additional_images = [photo(`${group}_add`)].filter((path) => path !== null);
  return { image_url: photo(group), image_recognition: [], additional_images };
}

/** Two entries with a photo, and a third without. */
function others(photo: PhotoOf, group: string) {
  // The group is requested twice on purpose. A callback that returns a new address per call gives
  // two different photos in one group, and one that answers by name alone gives the same address
  // twice. All three entries have the same name, so only their place and photo distinguish them.
  // If the callback returns null, there are still three entries, all without a photo.
  return [photo(group), photo(group), null].map((image_url) => ({
    name: 'Other',
    image_url,
    image_recognition: [],
  }));
}
