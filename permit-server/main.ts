/*
 * Starts the permit server, fills its world with demo permits and checklists and prints which
 * accounts to log in with. The order matters: the server hands out the world, the run id has to be
 * set before records are made, and the lists at the end read the people and states of that same
 * world.
 */
import { mayTake } from './candidates.ts';
import { isCertified } from './certificates.ts';
import { demoChecklists } from './demo/checklists.ts';
import { demoPermits } from './demo/permits.ts';
import { DEMO_PASSWORD, type Person } from './people.ts';
import type { State } from './places.ts';
import { startPermitServer } from './server.ts';

/** The development server forwards "/api" to this port. */
const PORT = 3100;

/**
 * The inner keys have to match the role strings of the people exactly; the names beside them are
 * just for printing.
 */
const MODULES: Record<string, Record<string, string>> = {
  'Confined Space': {
    '1:ES': 'Entry Supervisor',
    '1:AGT': 'Authorised Gas Tester',
    '1:SP': 'Stand-by Person',
    '1:AE': 'Authorised Entrant',
    '1:PI': 'Permit Issuer',
  },
  'High Risk': { '2:REQUESTER': 'Requestor', '2:SUPERVISOR': 'Supervisor', '2:PI': 'Permit Issuer' },
  'SSTA / SSKA': { '3:REQUESTER': 'Requestor', '3:SUPERVISOR': 'Supervisor' },
  'Compliance Management': {
    '4:QA': 'Quality Assessment',
    '4:CI': 'Compliance Inspection',
    '4:REWORK': 'Rework',
  },
};

/** Special cases to try, and which accounts show them. */
const CASES: [name: string, isCase: (person: Person) => boolean][] = [
  ['Password expired', ({ password_status }) => password_status === 'EXPIRED'],
  ['Password expires soon', ({ password_status }) => password_status === 'EXPIRING'],
  ['Must choose a password', ({ password_status }) => password_status === 'NOT_SET'],
  ['Face not enrolled', ({ enrolled }) => !enrolled],
  [
    'No valid certificate',
    ({ roles, certificates }) => roles.some((role) => !isCertified(certificates, role.split(':')[1])),
  ],
  ['Works in one state only', ({ states }) => states?.length === 1],
  ['Of a TP contractor', ({ contractor }) => !!contractor?.is_TP],
  ['Of another company', ({ tenant_id }) => tenant_id !== 'tenant-1'],
];

const { world } = await startPermitServer({ port: PORT });
// Phones keep drafts by id: after a restart, a new permit must not open with what was entered in an earlier one.
world.runId = `${Date.now().toString(36)}-`;
demoPermits(world);
demoChecklists(world);

/**
 * Keeps surprises out of the lists by role. Ali is an Entry Supervisor, but his password has
 * expired, so he is printed under that special case instead.
 */
const isOrdinary = (person: Person) => !CASES.some(([, isCase]) => isCase(person));
function print(name: string, isMeant: (person: Person) => boolean): void {
  const usernames = world.people.filter(isMeant).map(({ username }) => username);
  console.log(`  ${name.padEnd(25)}${usernames.join(', ')}`);
}

console.log(`\nDemo accounts, all with the password ${DEMO_PASSWORD}`);
for (const [module, roles] of Object.entries(MODULES)) {
  console.log(`\n${module}`);
  for (const [role, name] of Object.entries(roles)) {
    // A person with several roles is printed under each of them.
    print(name, (person) => person.roles.includes(role) && isOrdinary(person));
  }
}
console.log('\nSpecial cases');
// The cases may overlap: Nurul has neither an enrolled face nor a password and appears in both
// lines.
for (const [name, isCase] of CASES) print(name, isCase);
/**
 * Only people of the state's own tenant count, since two tenants can have a state of the same name
 * under different ids. No Supervisor in people.ts has state-terengganu among their states.
 */
const isSupervised = ({ _id, tenant_id }: State) =>
  world.people.some((person) => person.tenant_id === tenant_id && mayTake(person, '2:SUPERVISOR', _id));
const unsupervised = world.states.filter((state) => !isSupervised(state)).map(({ name }) => name);
console.log(`  ${'No supervisor in'.padEnd(25)}${unsupervised.join(', ')}`);
console.log('\nZuvo is at http://localhost:4200. Ctrl+C ends it.');
