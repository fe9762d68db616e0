// What may happen to permits and change requests, a table for each kind. An entry reads: these roles may, in
// these statuses or while their own row says this, give the permit that status; from then on each role must act,
// waits, or rests, which takes the permit off its active list. The client compares many of the texts exactly.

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

/** What one role holder has to do next, as his row in the lists says it. */
export interface Duty {
  role_action: string;
  /** It is his turn. */
  in_app_action_needed: boolean;
  /** In his active list; otherwise only among the finished permits. */
  active: boolean;
}

export interface PermitEvent {
  by: string[];
  when: string[];
  to?: Status;
  /** By role. "one" is the row of the one person whom the event is about. */
  rows: Record<string, Duty>;
}

const must = (role_action: string): Duty => ({ role_action, in_app_action_needed: true, active: true });
const waits = (role_action: string): Duty => ({ role_action, in_app_action_needed: false, active: true });
export const rests = (role_action: string): Duty => ({
  role_action,
  in_app_action_needed: false,
  active: false,
});

function event(by: string[], when: string[], to?: Status, rows: PermitEvent['rows'] = {}): PermitEvent {
  return { by, when, to, rows };
}

const forFieldRoles = (duty: Duty) => ({ AGT: duty, SP: duty, AE: duty });

/** The work is over; only the issuer has still to say that he knows. */
const ended = (action: string) => ({
  ES: rests(action),
  ...forFieldRoles(rests(action)),
  REQUESTER: rests(action),
  SUPERVISOR: rests(action),
  PI: must('acknowledge completion'),
});

const dropped = { ...ended('cancelled'), PI: rests('cancelled') };

export const confinedSpaceEvents = {
  drafted: event(['ES'], ['DRAFT']),
  requested: event(['ES'], ['DRAFT'], 'CREATED', {
    ES: waits('to complete form'),
    ...forFieldRoles(must('to complete form')),
    PI: rests('pending submission'),
  }),
  changed: event(['ES', 'AGT', 'SP', 'AE'], ['DRAFT', 'CREATED', 'REJECTED', 'ACCEPTED']),
  'filled in': event(['AGT', 'SP', 'AE'], ['CREATED'], undefined, { one: waits('form completed') }),
  completed: event(['AGT', 'SP', 'AE'], ['CREATED'], undefined, { ES: must('review and submit') }),
  submitted: event(['ES'], ['review and submit', 'review and resubmit'], 'SUBMITTED', {
    ES: waits('pending PI approval'),
    ...forFieldRoles(waits('pending PI approval')),
    PI: must('approve or reject'),
  }),
  returned: event(['ES'], ['review and submit', 'review and resubmit'], 'REJECTED', {
    ES: must('review and resubmit'),
  }),
  approved: event(['PI'], ['approve or reject'], 'APPROVED', {
    ES: must('pending ES acceptance'),
    ...forFieldRoles(waits('pending acceptance')),
    PI: waits('pending acceptance'),
  }),
  rejected: event(['PI'], ['approve or reject'], 'REJECTED', {
    ES: must('acknowledge rejection'),
    ...forFieldRoles(waits('pending resubmission')),
    PI: rests('pending resubmission'),
  }),
  reopened: event(['ES'], ['acknowledge rejection'], undefined, { ES: must('review and resubmit') }),
  accepted: event(['ES'], ['pending ES acceptance'], 'ACCEPTED', {
    ES: must('start work and close'),
    ...forFieldRoles(waits('work in progress')),
    AE: must('declare entry and start work'),
    PI: rests('work in progress'),
  }),
  entered: event(['AE'], ['declare entry and start work'], undefined, { one: waits('work in progress') }),
  left: event(['ES'], ['ACCEPTED'], undefined, { one: waits('exited') }),
  closed: event(['ES'], ['ACCEPTED'], 'CLOSED', ended('work completed')),
  terminated: event(['ES'], ['ACCEPTED'], 'TERMINATED', ended('work terminated')),
  expired: event([], ['ACCEPTED'], 'AUTOCLOSED', ended('closed automatically')),
  acknowledged: event(['PI'], ['acknowledge completion'], undefined, {
    PI: rests('completion acknowledged'),
  }),
  cancelled: event(
    ['ES'],
    ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED', 'ACCEPTED'],
    'CANCELLED',
    dropped,
  ),
} satisfies Record<string, PermitEvent>;

