import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { type CertificateType, type Person, presentIn } from './person';

/** All details that the server returns about a person. */
export interface UserRecord extends Person {
  email?: string;
  face_image_url?: string;
  contractor?: { name?: string; phone_number?: string };
}

/** Finds people and their details. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  private readonly api = inject(ApiHttpService);

  /** Finds people by their identity card or passport number. */
  getTeamMemberById(number: string): Promise<Person[]> {
    return this.api
      .get<Person[]>(`users/team-member-by-ic-passport?${query({ ic_passport: number })}`)
      .then(presentIn);
  }

  getRequestorCertificateTypes(): Promise<CertificateType[]> {
    return this.api.get('certificate-types/pick-list');
  }

  /** Returns all field-team members, or those with this text in their name and a certificate of this type. */
  findFieldTeamMembers(name = '', certificateTypeId = ''): Promise<Person[]> {
    const members = { certificate_type_id: certificateTypeId || undefined, full_name: name || undefined };
    return this.api.get<Person[]>(`users/field-team-members?${query(members)}`).then(presentIn);
  }

  getSelectedHighRiskPermitUserById(userId: string): Promise<UserRecord> {
    return this.api.get(`users/${userId}`);
  }
}
