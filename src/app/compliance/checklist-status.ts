/** Whose list shows what is under way apart from what is over. */
export type ListedFor = 'QA' | 'CI';

/** What an assessor can order on site. */
export type StopWork = 'STOP WORK' | 'RESUME WORK' | 'PERMANENT STOP WORK';

/** What the assessor's list asks of him while work on site is stopped. */
export const TO_RESUME = 'pending action to resume work';
const STOPPED = 'QA STOP WORK';

/** Whose part of a checklist it is; a status begins with his name. */
export type Part = 'QA' | 'CI' | 'REWORK';

/** In which states a list asks somebody to go on with it. */
const OPEN: Record<ListedFor, string[]> = {
  QA: [STOPPED, 'QA CREATED', 'QA REVERTED'],
  CI: ['CI CREATED', 'CI REVERTED'],
};

export function isOpen(status: string, role: ListedFor): boolean {
  return OPEN[role].includes(status);
}

// The server has more words for how a checklist stands than are known here: it is done, or over, only where it says so.

/** Somebody's part is handed in, or others have gone on from there. */
export function isHandedIn(status: string, part: Part): boolean {
  const parts: Part[] = ['QA', 'CI', 'REWORK'];
  const others = parts.slice(parts.indexOf(part) + 1);
  const isHis = status === `${part} SUBMITTED` || status === `${part} COMPLETED`;
  return isHis || others.some((other) => status.startsWith(`${other} `));
}

export function isCancelled(status: string): boolean {
  return /CANCELL?ED$/.test(status);
}

/** Whether work on site was ordered to stop: only one of the two may say so, and both may say nothing of it. */
export function isStopped(status: string, roleAction?: string): boolean | undefined {
  if (status === STOPPED || roleAction === TO_RESUME) return true;
  return isOpen(status, 'QA') || roleAction ? false : undefined;
}
