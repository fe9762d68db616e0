/*
 * Checks that photosOf finds the photos of a permit, names their groups and keeps their order. The
 * first two tests use fixtures whose callback supplies the path for each group, so a path can be
 * traced back to its place. The last one fills in a photo wherever the form can hold one, runs it
 * through workToKeep and searches the result as text, so that the expected photos don't depend on
 * the table behind photosOf.
 */
import { expect, test } from 'vitest';
import { capturedConfinedSpace, capturedHighRisk } from '../../testing/offline-permits';
import { ITEMS, PAGES, type PageId } from '../high-risk-work/items';
import { workToKeep } from '../high-risk-work/offline';
import type { WorkForm } from '../high-risk-work/work-form';
import { photosOf } from './photo-groups';

/** The names under which the server stores photos, in the order in which it receives them. */
const CONFINED_SPACE = `pi_face es_face agt_face sp_face ae_team_members_face_1 ae_team_members_face_2
  ae_team_members_face_3 fire_extinguisher face_respirator team PGD_calibration_expiry_date PGD_accessories first_reading
  second_reading work_tools hygine_tools safety_tools personal_protective traffic_control_front traffic_control_middle
  traffic_control_back`;
/**
 * A name that occurs twice in a row stands for two photos of one list, because the entries of a
 * list share a group.
 */
const HIGH_RISK = `pi_face requester_face supervisor_face team_members_face_1 team_members_face_2 team_members_face_3
  tower_perimeter climber_face fullbody_harness KQ_broadcast_media_approval_document electrical_rubber_glove_class_1
  electrical_rubber_glove_class_2 electrical_insulated_safety_shoes safety_glasses arc_flash_suit line_hood
  high_voltage_stick digging_more_one_and_half_meter unstable_pace_structure hot_work_tools portable_fire_extinguisher
  hot_work_sub_segment_others hot_work_sub_segment_others subsegment_mobile_crane subsegment_skylift
  subsegment_lorry_crane subsegment_gondola subsegment_electric_hoist subsegment_respiratory_protection
  subsegment_respiratory_protection_add subsegment_hand_protection subsegment_hand_protection_add
  subsegment_head_protection subsegment_head_protection_add subsegment_foot_protection subsegment_foot_protection_add
  subsegment_face_protection subsegment_face_protection_add subsegment_reflective_vest subsegment_reflective_vest_add
  machinery_sub_segment_others machinery_sub_segment_others subsegment_additional_ppe subsegment_additional_ppe
  subsegment_spot_flood_light subsegment_spot_flood_light_add subsegment_ventilator subsegment_ventilator_add
  subsegment_fire_extinguisher subsegment_fire_extinguisher_add subsegment_traffic_control_front
  subsegment_traffic_control_front_add subsegment_traffic_control_middle subsegment_traffic_control_middle_add
  subsegment_traffic_control_back subsegment_traffic_control_back_add subsegment_additional_safety_measures
  subsegment_additional_safety_measures not_safe_approval_letter not_safe_others permit_site`;

test.each([
  ['confined-space', capturedConfinedSpace, CONFINED_SPACE],
  ['high-risk', capturedHighRisk, HIGH_RISK],
])('sends each photo of a %s permit under its group, in the fixed order', (_kind, captured, groups) => {
  // Each path contains the name of its group, so a photo filed under a wrong group shows up as a
  // mismatch.
  const photos = photosOf(captured(1, (group) => `file of ${group}`));
  expect(photos).toEqual(groups.split(/\s+/).map((group) => ({ group, path: `file of ${group}` })));
});

test('skips missing sections, team members and photos', () => {
  const permit = capturedHighRisk(1, (group) => (group === 'team_members_face_1' ? 'file' : null));
  // Without a section, the walk along a path ends early with undefined, which photosOf has to drop
  // instead of throwing.
  delete permit.permit_forms.permit_form_work_type_high_risk.form_segment_work_at_height;
  delete permit.permit_forms.permit_form_safety_distance;
  permit.permit_forms.permit_form_team_members!.field_team_members.length = 1;
  expect(photosOf(permit)).toEqual([{ group: 'team_members_face_1', path: 'file' }]);
});

test('includes every photo that can be taken of high-risk work', () => {
  // An item gets every kind of photo at once. What counts below is the part that workToKeep
  // retains.
  const all = Object.keys(ITEMS).map((id) => {
    const photo = { url: `file of ${id}` };
    return [id, { ticked: true, photo, photos: [{ url: `more of ${id}` }], others: [{ name: '', photo }] }];
  });
  const permit = capturedHighRisk(1, () => null);
  const pages = (Object.keys(PAGES) as PageId[]).map((page) =>
    workToKeep(Object.fromEntries(all) as WorkForm, page),
  );
  permit.permit_forms.permit_form_work_type_high_risk = Object.assign({}, ...pages);
  const kept = JSON.stringify(permit).match(/(file|more) of \w+/g)!;
  // Without this, the comparison would also pass if workToKeep retained no photos.
  expect(kept.length).toBeGreaterThan(40);
  // Sorting leaves out the order, which the first test covers, but a photo that is missing or
  // found twice still fails.
  expect(
    photosOf(permit)
      .map(({ path }) => path)
      .toSorted(),
  ).toEqual(kept.toSorted());
});
