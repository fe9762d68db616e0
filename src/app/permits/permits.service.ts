import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { AuthService } from '../core/session/auth.service';
import { SETTINGS } from '../core/settings';
import type { PermitRecord, RoleAssignment } from './permit-record';

/** Confined-space permits on the server: a call for each thing that happens to one, and the lists of them. */
@Injectable({ providedIn: 'root' })
export class PermitsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly settings = inject(SETTINGS);

  getPermit(permitId: string): Promise<PermitRecord> {
    return this.api.get(`permit/${permitId}`);
  }

  /** The permit that the server offers for copying. */
  getPermitToDuplicate(): Promise<PermitRecord> {
    return this.api.get('permit/duplicate-permit-record');
  }

  /** The signed-in user's permits that are under way. */
  getActivePermits(): Promise<RoleAssignment[]> {
    return this.rows('get-active-permit-list?permit_type=1&exclude_permit_status=DRAFT');
  }

  /** For the issuer a finished permit stays active until he has acknowledged it. */
  getActiveClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-active-permit-list?permit_type=1&exclude_permit_status=SUBMITTED');
  }

  getClosedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-inactive-permit-list?permit_type=1&permit_status=CLOSED,AUTOCLOSED');
  }

  getTerminatedPermitsList(): Promise<RoleAssignment[]> {
    return this.rows('get-inactive-permit-list?permit_type=1&permit_status=TERMINATED');
  }

  /** What each role holder has to do on one permit. */
  getPermitRolesAssignment(permitId: string): Promise<RoleAssignment[]> {
    return this.rows(`get-permit-role-assignment-by-permit?${query({ permit_id: permitId })}`);
  }

  /** Rows come through the API gateway where one is set up; it wants a token of its own as well. */
  private async rows(list: string): Promise<RoleAssignment[]> {
    const endpoint = `permit/role-assignment/${list}`;
    const { useTeskApi, teskApiUrl } = this.settings;
    if (!useTeskApi) return this.api.get(endpoint);
    const token = (await this.auth.getCurrentUser())?.tesk_token ?? '';
    return this.api.get(`${teskApiUrl}/${endpoint}`, {
      overrideBaseUrl: true,
      headers: { Authorization: token },
    });
  }
}
