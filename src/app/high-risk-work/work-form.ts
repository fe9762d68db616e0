import type { UploadResult } from '../photos/photo';
import type { ItemId } from './items';

/**
 * What is entered about a permit's high-risk work, item by item; `{}` is the empty form. One plain object, so that
 * `entries` can keep it. Whoever shows, checks or saves any part of it finds here:
 *
 * - `items`: the pages, their cards and rows, with every text, and where the record keeps each answer
 * - `rules`: what a tick does, what is due, locked or still missing, and whether "Next" goes on
 * - `certificates`: what somebody in the team has to be certified for
 * - `stored-work`: from the permit's record, and back to it
 * - `hosts`: what differs between a new permit, a correction and a change request
 * - `offline`: what differs for work that is captured without a network
 *
 *     const stored = permit.permit_forms?.permit_form_work_type_high_risk;
 *     const form = tick(readWork(stored), 'welding', true);
 *     refusals(form, 'work', HOSTS.edit); // [{ text: 'No photo taken. …', place: 'hotWorkTools' }, …]
 *     await permits.updateRequestorHRWorkType(permit._id, categoriesToSave(form, stored));
 */
export type WorkForm = { [Id in ItemId]?: Entry } & {
  /** Somebody has been through its first page: where that may stay empty, nothing else tells. */
  isBegun?: true;
};

/** What is entered for one item. Which parts an item has, its `stored` tells. */
export interface Entry {
  /** Of a question: the answer, once there is one. */
  ticked?: boolean;
  /** When it was ticked, for what is confirmed with its time. */
  at?: number;
  photo?: UploadResult;
  photos?: UploadResult[];
  others?: NamedItem[];
  /** The name of a further item that has no photo yet. */
  naming?: string;
  number?: string;
  expiry?: number | null;
}

/** A further item that the user named. */
export interface NamedItem {
  name: string;
  photo?: UploadResult;
}
