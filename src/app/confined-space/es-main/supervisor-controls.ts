import type { OpenPermit } from '../../permits/open-permit';
import { partsOf } from '../../permits/permit-record';

/** What the Entry Supervisor can do about a permit now, by its status and what the server asks of him. */
export function supervisorControls({ own, roles, record }: OpenPermit) {
  const { permit_status: status, role_action: duty } = own!;
  const mustReview = duty === 'review and submit' || duty === 'review and resubmit';
  const isRejected = duty === 'acknowledge rejection';
  const entrants = partsOf(record).form_segment_ae ?? [];
  return {
    edit: !['SUBMITTED', 'APPROVED', 'ACCEPTED'].includes(status) && !isRejected,
    submit: status === 'CREATED' || status === 'SUBMITTED' || mustReview,
    mustReview,
    answerRejection: status === 'REJECTED' && isRejected,
    end: status === 'ACCEPTED',
    /** Somebody may still be inside. */
    exitMissing: entrants.some(({ exit_time }) => exit_time === null),
    leave: status !== 'ACCEPTED' && !roles[0]?.in_app_action_needed,
  };
}
