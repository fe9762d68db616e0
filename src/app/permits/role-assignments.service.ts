import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { SETTINGS } from '../core/settings';
import { type RoleAssignment, inCapitals } from './permit-record';

/** A permit, or a request to change one, as a screen shows it: all was read together, so that it fits. */
export interface WithRoles<T> {
  record: T;
  /** What everybody has to do on it. It may be missing: the record itself is what counts. */
  roles?: RoleAssignment[];
  /** The signed-in user's row among them. */
  own?: RoleAssignment;
}

/** The rows that tell who has to do what on which permit or change request. */
@Injectable({ providedIn: 'root' })
export class RoleAssignmentsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly settings = inject(SETTINGS);

  /** The signed-in user's under way; more about what is asked for may follow as a query. */
  async active(permitType: PermitType, more = ''): Promise<RoleAssignment[]> {
    const rows = await this.rows(`get-active-permit-list?permit_type=${permitType}${more}`);
    const role = this.auth.loginRole();
    // What somebody has to do in another role isn't done in this one.
    return rows.map((row) =>
      row.role === role ? row : { ...row, role_action: '', in_app_action_needed: false },
    );
  }

  /** Each role's row of one permit. */
  ofPermit(permitId: string): Promise<RoleAssignment[]> {
    return this.rows(`get-permit-role-assignment-by-permit?${query({ permit_id: permitId })}`);
  }

  /** Each role's row of one change request. */
  async ofChange(changeId: string): Promise<RoleAssignment[]> {
    const list = `get-permit-role-assignment-by-permit-change?${query({ permit_change_id: changeId })}`;
    const rows = await this.rows(list);
    // Those of its draft may still be there.
    const handedIn = rows.filter(({ permit_change_status }) => permit_change_status !== 'DRAFT');
    return handedIn.length ? handedIn : rows;
  }

  /** Among the rows of a permit or change request, the latest of the signed-in user in his present role. */
  async own(rows: RoleAssignment[] | undefined): Promise<RoleAssignment | undefined> {
    const me = await this.auth.getCurrentUser();
    return rows?.findLast((row) => row.role === me?.login_role && row.role_user_id === me.user._id);
  }

  async withRoles<T>(record: Promise<T>, rows: Promise<RoleAssignment[]>): Promise<WithRoles<T>> {
    const roles = rows.catch(() => undefined);
    return { record: await record, roles: await roles, own: await this.own(await roles) };
  }

  /** Those of confined spaces come through the API gateway where one is set up; it wants a token of its own as well. */
  async rows(list: string): Promise<RoleAssignment[]> {
    const endpoint = `permit/role-assignment/${list}`;
    const { useTeskApi, teskApiUrl } = this.settings;
    const record = await this.auth.getCurrentUser();
    const cache = 'no-store';
    const isThroughGateway = useTeskApi && record?.permit_type === PermitType.confinedSpace;
    const rows = isThroughGateway
      ? this.api.get<Partial<RoleAssignment>[] | null>(`${teskApiUrl}/${endpoint}`, {
          overrideBaseUrl: true,
          headers: { Authorization: record.tesk_token ?? '' },
          cache,
        })
      : this.api.get<Partial<RoleAssignment>[] | null>(endpoint, { cache });
    return completeRows(await rows);
  }
}

/** No list means no rows; a row with gaps is still one to read and open. */
function completeRows(rows: (Partial<RoleAssignment> | null)[] | null | undefined): RoleAssignment[] {
  if (!Array.isArray(rows)) return [];
  return rows
    .filter((row) => row !== null)
    .map(({ permit_number, role, role_action, ...row }) => {
      const texts = { permit_number: permit_number ?? '', role: role ?? '', role_action: role_action ?? '' };
      return inCapitals({ ...row, ...texts } as RoleAssignment);
    });
}
