import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { SETTINGS } from '../core/settings';
import { TenantsService } from './tenants.service';

/** A contractor's entry in a registration system. Both members are null if there is no entry. */
export interface Vendor {
  vendor_name: string | null;
  vendor_number: string | null;
}

/** A contractor with an entry for each registration system, such as `contractor_dalvo`. */
export interface Contractor {
  _id: string;
  name: string;
  [registration: `contractor_${string}`]: Vendor | undefined;
}

interface OrderNumber {
  order_number: string;
}

/** Finds contractors and order numbers in the registration systems. */
@Injectable({ providedIn: 'root' })
export class DalvoService {
  private readonly api = inject(ApiHttpService);
  private readonly tenants = inject(TenantsService);
  private readonly settings = inject(SETTINGS);

  /** The codes of the project categories that a tenant allows. */
  async getProjectNumberCategory(tenantId: string): Promise<string[]> {
    const [tenant] = await this.tenants.getTenantsById(tenantId);
    return tenant.contractor_registration_method;
  }

  getDefaultContractor(contractorId: string): Promise<Contractor> {
    return this.api.get(`contractors/${contractorId}`);
  }

  searchContractorDalvo(name: string): Promise<Vendor[]> {
    return this.api.get(`contractor-dalvo/?${query({ vendor_name: name })}`);
  }

  /** Returns the first 100 order numbers that match. Without a vendor, the server expects the text "null". */
  searchLorNumber(category: string, search: string, vendorNumber: string | null): Promise<OrderNumber[]> {
    const page = { limit: 100, skip: 0 };
    const orders = `order-numbers?${query({ category, search, ...page, vendor_number: `${vendorNumber}` })}`;
    return this.settings.production ? this.api.get(`permit/${orders}`) : this.api.getTestDalvo(orders);
  }
}
