import { type PermitStatus, type RoleAssignment, meaningOf } from '../permits/permit-record';
import type { EndedStatus } from './high-risk-permits.service';

export type HighRiskRole = 'REQUESTER' | 'SUPERVISOR' | 'PI';

interface ConsoleList {
  name: string;
  heading?: string;
  /** Selects its rows among the active permits. */
  shows?: (row: RoleAssignment) => boolean;
  /** Instead of `shows`: the list has ended permits with these statuses. */
  ended?: EndedStatus[];
}

interface Tab {
  name: string;
  lists: ConsoleList[];
}

const has = (row: RoleAssignment, ...statuses: PermitStatus[]) => statuses.includes(row.permit_status);
const isOpen = (row: RoleAssignment) =>
  !has(row, 'DRAFT', 'ACCEPTED') && !meaningOf(row.permit_status).isOver;
/** High-risk work starts with the approval. With an unknown status, it may be running, too. */
const isRunning = (row: RoleAssignment) =>
  has(row, 'APPROVED') || (isOpen(row) && meaningOf(row.permit_status).isAtWork);

/** A change request that the user has submitted as Requestor. Drafts aren't listed, nor are rows of other roles. */
const isRequested = ({ permit_change_status, role }: RoleAssignment) =>
  permit_change_status !== 'DRAFT' && role === 'REQUESTER';

/** The work has ended, or the user has to end it. A change request in such a row opens the permit itself. */
export function isAboutTheEnd({ permit_status, role_action }: RoleAssignment): boolean {
  return !!meaningOf(permit_status).hasEnded || role_action === 'start work and close';
}

const terminated: ConsoleList = { name: 'Terminated', heading: 'List of Permit', ended: ['TERMINATED'] };
const closed: ConsoleList = { name: 'Closed', heading: 'List of Permit', ended: ['CLOSED', 'AUTOCLOSED'] };

const tab = (name: string, shows: ConsoleList['shows']): Tab => ({ name, lists: [{ name, shows }] });
const history: Tab[] = [terminated, closed].map((list) => ({ name: list.name, lists: [list] }));

/**
 * The lists on the first screen of each role, with permits and change requests. The first tab, and each list in it, is shown
 * only while it has rows.
 */
export const CONSOLES: Record<HighRiskRole, Tab[]> = {
  REQUESTER: [tab('Active', (row) => isOpen(row) && (!row.permit_change_id || isRequested(row))), ...history],
  SUPERVISOR: [tab('Active', isOpen), ...history],
  PI: [
    {
      name: 'Active',
      lists: [
        // A permit stays approved while a change to it is requested.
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
