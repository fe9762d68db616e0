import type { OpenPermit } from '../../permits/open-permit';
import { partsOf } from '../../permits/permit-record';

/** What the Entry Supervisor can do about a permit now, by its status and what the server asks of him. */
export function supervisorControls({ own, roles, record }: OpenPermit) {
  const { permit_status: status, role_action: duty } = own!;
  const mustReview = duty === 'review and submit' || duty === 'review and resubmit';
  const isRejected = duty === 'acknowledge rejection';
  // Who corrects his declaration leaves the earlier one behind: his last one counts.
  const declarations = partsOf(record).form_segment_ae ?? [];
  const entrants = new Map(declarations.map(({ ae_id, exit_time }) => [ae_id, exit_time]));
  return {
    edit: !['SUBMITTED', 'APPROVED', 'ACCEPTED'].includes(status) && !isRejected,
    submit: status === 'CREATED' || status === 'SUBMITTED' || mustReview,
    mustReview,
    answerRejection: status === 'REJECTED' && isRejected,
    end: status === 'ACCEPTED',
    /** Somebody may still be inside. */
    exitMissing: [...entrants.values()].includes(null),
    leave: status !== 'ACCEPTED' && !roles[0]?.in_app_action_needed,
  };
}
