import { type ItemFacts, full } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Segment } from './items';
import type { WorkForm } from './work-form';

/**
 * What differs between the screens around the form. About whom they ask for a certificate differs too: the permit or
 * the change request; the form asks, its screen knows the call.
 */
export interface Host {
  /** Whether "Next" goes on without any work or equipment. */
  mayAddNothing?: true;
  /** Told when each of the five categories lacks something. */
  allIncomplete: string;
  items?: { [Id in ItemId]?: Partial<ItemFacts> };
  /** What its screen asks in another way. */
  omits?: Segment['key'];

  // Rules of its own:
  /** Work that calls for no equipment here. */
  unequipped?: ItemId;
  /** What can't be ticked together, beside the two depths of a trench. */
  apart?: [ItemId, ItemId];
  /** Items that the user named count like all others: they are work enough, and stand in for no photo. */
  othersCount?: true;
  /** What goes with an item that is unticked. */
  untick?: (form: WorkForm, id: ItemId) => WorkForm;
}

export const HOSTS = {
  /** A new permit. */
  creation: {
    allIncomplete:
      'High Risk Work Category Uncompleted. Please check and complete High Risk Work Category to proceed ...',
  },
  /** A stored permit that is corrected. */
  edit: {
    allIncomplete: PAGES.work.nothingChosen,
    items: { vest: { limit: full('adding Vest PPE') } },
  },
  /** Work that is added to a running permit. */
  change: {
    mayAddNothing: true,
    allIncomplete: PAGES.work.nothingChosen,
    items: {
      hotWorkTools: { kind: 'tick', keeps: 'more' },
      hotWorkExtinguisher: { kind: 'tick', keeps: 'more' },
      fireExtinguisher: { keeps: 'more' },
    },
  },
} satisfies Record<string, Host>;

/** An item as this host has it. */
export function itemFor({ items }: Host, id: ItemId): Item {
  return items?.[id] ? { ...ITEMS[id], ...items[id] } : ITEMS[id];
}
