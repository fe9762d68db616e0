/** Whose list shows what is under way apart from what is over. */
export type ListedFor = 'QA' | 'CI';

/** What an assessor can order on site. */
export type StopWork = 'STOP WORK' | 'RESUME WORK' | 'PERMANENT STOP WORK';

/** What the assessor's list asks of him while work on site is stopped. */
export const TO_RESUME = 'pending action to resume work';
const STOPPED = 'QA STOP WORK';

/** In which states whoever fills it in can still do so. */
const OPEN: Record<ListedFor, string[]> = {
  QA: [STOPPED, 'QA CREATED', 'QA REVERTED'],
  CI: ['CI CREATED', 'CI REVERTED'],
};

export function isOpen(status: string, role: ListedFor): boolean {
  return OPEN[role].includes(status);
}

export function isCancelled(status: string): boolean {
  return status.endsWith('CANCELLED');
}

/** Whether work on site was ordered to stop: only one of the two may say so. */
export function isStopped(status: string, roleAction?: string): boolean {
  return status === STOPPED || roleAction === TO_RESUME;
}
