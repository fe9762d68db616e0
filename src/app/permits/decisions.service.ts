import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { UnansweredService } from '../core/api/unanswered.service';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { type RoleAssignment, meaningOf } from './permit-record';
import { RoleAssignmentsService } from './role-assignments.service';

/** A decision about one permit or change request, as it is sent. */
type Decision = { _id: string } & Record<string, unknown>;

/** How things stand with it now. */
interface State {
  status: string;
  /** Each role's row. */
  rows: RoleAssignment[];
  /** The row of whoever decides. */
  own?: RoleAssignment;
  /** It is still in his active list. */
  isActive: boolean;
}

/** Whoever decides on it next may have done so. */
const isHandedIn = ({ status }: State) => ['CREATED', 'SUBMITTED', 'APPROVED'].includes(status);

/**
 * The state in which each call leaves what it decides on. One that leaves no trace in the record is missing: nobody can
 * tell whether this very request was done, or somebody else's.
 */
const OUTCOMES = {
  'permit/create-permit-request': isHandedIn,
  'permit/review-permit-request': ({ status, own }, { review_result }) =>
    review_result
      ? status === 'SUBMITTED'
      : // It may have been rejected before; then it was his turn again.
        status === 'REJECTED' && !!own && !own.role_action.startsWith('review'),
  'permit/evaluate-permit-request': ({ status }, { evaluation_result }) =>
    evaluation_result ? status === 'APPROVED' || status === 'ACCEPTED' : status === 'REJECTED',
  'permit/acknowledge-permit-reject': ({ own }) => own?.role_action === 'review and resubmit',
  'permit/accept-permit-request': ({ status }) => status === 'ACCEPTED',
  'permit/update-ae-entry-time': ({ status, own }) =>
    status === 'ACCEPTED' && !!own?.entry_time && !own.exit_time,
  'permit/update-ae-exit-time': ({ rows }, { ae_id }) =>
    rows.some(({ role, role_user_id, exit_time }) => role === 'AE' && role_user_id === ae_id && !!exit_time),
  'permit/close-permit': ({ status }) => status === 'CLOSED',
  'permit/terminate-permit': ({ status }) => status === 'TERMINATED',
  'permit/acknowledge-permit-complete': ({ status, isActive }) => !isActive && !!meaningOf(status).hasEnded,

  'permit/permit-change/create-permit-change-request': isHandedIn,
  'permit/permit-change/review-permit-change-request': ({ status }, { review_change_result }) =>
    status === (review_change_result ? 'SUBMITTED' : 'REJECTED'),
  'permit/permit-change/evaluate-permit-change-request': ({ status }, { evaluate_change_result }) =>
    status === (evaluate_change_result ? 'APPROVED' : 'REJECTED'),
} satisfies Record<string, (state: State, sent: Decision) => boolean>;

/** The words and photos of a decision. The record keeps them under the same names, the latest last. */
const SAID = [
  'review_comment',
  'evaluate_comment',
  'terminate_comment',
  'acknowledge_permit_complete_comment',
  'permit_site_image_url',
];

export type DecidingCall = keyof typeof OUTCOMES;

/** For confined space these have a second slash in their address on the server. */
const SLASHED: DecidingCall[] = ['permit/review-permit-request', 'permit/evaluate-permit-request'];

/**
 * Sends what can be decided only once. It resolves when the server has done it, at this try or at one before: then the
 * record is in the state that was asked for, with the words and photos that were sent.
 */
@Injectable({ providedIn: 'root' })
export class DecisionsService {
  private readonly api = inject(ApiHttpService);
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly auth = inject(AuthService);
  private readonly unanswered = inject(UnansweredService);

  send(call: DecidingCall, decision: Decision): Promise<void> {
    const { _id } = decision;
    const isChange = call.includes('permit-change/');
    const isConfinedSpace = this.auth.currentUserHR()?.permit_type === PermitType.confinedSpace;
    const slash = isConfinedSpace && SLASHED.includes(call) ? '/' : '';
    const isDone = async () =>
      OUTCOMES[call](await this.stateOf(_id, isChange), decision) && this.hasSaid(_id, isChange, decision);
    return this.unanswered.send(_id, () => this.api.post(decision, slash + call), isDone);
  }

  private async hasSaid(id: string, isChange: boolean, decision: Decision): Promise<boolean> {
    const said = SAID.filter((name) => decision[name]);
    if (!said.length) return true;
    // Of a request to change a permit, the summary has all that was said.
    const address = isChange ? `permit/permit-change/permit-change-summary/${id}` : `permit/${id}`;
    const record = await this.api.get<Record<string, unknown>>(address);
    const kept = { ...record, ...(record['permit_forms'] as object) } as Record<string, unknown>;
    return said.every((name) => [kept[name]].flat().at(-1) === decision[name]);
  }

  private async stateOf(id: string, isChange: boolean): Promise<State> {
    const record = await this.auth.getCurrentUser();
    const [rows, active] = await Promise.all([
      isChange ? this.assignments.ofChange(id) : this.assignments.ofPermit(id),
      this.assignments.active(record?.permit_type ?? PermitType.confinedSpace),
    ]);
    const idOf = (row: RoleAssignment) => (isChange ? row.permit_change_id : row.permit_id);
    return {
      status: (isChange ? rows.at(-1)!.permit_change_status : rows[0].permit_status) ?? '',
      rows,
      own: await this.assignments.own(rows),
      isActive: active.some((row) => idOf(row) === id && (isChange || !row.permit_change_id)),
    };
  }
}
