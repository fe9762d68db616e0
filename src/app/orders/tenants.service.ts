import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';

/** An organisation that issues permits. */
export interface Tenant {
  _id: string;
  name: string;
  /** The codes of the project categories that it allows. */
  contractor_registration_method: string[];
}

@Injectable({ providedIn: 'root' })
export class TenantsService {
  private readonly api = inject(ApiHttpService);

  /** Returns a list with one tenant. */
  getTenantsById(tenantId: string): Promise<Tenant[]> {
    return this.api.get(`tenants/${tenantId}`);
  }
}
