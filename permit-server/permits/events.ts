import { type Duty, type Events, eventAmong, must, rests, waits } from '../workflow.ts';

export type Status =
  | 'DRAFT'
  | 'CREATED'
  | 'SUBMITTED'
  | 'APPROVED'
  | 'ACCEPTED'
  | 'REJECTED'
  | 'CLOSED'
  | 'AUTOCLOSED'
  | 'TERMINATED'
  | 'CANCELLED';

export type Role = 'ES' | 'AGT' | 'SP' | 'AE' | 'REQUESTER' | 'SUPERVISOR' | 'PI';

const event = eventAmong<Status, Role>;

const fieldRoles = (duty: Duty) => ({ AGT: duty, SP: duty, AE: duty });
const allRoles = (duty: Duty) => ({
  ES: duty,
  ...fieldRoles(duty),
  REQUESTER: duty,
  SUPERVISOR: duty,
  PI: duty,
});

// The workflows of permits and change requests. After each event, a role has to act (`must`), waits for others (`waits`), or is
// finished (`rests`): then the permit has left that role's active list. The client compares many of these texts exactly.

/** The work is over, and the Permit Issuer has to acknowledge that. */
const ended = (action: string) => ({ ...allRoles(rests(action)), PI: must('acknowledge completion') });

export const confinedSpaceEvents: Events = {
  // A step of the draft is saved.
  drafted: event(['ES'], ['DRAFT']),
  requested: event(['ES'], ['DRAFT'], {
    status: 'CREATED',
    ES: waits('to complete form'),
    ...fieldRoles(must('to complete form')),
    PI: rests('pending submission'),
  }),
  // A role holder's own part is saved. If the permit was waiting for it, 'filled in' follows. After the last part, so does
  // 'all filled in'.
  changed: event(['ES', 'AGT', 'SP', 'AE'], ['DRAFT', 'CREATED', 'REJECTED', 'ACCEPTED']),
  'filled in': event(['AGT', 'SP', 'AE'], ['CREATED'], { one: waits('form completed') }),
  'all filled in': event(['AGT', 'SP', 'AE'], ['CREATED'], { ES: must('review and submit') }),
  submitted: event(['ES'], ['review and submit', 'review and resubmit'], {
    status: 'SUBMITTED',
    ES: waits('pending PI approval'),
    ...fieldRoles(waits('pending PI approval')),
    PI: must('approve or reject'),
  }),
  returned: event(['ES'], ['review and submit', 'review and resubmit'], {
    status: 'REJECTED',
    ES: must('review and resubmit'),
  }),
  approved: event(['PI'], ['approve or reject'], {
    status: 'APPROVED',
    ES: must('pending ES acceptance'),
    ...fieldRoles(waits('pending acceptance')),
    PI: waits('pending acceptance'),
  }),
  rejected: event(['PI'], ['approve or reject'], {
    status: 'REJECTED',
    ES: must('acknowledge rejection'),
    ...fieldRoles(waits('pending resubmission')),
    PI: rests('pending resubmission'),
  }),
  reopened: event(['ES'], ['acknowledge rejection'], { ES: must('review and resubmit') }),
  accepted: event(['ES'], ['pending ES acceptance'], {
    status: 'ACCEPTED',
    ES: must('start work and close'),
    ...fieldRoles(waits('work in progress')),
    AE: must('declare entry and start work'),
    PI: rests('work in progress'),
  }),
  entered: event(['AE'], ['declare entry and start work'], { one: waits('work in progress') }),
  left: event(['ES'], ['ACCEPTED'], { one: waits('exited') }),
  closed: event(['ES'], ['ACCEPTED'], { status: 'CLOSED', ...ended('work completed') }),
  terminated: event(['ES'], ['ACCEPTED'], { status: 'TERMINATED', ...ended('work terminated') }),
  // Triggered by the server itself.
  expired: event([], ['ACCEPTED'], { status: 'AUTOCLOSED', ...ended('closed automatically') }),
  acknowledged: event(['PI'], ['acknowledge completion'], { PI: rests('completion acknowledged') }),
  cancelled: event(['ES'], ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED', 'ACCEPTED'], {
    status: 'CANCELLED',
    ...allRoles(rests('cancelled')),
  }),
};

