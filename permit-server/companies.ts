import { type Subject, byId, ofOwnTenant, open } from './api.ts';
import type { World } from './world.ts';

/** A company that has permits issued, and the project categories that it allows. */
export interface Tenant {
  _id: string;
  name: string;
  contractor_registration_method: string[];
}

export interface Contractor {
  _id: string;
  name: string;
  tenant_id: string;
  phone_number: string;
  is_TP: boolean;
  /** The contractor's entries in the registration systems. */
  contractor_dalvo?: Vendor;
  contractor_rekto?: Vendor;
}

export interface Vendor {
  vendor_name: string;
  vendor_number: string;
}

export interface Order {
  order_number: string;
  category: string;
  /** The contractor that the order belongs to. Without it, every contractor can choose the order. */
  vendor_number?: string;
}

interface OrderQuery {
  category: string;
  search: string;
  limit: string;
  skip: string;
  /** The text "null" if the contractor has no number. */
  vendor_number: string;
}

/** Tenants, their contractors, and the contractors' orders. */
export const companies: Subject = (api, world) => {
  api.get<{ Params: { id: string } }>('/tenants/:id', ({ params }) => [
    byId(world.tenants, params.id, 'Tenant'),
  ]);
  api.get('/tenants/public', open, () => world.tenants);

  api.get<{ Querystring: { contractor_name: string } }>('/contractors/qa', (request) =>
    ofOwnTenant(world.contractors, request)
      .filter(({ name }) => contains(name, request.query.contractor_name))
      .map((contractor) => ({ ...contractor, tenant: byId(world.tenants, contractor.tenant_id, 'Tenant') })),
  );
  api.get<{ Params: { id: string } }>('/contractors/:id', ({ params }) =>
    byId(world.contractors, params.id, 'Contractor'),
  );
  api.get('/contractors/public', open, () =>
    world.contractors.map(({ _id, name, tenant_id }) => ({ _id, name, tenant_id })),
  );
  api.get<{ Querystring: { vendor_name: string } }>('/contractor-dalvo/', ({ query }) =>
    world.vendors.filter(({ vendor_name }) => contains(vendor_name, query.vendor_name)),
  );

  api.get<{ Querystring: OrderQuery }>('/permit/order-numbers', ({ query }) => findOrders(world, query));
};

/** The same orders for test builds, which request them at another address and with a separate token. */
export const testOrders: Subject = (api, world) => {
  api.get<{ Querystring: OrderQuery }>('/test-orders/permit/order-numbers', open, ({ query }) =>
    findOrders(world, query),
  );
};

function findOrders({ orders }: World, query: OrderQuery): Order[] {
  const isAvailable = ({ vendor_number }: Order) =>
    !vendor_number || ['null', vendor_number].includes(query.vendor_number);
  const skip = Number(query.skip);
  return orders
    .filter(({ category }) => category.toLowerCase() === query.category.toLowerCase())
    .filter((order) => isAvailable(order) && contains(order.order_number, query.search))
    .slice(skip, skip + Number(query.limit));
}

function contains(text: string, part: string): boolean {
  return text.toLowerCase().includes(part.toLowerCase());
}
