import { partsOf } from '../../confined-work/record';
import { entrantsInside, mayBeEdited } from '../duties';
import type { OpenPermit } from '../../permits/open-permit';

/** What the Entry Supervisor can do about a permit now, by its status and what the server asks of him. */
export function supervisorControls(open: OpenPermit) {
  const { own, roles, record } = open;
  const status = record.permit_status;
  const duty = own?.role_action ?? '';
  const mustReview = duty === 'review and submit' || duty === 'review and resubmit';
  const isRejected = duty === 'acknowledge rejection';
  // Who corrects his declaration leaves the earlier one behind: his last one counts. For somebody whose account is gone
  // no exit can be recorded: the closing photo has to show that he is out.
  const declarations = (partsOf(record).form_segment_ae ?? []).filter(({ ae_id }) => ae_id);
  const entrants = new Map(declarations.map(({ ae_id, exit_time }) => [ae_id, exit_time]));
  // His row tells it too, where his declaration is missing or has no times.
  const inside = entrantsInside(open).filter(({ role_user_id }) => role_user_id);
  return {
    edit: status !== 'ACCEPTED' && mayBeEdited(open),
    submit: status === 'CREATED' || status === 'SUBMITTED' || mustReview,
    mustReview,
    answerRejection: status === 'REJECTED' && isRejected,
    end: status === 'ACCEPTED',
    /** Somebody may still be inside. */
    exitMissing: [...entrants.values()].includes(null) || inside.length > 0,
    /** Nothing can be done about it any more. */
    isOver: !['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'ACCEPTED', 'REJECTED'].includes(status),
    leave: status !== 'ACCEPTED' && !roles?.[0]?.in_app_action_needed,
  };
}
