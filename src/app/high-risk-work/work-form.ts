import type { UploadResult } from '../photos/photo';
import type { ItemId } from './items';

/**
 * What is entered about a permit's high-risk work, item by item. `{}` is the empty form. It is a plain object, so that
 * `formDraft` can store it. The other files are about:
 *
 * - `items`: the pages with their cards and rows, all texts, and the record's field for each entry
 * - `rules`: what a tick changes, and which items are required or locked
 * - `gaps`: what is missing, and whether "Next" goes on
 * - `certificates`: the work for which a team member has to be certified
 * - `stored-work`: reading the form from the record, writing it back, and merging the changes of two users
 * - `named-rows`: which named item is in which row, although its name and photo change
 * - `hosts`: what differs between a new permit, a correction and a change request
 * - `offline`: what differs for work that is captured without a network
 *
 *     const stored = permit.permit_forms?.permit_form_work_type_high_risk;
 *     const form = tick(readWork(stored), 'welding', true);
 *     blockingIssues(form, 'work', HOSTS.edit); // [{ text: 'No photo taken. …', target: 'hotWorkTools' }, …]
 *     await permits.updateRequestorHRWorkType(permit._id, categoriesToSave(form, stored));
 */
export type WorkForm = { [Id in ItemId]?: Entry } & {
  /** The user has completed the first page of a change request. The items don't show that, because it may stay empty. */
  isBegun?: true;
};

/** What is entered for one item. Its `stored` names the parts that it can have. */
export interface Entry {
  /** For a question, this is the answer, and undefined until there is one. */
  ticked?: boolean;
  /** When it was ticked, for items that are recorded with their time. */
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
