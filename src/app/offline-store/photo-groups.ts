/*
 * Turns the nested forms of a permit into a flat list of photos under the server's group names,
 * and gives those groups names for the screen. The table of groups is built once, when the module
 * loads, from the same item lists that describe the forms. photosOf picks the half for the kind of
 * permit and lets a recursive walk fetch the values at each path. The order of the table's keys is
 * the order of the result, so moving an entry changes what is sent first.
 */
import { STAND_BY_PHOTOS } from '../confined-work/stand-by-photos';
import { PROTECTIVE_EQUIPMENT, SAFETY_MEASURES } from '../high-risk-work/equipment-items';
import type { SegmentFacts } from '../high-risk-work/item';
import { DIGGING, ELECTRICAL_WORK, HOT_WORK, MACHINERY } from '../high-risk-work/work-items';
import { ROLE_TITLES } from '../people/role-titles';
import { type OfflinePermitRecord, type PhotoPath, kindOf } from './offline-permit';

/**
 * The prefixes end with a dot, so that the key of a section can follow directly.
 */
const WORK = {
  cs: 'permit_form_work_type_confined_space.',
  hr: 'permit_form_work_type_high_risk.',
};
const TEAM = 'permit_form_team_members.';
const NOT_SAFE = 'permit_form_safety_distance.not_safe.';

/**
 * The server's name for each photo of a permit, in the order in which they are sent, and the path in the permit's forms; "*"
 * stands for every entry of a list. The files of photos without a group aren't sent.
 */
const GROUPS: Record<'cs' | 'hr', Record<string, string>> = {
  cs: {
    pi_face: 'permit_form_permit_issuer.permit_issuer.face_image_url',
    es_face: `${TEAM}es.face_image_url`,
    agt_face: `${TEAM}agt.face_image_url`,
    sp_face: `${TEAM}sp.face_image_url`,
    ...people('ae_team_members', 'ae_team_members'),
    ...photos(`${WORK.cs}form_segment_es`, ['fire_extinguisher', 'face_respirator', 'team']),
    ...photos(`${WORK.cs}form_segment_agt`, [
      'PGD_calibration_expiry_date',
      'PGD_accessories',
      'first_reading',
      'second_reading',
    ]),
    ...photos(
      `${WORK.cs}form_segment_sp`,
      STAND_BY_PHOTOS.map(({ key }) => key),
    ),
  },
  hr: {
    pi_face: 'permit_form_permit_issuer.permit_issuer.face_image_url',
    requester_face: `${TEAM}requester.face_image_url`,
    supervisor_face: `${TEAM}supervisor.face_image_url`,
    ...people('field_team_members', 'team_members'),
    ...photos(`${WORK.hr}form_segment_work_at_height.subsegment_tower`, ['tower_perimeter']),
    climber_face: `${WORK.hr}form_segment_work_at_height.subsegment_tower.climber_face_images`,
    ...photos(`${WORK.hr}form_segment_work_at_height`, ['fullbody_harness']),
    ...photos(`${WORK.hr}form_segment_work_at_height.subsegment_tower`, [
      'KQ_broadcast_media_approval_document',
    ]),
    ...workPhotos(ELECTRICAL_WORK),
    ...workPhotos(DIGGING),
    ...workPhotos(HOT_WORK),
    hot_work_sub_segment_others: `${WORK.hr}form_segment_hot_work.sub_segment_others.*.image_url`,
    ...workPhotos(MACHINERY),
    ...equipment(PROTECTIVE_EQUIPMENT),
    machinery_sub_segment_others: `${WORK.hr}form_segment_machinery.sub_segment_others.*.image_url`,
    subsegment_additional_ppe: `${WORK.hr}form_segment_PPE.subsegment_additional_ppe.*.image_url`,
    ...equipment(SAFETY_MEASURES),
    subsegment_additional_safety_measures: `${WORK.hr}form_segment_safety_measures.subsegment_additional_safety_measures.*.image_url`,
    not_safe_approval_letter: `${NOT_SAFE}approval_letter`,
    not_safe_others: `${NOT_SAFE}others`,
    permit_site: 'permit_site_image_url',
  },
};

/**
 * For example, the section "x" and the name "team" give the entry team: "x.team_image_url".
 */