const TO_CORRECT = 'correct the permit';

export const highRiskEvents: Events = {
  drafted: event(['REQUESTER'], ['DRAFT']),
  requested: event(['REQUESTER'], ['DRAFT'], {
    status: 'CREATED',
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and submit'),
    PI: rests('pending submission'),
  }),
  // The work or its equipment is saved. The equipment is the last step, so saving it completes the correction of a rejected
  // permit.
  changed: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'REJECTED']),
  amended: event(['REQUESTER', 'SUPERVISOR'], ['REJECTED', TO_CORRECT], {
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and resubmit'),
  }),
  submitted: event(['SUPERVISOR'], ['review and submit', 'review and resubmit'], {
    status: 'SUBMITTED',
    REQUESTER: waits('pending PI approval'),
    SUPERVISOR: waits('pending PI approval'),
    PI: must('approve or reject'),
  }),
  // A permit that the Supervisor returns is CREATED. Only the Permit Issuer's rejection makes it REJECTED.
  returned: event(['SUPERVISOR'], ['review and submit', 'review and resubmit'], {
    status: 'CREATED',
    REQUESTER: must(TO_CORRECT),
    SUPERVISOR: waits('pending form completion'),
  }),
  approved: event(['PI'], ['approve or reject'], {
    status: 'APPROVED',
    REQUESTER: waits('work in progress'),
    SUPERVISOR: must('start work and close'),
    PI: waits('work in progress'),
  }),
  rejected: event(['PI'], ['approve or reject'], {
    status: 'REJECTED',
    REQUESTER: must(TO_CORRECT),
    SUPERVISOR: waits('pending ammendment'),
    PI: rests('pending resubmission'),
  }),
  // A request to change the running permit is started.
  modified: event(['REQUESTER'], ['APPROVED']),
  closed: event(['SUPERVISOR'], ['APPROVED'], { status: 'CLOSED', ...ended('work completed') }),
  terminated: event(['SUPERVISOR'], ['APPROVED'], { status: 'TERMINATED', ...ended('work terminated') }),
  expired: event([], ['APPROVED'], { status: 'AUTOCLOSED', ...ended('closed automatically') }),
  acknowledged: event(['PI'], ['acknowledge completion'], { PI: rests('completion acknowledged') }),
  cancelled: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED'], {
    status: 'CANCELLED',
    ...allRoles(rests('cancelled')),
  }),
};

/** Some servers treat a rejected permit as corrected when its first part is saved, although the other parts follow. */
export const highRiskEventsInHaste: Events = {
  ...highRiskEvents,
  'filled in': event(['REQUESTER', 'SUPERVISOR'], ['REJECTED', TO_CORRECT], {
    status: 'CREATED',
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and resubmit'),
  }),
};

/** Meanwhile, the permit itself stays approved. */
export const changeRequestEvents: Events = {
  drafted: event(['REQUESTER'], ['DRAFT'], { REQUESTER: must('pending form completion') }),
  requested: event(['REQUESTER'], ['DRAFT'], {
    status: 'CREATED',
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review change request'),
    PI: rests('pending submission'),
  }),
  submitted: event(['SUPERVISOR'], ['review change request'], {
    status: 'SUBMITTED',
    REQUESTER: waits('pending PI approval'),
    SUPERVISOR: waits('pending PI approval'),
    PI: must('approve or reject'),
  }),
  returned: event(['SUPERVISOR'], ['review change request'], {
    status: 'CREATED',
    REQUESTER: must('ask for it anew'),
    SUPERVISOR: waits('pending form completion'),
  }),
  approved: event(['PI'], ['approve or reject'], {
    status: 'APPROVED',
    ...allRoles(rests('change approved')),
  }),
  rejected: event(['PI'], ['approve or reject'], {
    status: 'REJECTED',
    REQUESTER: must('cancel request'),
    SUPERVISOR: waits('cancel request'),
    PI: rests('change rejected'),
  }),
  cancelled: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'SUBMITTED', 'REJECTED'], {
    status: 'CANCELLED',
    ...allRoles(rests('cancelled')),
  }),
};
