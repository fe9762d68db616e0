import { randomUUID } from 'node:crypto';
import { type Subject, byId, formOf, open } from './api.ts';

/** A permit that was made offline and uploaded later. */
export interface OfflinePermit {
  _id: string;
  record: Record<string, unknown>;
  /** In the order in which they were first uploaded. */
  photos: OfflinePhoto[];
}

interface OfflinePhoto {
  /** What the photo shows: the name of its form part. */
  group: string;
  name: string;
  bytes: Buffer;
}

/** Uploading a permit isn't idempotent: sent twice, it is stored twice, because it contains nothing that identifies it. */
export const offlineUploads: Subject = (api, world) => {
  api.post('/offline-zuvo/permit', open, (request) => {
    const permit = { _id: randomUUID(), record: request.body as OfflinePermit['record'], photos: [] };
    world.offlinePermits.push(permit);
    return { ...permit.record, _id: permit._id };
  });
  api.post('/offline-zuvo/attachment', open, (request) => {
    const { files, fields } = formOf(request);
    const { photos } = byId(world.offlinePermits, fields['permit_id'], 'Permit');
    for (const { part: group, name, bytes } of files) {
      // A photo is identified by its group and name: uploaded again, it replaces the earlier one.
      const known = photos.findIndex((photo) => photo.group === group && photo.name === name);
      photos.splice(known < 0 ? photos.length : known, 1, { group, name, bytes });
    }
    return null;
  });
};
