import { formDraft } from '../../core/ui/form-draft';
import type { SafetyDistance } from '../../high-risk-work/high-risk-work';
import { withoutKept } from '../../high-risk-work/safe-distance';
import type { FieldTeamMember, Person } from '../../people/person';
import { type PermitRecord, stateOf } from '../../permits/permit-record';
import type { Declared } from '../declaration.component';

// What is entered for a new permit stays on the phone until it is handed in: whoever has to declare something anew by then
// finds all else as he left it.

interface Team extends Declared {
  supervisor?: Person;
  /** Who has shown his face. */
  present?: string;
  field: FieldTeamMember[];
}

/** Each state has its own Supervisors: for another one the team begins anew. */
export const teamEntries = (draft: PermitRecord) =>
  formDraft<Team>({
    form: `team-${stateOf(draft)}`,
    recordId: draft._id,
    fromRecord: () => ({ field: [], ticked: false, agreed: false }),
    expire: (team) => ({ ...team, present: undefined, ticked: false, agreed: false }),
  });

export const distanceEntries = ({ _id: record }: PermitRecord) =>
  formDraft<SafetyDistance>({
    form: 'safe-distance',
    recordId: record,
    fromRecord: () => ({}),
    expire: withoutKept,
  });
