import type { CertifiedWork } from './certificates';
import type { HighRiskWork } from './high-risk-work';

/**
 * How an item is answered:
 * - `tick`: a box, and photos where the record keeps some
 * - `photo`: photos without a box, required by ticked work
 * - `machine`: a box, and the number, expiry and photo of its PMA certificate
 * - `declaration`: a box that must be ticked while the item around it is
 * - `question`: yes or no
 * - `others`: further items, each named by the user and with a photo
 */
export type Kind = 'tick' | 'photo' | 'machine' | 'declaration' | 'question' | 'others';

/** The objects that the server can recognise, and their names on screen if the server returns none. */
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
  /** Shown above this item and those that follow. */
  heading?: string;
  /** Shown below the label while the item is ticked. */
  statement?: string;
  /** The item is only shown while this other one is ticked, or answered with yes. */
  within?: 'tower' | 'antenna' | 'ladder';
  /** The checklist that opens with the tick and has to be agreed to. */
  checklist?: 'SSKM' | 'SSKA';
  /** The work for which a team member has to hold a certificate. */
  certificate?: CertifiedWork;
  /** The object that the server should recognise on the main photo. Further photos are never checked. */
  object?: keyof typeof OBJECTS;
  /** The photo shows a document, which has to stay readable. */
  isPaper?: true;
  /** What stays when the item is unticked: all its entries, whose photos are still sent, or only the further photos (`more`). */
  keeps?: true | 'more';
  /** Only sent while the item applies. */
  sentWhenDue?: true;

  /** The number consists of digits only. */
  digits?: true;

  /** How many further photos or named items there may be. */
  most?: number;
  /** The button that adds a further photo, if it isn't "Add more photo". */
  more?: string;
  /** The title of the enlarged photo, if it isn't the label. */
  title?: string;

  /** Shown while the photo can't be taken yet, because declarations about the team are missing. */
  photoLock?: string;
  /** Shown if something is missing that "Next" requires. */
  missing?: string;
  /** Shown once there can't be more photos or named items. */
  limit?: string;
  /** Shown if a named item has no name yet. */
  unnamed?: string;
  /** The name of a new item is still there after its field was closed and opened again. */
  keepsName?: true;

  /** Texts of the record view, where they differ. */
  viewed?: { label?: string; more?: string; title?: string; ticked?: string };

  stored: Stored;
}

/** The field of the record's segment that holds each part of an item. A dot leads into a subsegment. */
export interface Stored {
  ticked?: string;
  /** When it was ticked. */
  at?: string;
  photo?: string;
  /** The objects that were recognised on the photo. */
  found?: string;
  /** Further photos, or all photos if there is no main one. */
  photos?: string;
  others?: string;
  number?: string;
  expiry?: string;
}

/** A category of work, or a card of equipment. */
export interface SegmentFacts<Id extends string = string> {
  key: keyof HighRiskWork;
  title: string;
  /** The segment's name in the messages of "Next", if it isn't the title. */
  tab?: string;
  /** Once the user has added a named item, the other items don't need their photos. */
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
