import type { CmChecklistRecord } from './checklist-record';

/** The first step before the assessment that somebody left undone; nothing once all are. */
export function stepMissing(checklist: CmChecklistRecord): string | undefined {
  const { checklist_regional_info, checklist_type_id, checklist_team_members: team } = checklist;
  // Whoever is missing by now, an assessment that was begun goes on.
  if (checklist.checklist_segment?.qa?.assessment?.length) return undefined;
  if (!checklist_type_id) return checklist_regional_info ? 'qa-cm-info' : 'qa-cm-divisions';
  return team?.auditee?.team_leader_id ? undefined : 'qa-cm-members';
}
