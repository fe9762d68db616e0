import { type PermitStatus, type RoleAssignment, meaningOf } from '../permits/permit-record';
import type { EndedStatus } from './high-risk-permits.service';

export type HighRiskRole = 'REQUESTER' | 'SUPERVISOR' | 'PI';

interface ConsoleList {
  name: string;
  heading?: string;
  /** Which rows of what is under way it shows; */
  shows?: (row: RoleAssignment) => boolean;
  /** or how the permits ended that it shows. */
  ended?: EndedStatus[];
}

interface Tab {
  name: string;
  lists: ConsoleList[];
}

const has = (row: RoleAssignment, ...statuses: PermitStatus[]) => statuses.includes(row.permit_status);
const isOpen = (row: RoleAssignment) =>
  !has(row, 'DRAFT', 'ACCEPTED') && !meaningOf(row.permit_status).isOver;
/** High-risk work begins with the approval. It may go on in a state that is new here. */
const isRunning = (row: RoleAssignment) =>
  has(row, 'APPROVED') || (isOpen(row) && meaningOf(row.permit_status).isAtWork);

/** A change that he began and left is nothing to wait for, nor is one that waits for him in another role. */
const isAskedFor = ({ permit_change_status, role }: RoleAssignment) =>
  permit_change_status !== 'DRAFT' && role === 'REQUESTER';

/** Where the work has ended, or is to, that is what is decided: a request to change its permit leads there, too. */
export function isAboutTheEnd({ permit_status, role_action }: RoleAssignment): boolean {
  return !!meaningOf(permit_status).hasEnded || role_action === 'start work and close';
}

const terminated: ConsoleList = { name: 'Terminated', heading: 'List of Permit', ended: ['TERMINATED'] };
const closed: ConsoleList = { name: 'Closed', heading: 'List of Permit', ended: ['CLOSED', 'AUTOCLOSED'] };

const tab = (name: string, shows: ConsoleList['shows']): Tab => ({ name, lists: [{ name, shows }] });
const history: Tab[] = [terminated, closed].map((list) => ({ name: list.name, lists: [list] }));

/**
 * What the first screen of each role lists, permits and requests to change one. The first tab is offered only while
 * there is something under way, and so is each of its lists.
 */
export const CONSOLES: Record<HighRiskRole, Tab[]> = {
  REQUESTER: [tab('Active', (row) => isOpen(row) && (!row.permit_change_id || isAskedFor(row))), ...history],
  SUPERVISOR: [tab('Active', isOpen), ...history],
  PI: [
    {
      name: 'Active',
      lists: [
        // A permit stays approved while it is asked to change it.
        {
          name: 'Pending',
          shows: (row) => has(row, 'SUBMITTED') || (isRunning(row) && !!row.permit_change_id),
        },
        { name: 'Approved', heading: 'Permit', shows: (row) => isRunning(row) && !row.permit_change_id },
      ],
    },
    {
      name: 'Endorse',
      lists: [
        { name: 'In Progress', heading: 'Permit', shows: (row) => !!meaningOf(row.permit_status).hasEnded },
      ],
    },
    { name: 'History', lists: [closed, terminated] },
  ],
};
