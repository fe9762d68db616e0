import type { PermitStatus, RoleAssignment } from '../permits/permit-record';
import type { EndedStatus } from './high-risk-permits.service';

export type HighRiskRole = 'REQUESTER' | 'SUPERVISOR' | 'PI';

interface ConsoleList {
  name: string;
  /** Which rows of what is under way it shows; */
  shows?: (row: RoleAssignment) => boolean;
  /** or how the permits ended that it shows. */
  ended?: EndedStatus[];
}

interface Console {
  /** The first tab is offered only while there is something under way, and so is each of its lists. */
  tabs: { name: string; lists: ConsoleList[] }[];
  /** In these states a permit can be cancelled from the list. */
  cancels: PermitStatus[];
}

const has = (row: RoleAssignment, ...statuses: PermitStatus[]) => statuses.includes(row.permit_status);
const isOpen = (row: RoleAssignment) => has(row, 'CREATED', 'SUBMITTED', 'APPROVED', 'REJECTED');

const terminated: ConsoleList = { name: 'Terminated', ended: ['TERMINATED'] };
const closed: ConsoleList = { name: 'Closed', ended: ['CLOSED', 'AUTOCLOSED'] };

const tab = (name: string, shows: ConsoleList['shows']) => ({ name, lists: [{ name, shows }] });
const history = [terminated, closed].map((list) => ({ name: list.name, lists: [list] }));

/** What the first screen of each role lists, permits and requests to change one. */
export const CONSOLES: Record<HighRiskRole, Console> = {
  REQUESTER: {
    // A change that he began and left is nothing to wait for.
    tabs: [tab('Active', (row) => isOpen(row) && row.permit_change_status !== 'DRAFT'), ...history],
    cancels: ['CREATED', 'REJECTED'],
  },
  SUPERVISOR: {
    tabs: [tab('Active', isOpen), ...history],
    cancels: ['CREATED', 'SUBMITTED', 'REJECTED'],
  },
  PI: {
    tabs: [
      {
        name: 'Active',
        lists: [
          // A permit stays approved while it is asked to change it.
          {
            name: 'Pending',
            shows: (row) => has(row, 'SUBMITTED') || (has(row, 'APPROVED') && !!row.permit_change_id),
          },
          { name: 'Approved', shows: (row) => has(row, 'APPROVED') && !row.permit_change_id },
        ],
      },
      {
        name: 'Endorse',
        lists: [{ name: 'In Progress', shows: (row) => has(row, 'CLOSED', 'AUTOCLOSED', 'TERMINATED') }],
      },
      { name: 'History', lists: [terminated, closed] },
    ],
    cancels: [],
  },
};
