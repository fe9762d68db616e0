/** What a role is called, by the code under which people sign in. */
const TITLES = {
  ES: 'Entry Supervisor',
  AGT: 'Authorised Gas Tester',
  AE: 'Authorised Entrant',
  SP: 'Stand-by Person',
  PI: 'Permit Issuer',
  REQUESTER: 'Requestor',
  SUPERVISOR: 'Supervisor',
  QA: 'Quality Assessment',
  CI: 'Compliance Inspection',
  REWORK: 'Rework',
};

export type RoleCode = keyof typeof TITLES;

/** A code may come from the server, and be none of these. */
export const ROLE_TITLES: typeof TITLES & Record<string, string | undefined> = TITLES;
