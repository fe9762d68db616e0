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
 * A permit or change request with its role assignments. They may arrive later than the record, or never: missing ones don't
 * mean that there is nothing to do.
 */
export interface WithRoles<T> {
  readonly record: T;
  /** What each role has to do. */
  readonly roles?: RoleAssignment[];
  /** The role assignments couldn't be loaded with the record: `roles` are those from before. */
  readonly areRolesStale?: boolean;
  /** The signed-in user's role assignment. */
  readonly own?: RoleAssignment;
  /** The user's role is assigned to another user, who has to decide. */
  readonly isAnothers?: boolean;
}

/** The field with the status. If it is missing in the record, the role assignments have it. */
type Status = 'permit_status' | 'permit_change_status';

/** Loads role assignments: who has to do what on a permit or change request. */
@Injectable({ providedIn: 'root' })
export class RoleAssignmentsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly running = inject(RunningPermitsService);
  private readonly settings = inject(SETTINGS);

  /** The signed-in user's active permits. `more` is added to the query. */
  async active(permitType: PermitType, more = ''): Promise<RoleAssignment[]> {
    const user = await this.auth.getCurrentUser();
    const rows = await this.rows(`get-active-permit-list?permit_type=${permitType}${more}`);
    const role = this.auth.loginRole();
    // Tasks of the user's other roles can't be done in this one. All rows are the user's, even if the role is missing.
    const own = rows.map((row) =>
      (row.role || role) === role
        ? { ...row, role }
        : { ...row, role_action: '', in_app_action_needed: false },
    );
    if (user) void this.running.remember(user, own);
    return own;
  }

  /** The role assignments of a permit. */
  ofPermit(permitId: string): Promise<RoleAssignment[]> {
    return this.rows(`get-permit-role-assignment-by-permit?${query({ permit_id: permitId })}`);
  }

  /** The role assignments of a change request. */
  async ofChange(changeId: string): Promise<RoleAssignment[]> {
    const list = `get-permit-role-assignment-by-permit-change?${query({ permit_change_id: changeId })}`;
    const rows = await this.rows(list);
    // The server may still return those of the draft, too.
    const submitted = rows.filter(({ permit_change_status }) => permit_change_status !== 'DRAFT');
    return submitted.length ? submitted : rows;
  }

  /** The latest role assignment of the signed-in user in the current role. */
  private own(rows: RoleAssignment[] = []): RoleAssignment | undefined {
    const me = this.auth.currentUserHR();
    return rows.findLast((row) => row.role === me?.login_role && row.role_user_id === me.user._id);
  }

  /**
   * Adds the role assignments to a record. While they can't be loaded, those from `before` are used. `status` names the field
   * with the status, which may be missing in the record.
   */
  async withRoles<Name extends Status, T extends Record<Name, PermitStatus> & { _id: string }>(
    status: Name,
    reading: Promise<T>,
    rows: Promise<RoleAssignment[]>,
    before?: WithRoles<T>,
  ): Promise<WithRoles<T>> {
    const knownRoles = before?.roles;
    // There is always a role assignment, so an empty list counts as not loaded.
    const details = relatedData({ roles: rows.then((found) => (found.length ? found : undefined)) });
    const read = await reading;
    // An empty response counts as a failure. The user can then still end the work by the permit's id.
    if (!read?._id) throw new Failure(0, 'The server sent no data. Please try again.');
    await details.waitBriefly();
    const latest = computed(() => {
      const { roles: loaded } = details();
      const roles = loaded ?? knownRoles;
      // Old role assignments still tell who is inside, but not what the user has to do now.
      const own = this.own(loaded);
      const isAssigned = loaded?.some((row) => row.role === this.auth.loginRole() && row.role_user_id);
      const statusInRoles = loaded?.findLast((row) => row[status])?.[status] ?? 'UNKNOWN';
      const record = read[status] ? read : { ...read, [status]: statusInRoles };
      return { record, roles, areRolesStale: roles !== loaded, own, isAnothers: !own && !!isAssigned };
    });
    return liveView(latest);
  }

  /** Loads a list. For confined spaces, this uses the API gateway if one is set up, which requires its own token. */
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

/** Fills in missing texts, so that incomplete rows can still be shown and opened. Returns no rows if there is no list. */
function completeRows(rows: (Partial<RoleAssignment> | null)[] | null | undefined): RoleAssignment[] {
  if (!Array.isArray(rows)) return [];
  return rows
    .filter((row) => row !== null)
    .map(({ permit_number, role, role_action, ...row }) => {
      const texts = { permit_number: permit_number ?? '', role: role ?? '', role_action: role_action ?? '' };
      return inCapitals({ ...row, ...texts } as RoleAssignment);
    });
}
