import { randomUUID } from 'node:crypto';
import { type Subject, byId, formOf, open } from './api.ts';

/** A permit that was made without a network, as the phone sends it later. */
export interface OfflinePermit {
  _id: string;
  /** What its photos show, in the order in which they came. */
  photos: string[];
}

export const offlineUploads: Subject = (api, world) => {
  api.post('/offline-zuvo/permit', open, (request) => {
    const permit = { ...(request.body as object), _id: randomUUID(), photos: [] };
    world.offlinePermits.push(permit);
    return permit;
  });
  api.post('/offline-zuvo/attachment', open, (request) => {
    const { parts, fields } = formOf(request);
    const { photos } = byId(world.offlinePermits, fields['permit_id'], 'Permit');
    photos.push(...parts.filter((part) => 'fileName' in part).map(({ part }) => part));
    return null;
  });
};