const amend = { REQUESTER: must('amend and resubmit'), SUPERVISOR: waits('pending ammendment') };

export const highRiskEvents = {
  drafted: event(['REQUESTER'], ['DRAFT']),
  requested: event(['REQUESTER'], ['DRAFT'], 'CREATED', {
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and submit'),
    PI: rests('pending submission'),
  }),
  changed: event(['REQUESTER', 'SUPERVISOR'], ['DRAFT', 'CREATED', 'REJECTED']),
  amended: event(['REQUESTER', 'SUPERVISOR'], ['REJECTED'], undefined, {
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review and resubmit'),
  }),
  submitted: event(['SUPERVISOR'], ['review and submit', 'review and resubmit'], 'SUBMITTED', {
    REQUESTER: waits('pending PI approval'),
    SUPERVISOR: waits('pending PI approval'),
    PI: must('approve or reject'),
  }),
  returned: event(['SUPERVISOR'], ['review and submit', 'review and resubmit'], 'REJECTED', amend),
  approved: event(['PI'], ['approve or reject'], 'APPROVED', {
    REQUESTER: waits('work in progress'),
    SUPERVISOR: must('start work and close'),
    PI: waits('work in progress'),
  }),
  rejected: event(['PI'], ['approve or reject'], 'REJECTED', { ...amend, PI: rests('pending resubmission') }),
  modified: event(['REQUESTER'], ['APPROVED']),
  closed: event(['SUPERVISOR'], ['APPROVED'], 'CLOSED', ended('work completed')),
  terminated: event(['SUPERVISOR'], ['APPROVED'], 'TERMINATED', ended('work terminated')),
  expired: event([], ['APPROVED'], 'AUTOCLOSED', ended('closed automatically')),
  acknowledged: event(['PI'], ['acknowledge completion'], undefined, {
    PI: rests('completion acknowledged'),
  }),
  cancelled: event(
    ['REQUESTER', 'SUPERVISOR'],
    ['DRAFT', 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED'],
    'CANCELLED',
    dropped,
  ),
} satisfies Record<string, PermitEvent>;

const refused = {
  REQUESTER: must('cancel request'),
  SUPERVISOR: waits('cancel request'),
  PI: rests('change rejected'),
};

/** The permit itself stays approved while a change to it is asked for. */
export const changeRequestEvents = {
  drafted: event(['REQUESTER'], ['DRAFT'], 'DRAFT', { REQUESTER: must('pending form completion') }),
  requested: event(['REQUESTER'], ['DRAFT'], 'CREATED', {
    REQUESTER: waits('pending supervisor review'),
    SUPERVISOR: must('review change request'),
    PI: rests('pending submission'),
  }),
  submitted: event(['SUPERVISOR'], ['review change request'], 'SUBMITTED', {
    REQUESTER: waits('pending PI approval'),
    SUPERVISOR: waits('pending PI approval'),
    PI: must('approve or reject'),
  }),
  returned: event(['SUPERVISOR'], ['review change request'], 'REJECTED', refused),
  approved: event(['PI'], ['approve or reject'], 'APPROVED', {
    REQUESTER: rests('change approved'),
    SUPERVISOR: rests('change approved'),
    PI: rests('change approved'),
  }),
  rejected: event(['PI'], ['approve or reject'], 'REJECTED', refused),
  cancelled: event(
    ['REQUESTER', 'SUPERVISOR'],
    ['DRAFT', 'CREATED', 'SUBMITTED', 'REJECTED'],
    'CANCELLED',
    dropped,
  ),
} satisfies Record<string, PermitEvent>;
