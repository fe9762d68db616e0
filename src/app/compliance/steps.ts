import type { CmChecklistRecord } from './checklist-record';

/** The first step before the assessment that somebody left undone; nothing once all are. */
export function stepMissing(checklist: CmChecklistRecord): string | undefined {
  const { checklist_regional_info, checklist_type_id, checklist_team_members: team } = checklist;
  if (!checklist_regional_info) return 'qa-cm-divisions';
  if (!checklist_type_id) return 'qa-cm-info';
  return team?.auditee?.team_leader_id ? undefined : 'qa-cm-members';
}
