/*
 * Defines which roles may trigger an event, in which states, and what status and row actions
 * result. A checklist moves from assessment (QA) through inspection (CI) to rework, and a return
 * sends it back for an update. An event without an outcome, such as 'changed', leaves the status
 * as it is. The REWORK rows that 'accepted' addresses are added by settle just before it applies
 * the event.
 */
import { type Events, eventAmong, must, rests, waits } from '../workflow.ts';

/**
 * The first word names the stage. 'QA COMPLETED' and 'CI CANCELLED' both allow an inspection to
 * begin.
 */
export type Status =
  | 'QA CREATED'
  | 'QA STOP WORK'
  | 'QA SUBMITTED'
  | 'QA REVERTED'
  | 'QA COMPLETED'
  | 'QA CANCELLED'
  | 'CI CREATED'
  | 'CI SUBMITTED'
  | 'CI REVERTED'
  | 'CI COMPLETED'
  | 'CI CANCELLED'
  | 'REWORK SUBMITTED';

/**
 * Fixes the type arguments without calling the function, so a misspelt status or role in the table
 * fails to compile.
 */
const event = eventAmong<Status, 'QA' | 'CI' | 'REWORK'>;

/**
 * Shared by 'resumed' and 'stopped for good', which end alike. Without "as const", the status
 * would widen to string and no longer fit Status.
 */
const works = { status: 'QA CREATED', QA: must('pending form completion') } as const;

/**
 * The workflow of a compliance checklist. Verifiers, who return or accept what was submitted, don't use this client: the server
 * triggers their events without a session.
 */
export const complianceEvents: Events = {
  changed: event(['QA'], ['QA CREATED', 'QA REVERTED', 'QA STOP WORK']),
  stopped: event(['QA'], ['QA CREATED', 'QA REVERTED'], {
    status: 'QA STOP WORK',
    QA: must('pending action to resume work'),
  }),
  // Work that was stopped permanently can be resumed too: the server doesn't store that the stop was permanent.
  resumed: event(['QA'], ['QA STOP WORK', 'QA CREATED'], works),
  'stopped for good': event(['QA'], ['QA STOP WORK'], works),
  submitted: event(['QA'], ['QA CREATED', 'QA REVERTED'], {
    status: 'QA SUBMITTED',
    QA: waits('pending verification'),
  }),
  returned: event([], ['QA SUBMITTED'], { status: 'QA REVERTED', QA: must('pending form update') }),
  completed: event([], ['QA SUBMITTED'], { status: 'QA COMPLETED', QA: rests('assessment completed') }),
  cancelled: event(['QA'], ['QA CREATED', 'QA REVERTED', 'QA STOP WORK'], {
    status: 'QA CANCELLED',
    QA: rests('cancelled'),
  }),

  inspected: event(['CI'], ['QA COMPLETED', 'CI CREATED', 'CI CANCELLED'], {
    status: 'CI CREATED',
    CI: must('pending form completion'),
  }),
  'inspection corrected': event(['CI'], ['CI REVERTED']),
  'handed in': event(['CI'], ['CI CREATED', 'CI REVERTED'], {
    status: 'CI SUBMITTED',
    CI: waits('pending verification'),
  }),
  'inspection returned': event([], ['CI SUBMITTED'], {
    status: 'CI REVERTED',
    CI: must('pending form update'),
  }),
  'inspection cancelled': event(['CI'], ['CI CREATED', 'CI REVERTED'], {
    status: 'CI CANCELLED',
    CI: rests('cancelled'),
  }),

  accepted: event([], ['CI SUBMITTED'], {
    status: 'CI COMPLETED',
    CI: rests('inspection completed'),
    REWORK: must('pending rework'),
  }),
  reworked: event(['REWORK'], ['pending rework'], {
    status: 'REWORK SUBMITTED',
    REWORK: rests('rework submitted'),
  }),
  'rework returned': event([], ['REWORK SUBMITTED'], {
    status: 'CI COMPLETED',
    REWORK: must('pending rework'),
  }),
};
