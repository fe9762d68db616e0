/*
 * Checks that stand-by photos survive the way from a record to the form's photos and back.
 * `photosIn` attaches recognised objects to photos, `photoMembers` writes both back as fields, and
 * `corrected` runs the two in turn, dropping photos in between.
 */
import { expect, test } from 'vitest';
import type { SpSegment } from './confined-space-work';
import { STAND_BY_PHOTOS, photoMembers, photosIn } from './stand-by-photos';

const found = (object: string, label_confidence = 'Recognised') => ({ object, label_confidence });

/**
 * The round trip needs this exact shape. Tools keep all objects with their last photo, here
 * `winch`. Traffic control has one object for each photo in the same order, so `near` owns the
 * `Probably` cone. Protective equipment allows one photo, so its address is a plain text.
 */
const record = {
  work_tools_image_url: ['tripod', 'winch'],
  work_tools_image_recognition: [found('winch'), found('rope')],
  hygine_tools_image_url: ['soap'],
  hygine_tools_image_recognition: [],
  safety_tools_image_url: ['harness'],
  safety_tools_image_recognition: [found('harness')],
  personal_protective_image_url: 'helmet',
  personal_protective_image_recognition: [found('safety_helmet'), found('safety_boot')],
  traffic_control_front_image_url: ['near', 'far'],
  traffic_control_front_image_recognition: [found('traffic_cone', 'Probably'), found('traffic_cone')],
  traffic_control_middle_image_url: ['beside'],
  traffic_control_middle_image_recognition: [found('traffic_cone')],
  traffic_control_back_image_url: ['behind'],
  traffic_control_back_image_recognition: [found('traffic_cone')],
} satisfies SpSegment;

/** What is sent after some photos were removed. */
function corrected(record: SpSegment, ...removed: string[]): SpSegment {
  const families = Object.entries(photosIn(record, STAND_BY_PHOTOS)).map(([key, photos]) => [
    key,
    photos.filter(({ url }) => !removed.includes(url)),
  ]);
  return photoMembers(Object.fromEntries(families));
}

test('leaves a record unchanged when it is opened and sent again', () => {
  expect(corrected(record)).toEqual(record);
});

test('removes the recognised objects with their photo', () => {
  // Without `winch`, `tripod` becomes the last photo and brings no objects, so that list is
  // emptied. Only the first cone leaves with `near`.
  expect(corrected(record, 'winch', 'near')).toEqual({
    ...record,
    work_tools_image_url: ['tripod'],
    work_tools_image_recognition: [],
    traffic_control_front_image_url: ['far'],
    traffic_control_front_image_recognition: [found('traffic_cone')],
  });
});

test('reads an offline record, which has single photos as texts and no recognised objects', () => {
  const offline = { work_tools_image_url: 'tripod', traffic_control_front_image_url: 'near' };
  // Cones get a placeholder object for a photo without one, whereas tools simply get an empty
  // list.
  expect(corrected(offline)).toMatchObject({
    work_tools_image_url: ['tripod'],
    work_tools_image_recognition: [],
    traffic_control_front_image_url: ['near'],
    traffic_control_front_image_recognition: [found('traffic_cone', 'Unrecognised')],
  });
});

test('sends all fields, even if they are empty', () => {
  // The expected names come from `record`, so it has to contain the fields of every family.
  const empty = Object.keys(record).map((name) => [name, name === 'personal_protective_image_url' ? '' : []]);
  expect(photoMembers({})).toEqual(Object.fromEntries(empty));
});
