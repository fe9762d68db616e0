import { randomUUID } from 'node:crypto';
import { type Subject, byId, formOf, open } from './api.ts';

/** A permit that was made without a network, as the phone sent it later. */
export interface OfflinePermit {
  _id: string;
  record: Record<string, unknown>;
  /** In the order in which they came. */
  photos: OfflinePhoto[];
}

interface OfflinePhoto {
  /** What it shows. */
  group: string;
  name: string;
  bytes: Buffer;
}

/** Whoever sends the same permit twice has two: nothing in it tells the server that it is the same. */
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
      // A photo is a file with a name: sent again, it is still one.
      const known = photos.findIndex((photo) => photo.group === group && photo.name === name);
      photos.splice(known < 0 ? photos.length : known, 1, { group, name, bytes });
    }
    return null;
  });
};
