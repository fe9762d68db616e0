import { Injectable, inject, signal } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { request } from '../core/api/request';
import { SETTINGS } from '../core/settings';
import type { Person } from '../people/person';

/** A state of the country. */
export interface AdministrativeDivision {
  _id: string;
  name: string;
  type: string;
  tenant_id: string;
}

/** The states in which work can lie. */
@Injectable({ providedIn: 'root' })
export class LocationService {
  private readonly api = inject(ApiHttpService);
  private readonly settings = inject(SETTINGS);

  /** The `_id` of the state for which a confined-space permit is being drafted. */
  readonly listenState = signal('');

  /** By name. */
  async getHRStates(): Promise<AdministrativeDivision[]> {
    const states = await this.api.get<AdministrativeDivision[]>('administrative-division?type=state');
    return states.sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  async getSelectedHighRiskDivision(stateId: string): Promise<AdministrativeDivision | undefined> {
    const [state] = await this.api.get<AdministrativeDivision[]>(`administrative-division/${stateId}`);
    return state;
  }

  getPIZones(zoneId: string): Promise<Person[]> {
    return request(`${this.settings.apiUrl}/zones/${zoneId}/pis`);
  }

  getPITeams(teamId: string): Promise<Person[]> {
    return request(`${this.settings.apiUrl}/teams/${teamId}/pis`);
  }
}
