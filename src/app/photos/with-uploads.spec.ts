/*
 * Runs drafts through `withUploads` with a single finished upload, and checks what is replaced and
 * what stays as it was.
 */
import { expect, test } from 'vitest';
import { withUploads } from './with-uploads';

/**
 * Also the key of the map below, so a draft's string has to equal it exactly to be replaced.
 */
const LOCAL = '/pending/1798020000000_1.jpg';
const uploaded = {
  url: 'https://zuvo.example/1.jpg',
  objDetection: [{ object: 'cone', label_confidence: 'Almost' }],
};
const uploads = new Map([[LOCAL, uploaded]]);

test.each<[where: string, draft: unknown, latest: unknown]>([
  [
    'in a photo, and keeps its other fields',
    { photos: [{ url: 'other' }, { url: LOCAL, file: LOCAL, isOutdated: true }] },
    { photos: [{ url: 'other' }, { ...uploaded, file: LOCAL, isOutdated: true }] },
  ],
  [
    'in a field of its own, and what was recognised in another one',
    { note: 'mine', cones_image_url: LOCAL, cones_image_recognition: [] },
    { note: 'mine', cones_image_url: uploaded.url, cones_image_recognition: uploaded.objDetection },
  ],
  ['in a list', { team: { others: [LOCAL] } }, { team: { others: [uploaded.url] } }],
  [
    'nowhere if only `file` contains it',
    { photo: { url: uploaded.url, file: LOCAL }, none: null },
    undefined,
  ],
])('replaces the local address of an uploaded photo %s', (_where, draft, latest = draft) => {
  // Where a row gives undefined, the default makes `latest` the draft itself. The identity check
  // then matters, since `toEqual` would also accept an equal copy.
  expect(withUploads(draft, uploads)).toEqual(latest);
  if (latest === draft) expect(withUploads(draft, uploads)).toBe(draft);
});
