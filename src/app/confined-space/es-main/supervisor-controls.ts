import type { OpenPermit } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { mayBeEdited } from '../duties';

/**
 * Returns which actions the Entry Supervisor is offered, by the permit's status and the Entry Supervisor's task. Ending the work
 * is offered even if the permit couldn't be loaded. If it isn't possible then, the server refuses it.
 */
export function supervisorControls(open?: OpenPermit) {
  const status = open?.record.permit_status ?? 'UNKNOWN';
  const { isAtWork, isOver } = meaningOf(status);
  const duty = open?.own?.role_action ?? '';
  const mustReview = duty === 'review and submit' || duty === 'review and resubmit';
  return {
    edit: !!open && !isAtWork && mayBeEdited(open),
    // With the status CREATED, only the Entry Supervisor's own row shows whether the permit waits for this role.
    submit: (status === 'CREATED' && !!duty) || status === 'SUBMITTED' || mustReview,
    mustReview,
    isSubmitted: status === 'SUBMITTED',
    accept: duty === 'pending ES acceptance',
    answerRejection: status === 'REJECTED' && duty === 'acknowledge rejection',
    end: isAtWork,
    isOver,
    leave: status !== 'ACCEPTED' && !open?.roles?.[0]?.in_app_action_needed,
  };
}