function photos(section: string, names: string[]): Record<string, string> {
  return Object.fromEntries(names.map((name) => [name, `${section}.${name}_image_url`]));
}

/** The faces of the first three team members. */
function people(team: string, group: string): Record<string, string> {
  // Groups count from 1, but paths from 0: team_members_face_1 leads to
  // field_team_members.0.face_image_url. If the team is smaller, the path finds nothing and the
  // group is left out.
  const places = [0, 1, 2].map((index) => [
    `${group}_face_${index + 1}`,
    `${TEAM}${team}.${index}.face_image_url`,
  ]);
  return Object.fromEntries(places);
}

/** A photo is named after its member in the record, a machine's certificate after the machine. */
function workPhotos({ key, items }: SegmentFacts): Record<string, string> {
  const photos = items.flatMap(({ stored }) => stored.photo ?? []);
  // "subsegment_skylift.PMA_image_url" becomes "subsegment_skylift". The path below keeps the full
  // text, because its dot leads one level deeper into the record.
  const nameOf = (photo: string) => photo.replace(/(\.PMA)?_image_url$/, '');
  return Object.fromEntries(photos.map((photo) => [nameOf(photo), `${WORK.hr}${key}.${photo}`]));
}
/** Each piece of equipment has a main photo, and may have more. */
function equipment({ key, items }: SegmentFacts): Record<string, string> {
  const pieces = items.flatMap(({ stored }) => stored.photo?.replace('.image_url', '') ?? []);
  // The main photo comes right before the additional ones of the same piece, which all share the
  // group with "_add".
  return Object.fromEntries(
    pieces.flatMap((piece) => [
      [piece, `${WORK.hr}${key}.${piece}.image_url`],
      [`${piece}_add`, `${WORK.hr}${key}.${piece}.additional_images.*`],
    ]),
  );
}

export interface GroupedPhoto {
  group: string;
  path: string;
}

/** The photos of a permit, in the order in which they are sent. */
export function photosOf(permit: OfflinePermitRecord): GroupedPhoto[] {
  // A path with "*" can yield several photos of one group. Empty, null or missing values are
  // filtered out, so callers get real paths only.
  return Object.entries(GROUPS[kindOf(permit)]).flatMap(([group, place]) =>
    at(permit.permit_forms, place.split('.'))
      .filter((path): path is NonNullable<PhotoPath> => !!path && typeof path === 'string')
      .map((path) => ({ group, path })),
  );
}

/**
 * Follows one name per call and returns a list, since "*" branches: "others.*.image_url" with two
 * entries gives two values. If something on the way is missing, the list holds that empty value,
 * and the caller has to filter it.
 */
function at(record: unknown, [name, ...rest]: string[]): unknown[] {
  if (!name || !record) return [record];
  const members = record as Record<string, unknown>;
  const inside = name === '*' ? Object.values(members) : [members[name]];
  return inside.flatMap((member) => at(member, rest));
}

/** Names on screen for photos whose group isn't clear enough. */
const NAMES: Record<string, string> = {
  climber_face: 'Climbers',
  PGD_calibration_expiry_date: 'Calibration of the gas detector',
  PGD_accessories: 'Accessories of the gas detector',
  hygine_tools: 'Hygiene tools',
  KQ_broadcast_media_approval_document: 'Approval of the broadcast media',
  digging_more_one_and_half_meter: 'Digging > 1.5 meters',
  unstable_pace_structure: 'Unstable structure',
  hot_work_sub_segment_others: 'Other hot work',
  machinery_sub_segment_others: 'Other machinery',
  not_safe_approval_letter: 'Approval letter',
  not_safe_others: 'Supporting document',
};

export function photoName({ group }: GroupedPhoto): string {
  // Both "team_members_face_2" and "ae_team_members_face_2" give "Team member 2". Without a match,
  // exec returns null and the empty list leaves the number undefined.
  const [, place] = /team_members_face_(\d)$/.exec(group) ?? [];
  if (place) return `Team member ${place}`;
  // Both ends are cut, so "subsegment_hand_protection_add" reads "Hand protection", just like the
  // main photo.
  const words = group.replace(/^subsegment_|_add$/g, '').replaceAll('_', ' ');
  return (
    NAMES[group] ??
    ROLE_TITLES[group.replace('_face', '').toUpperCase()] ??
    words[0].toUpperCase() + words.slice(1)
  );
}
