import type { CertifiedWork } from './certificates';
import type { HighRiskWork } from './high-risk-work';

/**
 * How an item is answered:
 * - `tick`: a box, and photos where the record keeps some
 * - `photo`: photos without a box, due while ticked work calls for them
 * - `machine`: a box, and the number, expiry and photo of its PMA certificate
 * - `declaration`: a box that must be ticked while the item around it is
 * - `question`: yes or no
 * - `others`: further items, each named by the user and with a photo
 */
export type Kind = 'tick' | 'photo' | 'machine' | 'declaration' | 'question' | 'others';

/** What the server can recognise, and how it is called where the server gives no name. */
export const OBJECTS = {
  safety_helmet: 'Safety Helmet',
  safety_boot: 'Safety Shoes',
  fire_extinguisher: 'Fire Extinguisher',
  traffic_cone: 'Traffic Cone',
};

/** One row of the form and of the record view. */
export interface ItemFacts {
  kind: Kind;
  label: string;
  /** A second, smaller line of the label. */
  note?: string;
  /** Stands above this item and those that follow. */
  heading?: string;
  /** Stands below the label while the item is ticked. */
  statement?: string;
  /** There only while this other item is ticked, or answered with yes. */
  within?: 'tower' | 'antenna' | 'ladder';
  /** The checklist that opens with the tick and has to be agreed to. */
  checklist?: 'SSKM' | 'SSKA';
  /** What somebody in the team has to be certified for. */
  certificate?: CertifiedWork;
  /** What the server is to recognise on its photo. Further photos are never checked. */
  object?: keyof typeof OBJECTS;
  /** Its photo is of a paper: that has to be read. */
  isPaper?: true;
  /** Unticked, it keeps its photos, which are even sent; or no more than its further ones. */
  keeps?: true | 'more';
  /** Sent only while it applies. */
  sentWhenDue?: true;

  /** Its number has no letters. */
  digits?: true;

  /** How many further photos or named items there may be. */
  most?: number;
  /** The button that adds a further photo, if it isn't "Add more photo". */
  more?: string;
  /** Over the enlarged photo, if it isn't the label. */
  title?: string;

  /** Told while its photo can't be taken yet: first its team has to declare that it is fit for the work. */
  photoLock?: string;
  /** Told when the item lacks what "Next" needs, */
  missing?: string;
  /** when there can't be more photos or named items, */
  limit?: string;
  /** and when a further item has no name. */
  unnamed?: string;

  /** The record view's own words, where they aren't those above. */
  viewed?: { label?: string; more?: string; title?: string; ticked?: string };

  stored: Stored;
}

/** Where the segment of the record keeps each part of an item. A dot leads into a subsegment. */
export interface Stored {
  ticked?: string;
  /** When it was ticked. */
  at?: string;
  photo?: string;
  /** What was recognised on the photo. */
  found?: string;
  /** Further photos, or all of them where none is the main one. */
  photos?: string;
  others?: string;
  number?: string;
  expiry?: string;
}

/** A category of work, or a card of equipment. */
export interface SegmentFacts<Id extends string = string> {
  key: keyof HighRiskWork;
  title: string;
  /** As a refused "Next" calls it. */
  tab?: string;
  /** One further item that the user named lets the others lack their photos. */
  othersSuffice?: true;
  items: (ItemFacts & { id: Id })[];
}

export function segment<Id extends string>(
  facts: Omit<SegmentFacts, 'items'>,
  items: Record<Id, ItemFacts>,
): SegmentFacts<Id> {
  const rows = Object.entries<ItemFacts>(items);
  return { ...facts, items: rows.map(([id, item]) => ({ ...item, id: id as Id })) };
}

export const NO_PHOTO = 'No photo taken. ';
export const noPhoto = (what: string) => `${NO_PHOTO}Please take a photo ${what} to proceed ... `;
export const full = (what: string) => `Sorry, you have already reached the limit for ${what}.`;
