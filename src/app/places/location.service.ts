import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';

/** A state of the country. */
interface AdministrativeDivision {
  _id: string;
  name: string;
  type: string;
  tenant_id: string;
}

/** Loads the states in which work can take place. */
@Injectable({ providedIn: 'root' })
export class LocationService {
  private readonly api = inject(ApiHttpService);

  /** Returns the states, sorted by name. */
  async getHRStates(): Promise<AdministrativeDivision[]> {
    const states = await this.api.get<AdministrativeDivision[]>('administrative-division?type=state');
    return states.sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  async getSelectedHighRiskDivision(stateId: string): Promise<AdministrativeDivision | undefined> {
    const [state] = await this.api.get<AdministrativeDivision[]>(`administrative-division/${stateId}`);
    return state;
  }
}
