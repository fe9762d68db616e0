import type { CmChecklistRecord } from './checklist-record';

const STOPPED = 'QA STOP WORK';

/** What an assessor can order on site. */
export type StopWork = 'STOP WORK' | 'RESUME WORK' | 'PERMANENT STOP WORK';

/** Whether work on site was ordered to stop. */
export function isStopped({ checklist_status }: Pick<CmChecklistRecord, 'checklist_status'>): boolean {
  return checklist_status === STOPPED;
}

export function statusAfter(order: StopWork): string {
  return order === 'STOP WORK' ? STOPPED : 'QA CREATED';
}

/** Whether whoever fills it in, assessor or inspector, can still do so. */
export function isOpen(status: string): boolean {
  return [STOPPED, 'QA CREATED', 'QA REVERTED', 'CI CREATED', 'CI REVERTED'].includes(status);
}
