import { full } from './item';
import { type Item, type ItemId, PAGES } from './items';

/**
 * What differs between the screens around the form. About whom they ask for a certificate differs too: the permit or
 * the change request; the form asks, its screen knows the call.
 */
export interface Host {
  /** Whether "Next" goes on without any work or equipment. */
  mayAddNothing?: true;
  /** Told when each of the five categories lacks something. */
  allIncomplete: string;
  items?: { [Id in ItemId]?: Pick<Item, 'limit'> };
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
  },
} satisfies Record<string, Host>;

/** An item in the words of this host. */
export function itemFor(host: Host, item: Item): Item {
  return { ...item, ...host.items?.[item.id] };
}
