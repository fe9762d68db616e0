/*
 * Expands a compact staff table into full person records with employer, roles, certificates and
 * password status. The table is flattened once on import, each entry is joined with its tenant
 * and, where it names one, its contractor, and demoCertificate turns each certificate word into a
 * record. The order of the table counts, because it also gives people the numbers in their ic and
 * phone number. closeAccount works on the people of a given world instead.
 */
import { type Certificate, certificateTypes } from '../certificates.ts';
import { DEMO_PASSWORD, type Person } from '../people.ts';
import type { World } from '../world.ts';
import { demoContractors, demoTenants } from './companies.ts';
import { demoStates } from './places.ts';

/**
 * Roles and certificates are words with one space between them. A role is a number, a colon and a
 * name, such as 1:ES. The fields in the last element win over those that the entry would otherwise
 * get.
 */
type Entry = [
  username: string,
  full_name: string,
  roles: string,
  certificates?: string,
  more?: Partial<Person>,
];

/** The first person in each role is the one who acts on the demo's permits. */
const STAFF: { tenant: string; contractor?: string; people: Entry[] }[] = [
  {
    tenant: 'tenant-1',
    contractor: 'contractor-1',
    people: [
      ['aminah', 'Aminah binti Yusof', '1:ES', 'es'],
      ['farid', 'Farid bin Hassan', '1:AGT', 'agt'],
      ['siti', 'Siti Nur Aisyah', '1:SP', 'sp'],
      ['kumar', 'Kumar a/l Rajan', '1:AE', 'ae'],
      ['jamal', 'Jamal bin Idris', '1:AE', 'ae tower'],
      ['devi', 'Devi a/p Suresh', '1:AE', 'ae tower'],
      ['chong', 'Chong Wei Han', '1:AGT 1:AE', 'agt ae crane'],
      ['lina', 'Lina binti Omar', '1:SP', 'sp scaffold'],
      ['osman', 'Osman bin Daud', '1:AGT 1:AE 1:SP', 'agt:EXPIRED ae:EXPIRED sp:EXPIRED'],
      ['ravi', 'Ravi a/l Muthu', '1:AGT 1:AE 1:SP'],
      ['hafiz', 'Hafiz bin Salleh', '2:REQUESTER 3:REQUESTER'],
      ['suria', 'Suria binti Ahmad', '2:REQUESTER 3:REQUESTER', '', { states: ['state-selangor'] }],
      ['ismail', 'Ismail bin Yaakob', '2:SUPERVISOR 3:SUPERVISOR', 'tower scaffold'],
      [
        'grace',
        'Grace Lim Su Ann',
        '2:SUPERVISOR 3:SUPERVISOR',
        'crane:EXPIRED',
        { states: ['state-sabah'] },
      ],
      ['bala', 'Bala a/l Krishnan', '4:REWORK'],
      ['fatin', 'Fatin binti Razak', '4:REWORK'],
      [
        'yusof',
        'Yusof bin Karim',
        '1:ES 1:AGT 2:REQUESTER 2:SUPERVISOR 3:REQUESTER 3:SUPERVISOR 4:REWORK',
        'es agt',
      ],
      ['ali', 'Ali bin Osman', '1:ES', 'es', { password_status: 'EXPIRED' }],
      ['mei', 'Tan Mei Ling', '1:ES', 'es', { password_status: 'EXPIRING' }],
      ['wong', 'Wong Kah Fai', '1:ES', 'es', { password_status: 'NOT_SET' }],
      ['zul', 'Zulkifli bin Mat', '1:ES', 'es', { enrolled: false }],
      ['nurul', 'Nurul Huda', '1:ES', 'es', { enrolled: false, password_status: 'NOT_SET' }],
    ],
  },
  {
    tenant: 'tenant-1',
    contractor: 'contractor-2',
    people: [
      ['dayang', 'Dayang Ku Intan', '1:ES 2:REQUESTER', 'es'],
      ['jeffri', 'Jeffri anak Jalong', '1:AGT 1:AE 2:SUPERVISOR', 'agt ae'],
    ],
  },
  {
    tenant: 'tenant-1',
    people: [
      ['noraini', 'Noraini binti Zakaria', '1:PI 2:PI'],
      [
        'hassan',
        'Hassan bin Ibrahim',
        '1:PI 2:PI',
        '',
        { contact_num: undefined, user_number: '0377001100' },
      ],
      ['rosli', 'Rosli bin Gani', '1:PI 2:PI', '', { states: ['state-sabah'] }],
      ['halim', 'Halim bin Nordin', '1:ES', 'es'],
      ['nadia', 'Nadia binti Rahim', '2:REQUESTER 3:REQUESTER'],
      ['azman', 'Azman bin Ghazali', '2:SUPERVISOR 3:SUPERVISOR'],
      ['zainab', 'Zainab binti Latif', '4:QA'],
      ['daniel', 'Daniel Tan Jun Kit', '4:QA 4:CI'],
      ['gopal', 'Gopal a/l Nair', '4:CI'],
    ],
  },
  {
    tenant: 'tenant-2',
    contractor: 'contractor-3',
    people: [
      ['rosnah', 'Rosnah binti Jikol', '1:ES 1:AGT 2:REQUESTER 3:REQUESTER 4:REWORK', 'es agt'],
      ['peter', 'Peter Gimbang', '1:AE 1:SP 2:SUPERVISOR 3:SUPERVISOR', 'ae sp'],
      ['agnes', 'Agnes Majalang', '1:AE 1:SP', 'ae sp'],
    ],
  },
  { tenant: 'tenant-2', people: [['stephen', 'Stephen Kiob', '1:PI 2:PI 4:QA 4:CI']] },
  {
    tenant: 'tenant-3',
    contractor: 'contractor-4',
    people: [
      ['latifah', 'Latifah binti Saad', '1:ES 1:AGT 2:REQUESTER 3:REQUESTER 4:REWORK', 'es agt'],
      ['murad', 'Murad bin Jalil', '1:AE 1:SP 2:SUPERVISOR 3:SUPERVISOR', 'ae sp'],
      ['sofia', 'Sofia binti Hadi', '1:AE 1:SP', 'ae sp'],
    ],
  },
  { tenant: 'tenant-3', people: [['victor', 'Victor Raj', '1:PI 2:PI 4:QA 4:CI']] },
];

