import { Injectable, computed, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { relatedData, liveView } from '../core/api/related-data';
import { Failure } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { SETTINGS } from '../core/settings';
import { type PermitStatus, type RoleAssignment, inCapitals } from './permit-record';
import { RunningPermitsService } from './running-permits.service';

/**
 * A permit, or a request to change one, as a screen shows it. Its rows may come later than the record, or never: then
 * nobody knows who has to do what, and nothing is concluded from that.
 */
export interface WithRoles<T> {
  readonly record: T;
  /** What everybody has to do on it. */
  readonly roles?: RoleAssignment[];
  /** They couldn't be loaded with the record: `roles` is as it was before. */
  readonly areRolesStale?: boolean;
  /** The signed-in user's row among them. */
  readonly own?: RoleAssignment;
  /** They name somebody else in his role: he has nothing to decide on it. */
  readonly isAnothers?: boolean;
}

/** Where the record doesn't say how it stands, its rows do. */
type Status = 'permit_status' | 'permit_change_status';

/** The rows that tell who has to do what on which permit or change request. */
@Injectable({ providedIn: 'root' })
export class RoleAssignmentsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly running = inject(RunningPermitsService);
  private readonly settings = inject(SETTINGS);

  /** The signed-in user's under way; more about what is asked for may follow as a query. */
  async active(permitType: PermitType, more = ''): Promise<RoleAssignment[]> {
    const user = await this.auth.getCurrentUser();
    const rows = await this.rows(`get-active-permit-list?permit_type=${permitType}${more}`);
    const role = this.auth.loginRole();
    // What somebody has to do in another role isn't done in this one. All are his: one may lack its role.
    const own = rows.map((row) =>
      (row.role || role) === role
        ? { ...row, role }
        : { ...row, role_action: '', in_app_action_needed: false },
    );
    if (user) void this.running.remember(user, own);
    return own;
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
  private own(rows: RoleAssignment[] = []): RoleAssignment | undefined {
    const me = this.auth.currentUserHR();
    return rows.findLast((row) => row.role === me?.login_role && row.role_user_id === me.user._id);
  }

  /**
   * A record with its rows; with those that it had `before` while others can't be loaded. `status` is what both call the
   * state in which it is: one of them may not say it.
   */
  async withRoles<Name extends Status, T extends Record<Name, PermitStatus> & { _id: string }>(
    status: Name,
    reading: Promise<T>,
    rows: Promise<RoleAssignment[]>,
    before?: WithRoles<T>,
  ): Promise<WithRoles<T>> {
    const knownRoles = before?.roles;
    // What was handed in has its people: an empty list is a gap.
    const details = relatedData({ roles: rows.then((found) => (found.length ? found : undefined)) });
    const read = await reading;
    // An empty answer is no record: work is ended by its id alone, under the number that the list gave.
    if (!read?._id) throw new Failure(0, 'The server sent an empty response');
    await details.waitBriefly();
    const now = computed(() => {
      const { roles: loaded } = details();
      const roles = loaded ?? knownRoles;
      // People stay where they were last seen. What somebody had to do before says nothing about now.
      const own = this.own(loaded);
      const isHeld = loaded?.some((row) => row.role === this.auth.loginRole() && row.role_user_id);
      const told = loaded?.findLast((row) => row[status])?.[status] ?? 'UNKNOWN';
      const record = read[status] ? read : { ...read, [status]: told };
      return { record, roles, areRolesStale: roles !== loaded, own, isAnothers: !own && !!isHeld };
    });
    return liveView(now);
  }

  /** Those of confined spaces come through the API gateway where one is set up; it wants a token of its own as well. */
  async rows(list: string): Promise<RoleAssignment[]> {
    const endpoint = `permit/role-assignment/${list}`;
    const { useTeskApi, teskApiUrl } = this.settings;
    const record = await this.auth.getCurrentUser();
    const isThroughGateway = useTeskApi && record?.permit_type === PermitType.confinedSpace;
    const rows = isThroughGateway
      ? this.api.get<Partial<RoleAssignment>[] | null>(`${teskApiUrl}/${endpoint}`, {
          overrideBaseUrl: true,
          headers: { Authorization: record.tesk_token ?? '' },
        })
      : this.api.get<Partial<RoleAssignment>[] | null>(endpoint);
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
