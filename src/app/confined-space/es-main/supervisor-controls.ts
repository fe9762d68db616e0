import type { OpenPermit } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { mayBeEdited } from '../duties';

/**
 * What the Entry Supervisor can do about a permit now, by its status and what the server asks of him. Stopping work waits
 * for no display: it is offered also where the permit couldn't be loaded, and the server refuses what doesn't fit.
 */
export function supervisorControls(open?: OpenPermit) {
  const status = open?.record.permit_status ?? 'UNKNOWN';
  const { isAtWork, isOver } = meaningOf(status);
  const duty = open?.own?.role_action ?? '';
  const mustReview = duty === 'review and submit' || duty === 'review and resubmit';
  return {
    edit: !!open && !isAtWork && mayBeEdited(open),
    // Whether it waits for others or for him, only his own row tells.
    submit: (status === 'CREATED' && !!duty) || status === 'SUBMITTED' || mustReview,
    mustReview,
    isHandedIn: status === 'SUBMITTED',
    accept: duty === 'pending ES acceptance',
    answerRejection: status === 'REJECTED' && duty === 'acknowledge rejection',
    end: isAtWork,
    isOver,
    leave: status !== 'ACCEPTED' && !open?.roles?.[0]?.in_app_action_needed,
  };
}