/**
 * Taking the people out of a group leaves its tenant and contractor ids, which go with each entry
 * as its employer.
 */
const ENTRIES = STAFF.flatMap(({ people, ...employer }) => people.map((entry) => ({ employer, entry })));

/** Terengganu has no Supervisor for high-risk work. */
const SUPERVISED = demoStates.map(({ _id }) => _id).filter((state) => state !== 'state-terengganu');

/**
 * This runs on import and calls demoCertificate, which stands further down. That works because
 * function declarations are hoisted; as a const arrow function it would not be initialised yet.
 */
export const demoPeople: Person[] = ENTRIES.map(({ employer, entry }, index) => {
  const [username, full_name, roles, certificates = '', more] = entry;
  // A wrong tenant id stops the import when the tenant's _id is read. A wrong contractor id does
  // not: the person silently counts as the tenant's own staff, with user_role 3 instead of 6.
  const tenant = demoTenants.find(({ _id }) => _id === employer.tenant)!;
  const contractor = demoContractors.find(({ _id }) => _id === employer.contractor);
  // The index runs on through all groups. Kumar, at index 3, gets 03 and so the ic 803101-14-5003
  // and the contact number 0123000003. An entry inserted higher up shifts the numbers of everyone
  // below it.
  const number = String(index).padStart(2, '0');
  // The overrides are spread last. Grace is a Supervisor and would get all states in SUPERVISED,
  // but her entry narrows them to state-sabah. Splitting an empty certificate text gives one empty
  // word, which has to be filtered out because no certificate type matches it.
  return {
    _id: `person-${username}`,
    username,
    password: DEMO_PASSWORD,
    full_name,
    email: `${username}@kavrena.example`,
    ic: `8${number}101-14-50${number}`,
    contact_num: `01230000${number}`,
    user_role: contractor ? 6 : 3,
    tenant_id: tenant._id,
    tenant,
    contractor_id: contractor?._id,
    contractor,
    roles: roles.split(' '),
    certificates: certificates.split(' ').filter(Boolean).map(demoCertificate),
    ...(roles.includes('2:SUPERVISOR') && { states: SUPERVISED }),
    enrolled: true,
    ...more,
  };
});

/** "agt" is a valid certificate of a gas tester, "agt:EXPIRED" an expired one. */
function demoCertificate(text: string): Certificate {
  // For "agt:EXPIRED" this gives agt and EXPIRED; for "agt" alone the status falls back to VALID.
  const [type, status = 'VALID'] = text.split(':');
  // A word without a matching certificate type makes the destructuring throw, so a typing error in
  // the table shows at startup.
  const { _id, name } = certificateTypes.find((known) => known._id === `certificate-${type}`)!;
  // Status and date are both set from the word, not one from the other by the clock, so they have
  // to be changed together.
  return {
    certificate_type_id: _id,
    certificate_type_name: name,
    expire_date: status === 'VALID' ? '31-12-2035' : '31-03-2025',
    status: status as Certificate['status'],
  };
}

/** Deletes a person's account. Records that refer to the person stay. */
export function closeAccount(world: World, id: string): void {
  // The list is replaced, not changed in place. A copy of the world made earlier, such as the past
  // world of replay, still holds the old list. An unknown id removes nobody.
  world.people = world.people.filter((person) => person._id !== id);
}
