/** The roles that have separate lists of active and finished checklists. */
export type ListedFor = 'QA' | 'CI';

/** The orders that an assessor can give about the work on site. */
export type StopWork = 'STOP WORK' | 'RESUME WORK' | 'PERMANENT STOP WORK';

/** The `role_action` in the assessor's list while work on site is stopped. */
export const TO_RESUME = 'pending action to resume work';
const STOPPED = 'QA STOP WORK';

/** The parts of a checklist. Each status begins with the name of one. */
export type Part = 'QA' | 'CI' | 'REWORK';

/** The statuses in which each role can edit its part. */
const OPEN: Record<ListedFor, string[]> = {
  QA: [STOPPED, 'QA CREATED', 'QA REVERTED'],
  CI: ['CI CREATED', 'CI REVERTED'],
};

export function isOpen(status: string, role: ListedFor): boolean {
  return OPEN[role].includes(status);
}

// The server may use other statuses than these. An unknown one counts as neither submitted nor cancelled.

/** The part is submitted, or a later part has been started. */
export function isSubmitted(status: string, part: Part): boolean {
  const parts: Part[] = ['QA', 'CI', 'REWORK'];
  const laterParts = parts.slice(parts.indexOf(part) + 1);
  const isDone = status === `${part} SUBMITTED` || status === `${part} COMPLETED`;
  return isDone || laterParts.some((later) => status.startsWith(`${later} `));
}

export function isCancelled(status: string): boolean {
  return /CANCELL?ED$/.test(status);
}

/** Whether work on site is stopped, by the checklist's status or its row in the list. Undefined if neither shows it. */
export function isStopped(status: string, roleAction?: string): boolean | undefined {
  if (status === STOPPED || roleAction === TO_RESUME) return true;
  return isOpen(status, 'QA') || roleAction ? false : undefined;
}
