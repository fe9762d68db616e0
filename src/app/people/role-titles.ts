/** What a role is called, by the code under which people sign in. */
export const ROLE_TITLES: Record<string, string | undefined> = {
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
