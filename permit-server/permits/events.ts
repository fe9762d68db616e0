import { type Duty, type Events, eventAmong, must, rests, waits } from '../course.ts';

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
const everybody = (duty: Duty) => ({
  ES: duty,
  ...fieldRoles(duty),
  REQUESTER: duty,
  SUPERVISOR: duty,
  PI: duty,
});

// What may happen to permits and change requests, a table for each kind: who lets it happen, when it fits, and
// what everybody reads from then on. A role must act, waits for others, or rests: then the permit has left its
// active list. The client compares many of these texts exactly.

/** The work is over; the issuer has still to say that he knows. */
const ended = (action: string) => ({ ...everybody(rests(action)), PI: must('acknowledge completion') });

export const confinedSpaceEvents: Events = {
  // A step of the draft is saved.
  drafted: event(['ES'], ['DRAFT']),
  requested: event(['ES'], ['DRAFT'], {
    status: 'CREATED',
    ES: waits('to complete form'),
    ...fieldRoles(must('to complete form')),
    PI: rests('pending submission'),
  }),
  // Somebody's own part is saved; then it is filled in, if it was waited for, and with the last one all are.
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
  // The server does this itself.
  expired: event([], ['ACCEPTED'], { status: 'AUTOCLOSED', ...ended('closed automatically') }),
  acknowledged: event(['PI'], ['acknowledge completion'], { PI: rests('completion acknowledged') }),
  cancelled: event(['ES'], ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED', 'ACCEPTED'], {
    status: 'CANCELLED',
    ...everybody(rests('cancelled')),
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
  // The work or its equipment is saved; the equipment comes last and so amends a rejected permit.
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
  // Only the issuer's rejection changes how the permit stands.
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
  // A request to change the running permit is begun.
  modified: event(['REQUESTER'], ['APPROVED']),
  closed: event(['SUPERVISOR'], ['APPROVED'], { status: 'CLOSED', ...ended('work completed') }),
  terminated: event(['SUPERVISOR'], ['APPROVED'], { status: 'TERMINATED', ...ended('work terminated') }),
  expired: event([], ['APPROVED'], { status: 'AUTOCLOSED', ...ended('closed automatically') }),
  acknowledged: event(['PI'], ['acknowledge completion'], { PI: rests('completion acknowledged') }),
  cancelled: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED'], {
    status: 'CANCELLED',
    ...everybody(rests('cancelled')),
  }),
};

/** Some servers take a permit as corrected with the first part of it that is saved: the others follow. */
export const highRiskEventsInHaste: Events = {
  ...highRiskEvents,
  'filled in': event(['REQUESTER', 'SUPERVISOR'], ['REJECTED', TO_CORRECT], {
    status: 'CREATED',
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and resubmit'),
  }),
};

/** The permit itself stays approved meanwhile. */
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
    ...everybody(rests('change approved')),
  }),
  rejected: event(['PI'], ['approve or reject'], {
    status: 'REJECTED',
    REQUESTER: must('cancel request'),
    SUPERVISOR: waits('cancel request'),
    PI: rests('change rejected'),
  }),
  cancelled: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'SUBMITTED', 'REJECTED'], {
    status: 'CANCELLED',
    ...everybody(rests('cancelled')),
  }),
};
