import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { Failure } from '../core/api/failure';
import { type Person, presentIn } from './person';

/**
 * Finds people for the roles on a permit. Only the server decides who is eligible. Searches match a name, identity card or
 * passport.
 */
@Injectable({ providedIn: 'root' })
export class RoleService {
  private readonly api = inject(ApiHttpService);

  /** Returns people who can take a role in a confined space in this state. */
  getEligibleUsers(
    role: 'AE' | 'SP' | 'AGT',
    stateId: string,
    permitId: string,
    search = '',
  ): Promise<Person[]> {
    const place = { role, administrative_division_id: stateId, permit_id: permitId };
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-users?${query({ ...place, ic_passport_name: search })}`)
      .then(presentIn);
  }

  /** Whether the signed-in user may request high-risk permits in a state. */
  async verifyAdminDivSelection(stateId: string): Promise<boolean> {
    const state = query({ administrative_division_id: stateId });
    const { eligible } = await this.api.get<{ eligible: boolean }>(
      `user-role-eligibility/requester-eligible?${state}`,
    );
    return eligible;
  }

  /**
   * Whether a member of the team holds a certificate. `call` is the endpoint for a permit, a change request or a checklist. The
   * server may leave out a "no", but after a response without data, the answer is unknown.
   */
  async isCertified(call: string, _id: string, role_name: string): Promise<boolean> {
    const team = query({ _id, role_name });
    const data = await this.api.get<{ certificate_available?: boolean } | null>(`${call}?${team}`);
    if (!data) throw new Failure(0, "Couldn't check the team's certificates. Please try again.");
    return data.certificate_available === true;
  }

  getEligibleSupervisorList(stateId: string, search = ''): Promise<Person[]> {
    const people = query({ administrative_division_id: stateId, ic_passport_name: search });
    return this.api.get<Person[]>(`user-role-eligibility/eligible-supervisors?${people}`).then(presentIn);
  }
}
