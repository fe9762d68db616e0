import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import type { CertificateType, Person } from './person';

/** Finds people and what is known about them. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  private readonly api = inject(ApiHttpService);

  /** By identity card or passport number. */
  getTeamMemberById(number: string): Promise<Person[]> {
    return this.api.get(`users/team-member-by-ic-passport?${query({ ic_passport: number })}`);
  }

  getRequestorCertificateTypes(): Promise<CertificateType[]> {
    return this.api.get('certificate-types/pick-list');
  }

  /** All field-team members, or those whose name has this text. */
  findFieldTeamMembers(name: string): Promise<Person[]> {
    return this.api.get(`users/field-team-members?${query({ full_name: name || undefined })}`);
  }
}
