import { formDraft } from '../../core/ui/form-draft';
import type { SafetyDistance } from '../../high-risk-work/high-risk-work';
import { withoutKept } from '../../high-risk-work/safe-distance';
import type { FieldTeamMember, Person } from '../../people/person';
import { type PermitRecord, stateOf } from '../../permits/permit-record';
import type { Declared } from '../declaration.component';

// The phone stores the drafts of a new permit's steps until the permit is submitted. If declarations have expired by then, only
// these have to be repeated.

interface Team extends Declared {
  supervisor?: Person;
  /** The id of the Supervisor whose face was checked. */
  present?: string;
  field: FieldTeamMember[];
}

/** Each state has its own Supervisors, so the team has one draft for each state. */
export const teamDraft = (draft: PermitRecord) =>
  formDraft<Team>({
    form: `team-${stateOf(draft)}`,
    recordId: draft._id,
    fromRecord: () => ({ field: [], ticked: false, agreed: false }),
    expire: (team) => ({ ...team, present: undefined, ticked: false, agreed: false }),
  });

export const distanceDraft = ({ _id: recordId }: PermitRecord) =>
  formDraft<SafetyDistance>({
    form: 'safe-distance',
    recordId,
    fromRecord: () => ({}),
    expire: withoutKept,
  });
