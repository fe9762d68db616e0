/** The titles of roles, by the codes that the sign-in uses. */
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

/** The server may send other codes, too. */
export const ROLE_TITLES: typeof TITLES & Record<string, string | undefined> = TITLES;
