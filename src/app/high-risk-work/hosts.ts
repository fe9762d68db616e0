import { type ItemFacts, full } from './item';
import { ITEMS, type Item, type ItemId, PAGES, type Segment } from './items';
import type { WorkForm } from './work-form';

/**
 * What differs between the screens that contain the form. Each also passes `isCertified` to the form, because certificates are
 * checked for a permit or for a change request.
 */
export interface Host {
  /** Whether "Next" goes on without any work or equipment. */
  mayAddNothing?: true;
  /** Shown if something is missing in each of the five categories. */
  allIncomplete: string;
  items?: { [Id in ItemId]?: Partial<ItemFacts> };
  /** The card that the screen replaces with its own. */
  omits?: Segment['key'];

  /** Work that requires no equipment here. */
  unequipped?: ItemId;
  /** Two items that exclude each other, like the two depths of a trench. */
  apart?: [ItemId, ItemId];
  /** Named items count like all others: they are enough for "Next", but don't make up for missing photos. */
  othersCount?: true;
  /** Unticks an item, in place of the default rule. */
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

/** An item with this host's differences. */
export function itemFor({ items }: Host, id: ItemId): Item {
  return items?.[id] ? { ...ITEMS[id], ...items[id] } : ITEMS[id];
}
