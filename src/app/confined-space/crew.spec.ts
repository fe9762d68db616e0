/*
 * Checks who counts as inside a confined space, and so when a permit may be closed, when there is
 * a danger to show, and which rows the crew list has. `running()` builds a permit from Kumar's row
 * and declarations, which are the two sources that `crew.ts` combines. The cases let these sources
 * disagree or leave one out, and expect doubt to block closing.
 */
import { expect, test } from 'vitest';
import type { AeDeclaration } from '../confined-work/confined-space-work';
import { nameOf } from '../people/person';
import type { OpenPermit } from '../permits/open-permit';
import type { PermitStatus, RoleAssignment } from '../permits/permit-record';
import { closingNeeds, crewOf, dangersOf, isInside } from './crew';

/** Kumar's row in the list of roles, if there is one, and each of Kumar's declarations. */
type Kumar = [row: Partial<RoleAssignment> | null, ...declared: Partial<AeDeclaration>[]];

/** A permit with work in progress. Its other entrant, Jamal, has never gone in. */
function running([row, ...declared]: Kumar): OpenPermit {
  const roles = [
    { role: 'ES', role_user_id: 'aminah', role_user_fullname: 'Aminah' },
    { role: 'AE', role_user_id: 'jamal', entry_time: null, exit_time: null },
    ...(row ? [{ role: 'AE', role_user_id: 'kumar', ...row }] : []),
  ];
  const form_segment_ae = [
    { ae_id: 'jamal', entry_time: null, exit_time: null },
    ...declared.map((times) => ({ ae_id: 'kumar', ...times })),
  ];
  // An empty `role_user_id` stands for a deleted account, so the team loses Kumar as well. The
  // `null` before this entrant checks that empty places in the team are skipped.
  const ae_id = row?.role_user_id === '' ? null : { _id: 'kumar', full_name: 'Kumar' };
  const permit_forms = {
    permit_form_team_members: { ae_team_members: [null, { ae_id }] },
    permit_form_work_type_confined_space: { form_segment_ae },
  };
  return { record: { permit_status: 'ACCEPTED', permit_forms }, roles } as unknown as OpenPermit;
}

/**
 * The keys matter even when their values are null: `mayMissEntrant()` tests with `in`. So without
 * a row, `NEVER` says that Kumar hasn't gone in, while `{}` says nothing and leads to `RELOAD`.
 */
const NEVER = { entry_time: null, exit_time: null };
const IN = { entry_time: 1, exit_time: null };
const OUT = { entry_time: 1, exit_time: 2 };
/**
 * Entry 3 is later than exit 2 of `OUT`, so the two together mean inside. `IN` with `OUT` means
 * outside, as exit 2 follows entry 1.
 */
const IN_AGAIN = { entry_time: 3, exit_time: null };

const NO_ISSUE = /^$/;
const EXIT = /every entrant must be out/;
const RELOAD = /Can't tell whether everyone is out/;

test.each<[issue: RegExp, state: string, kumar: Kumar]>([
  [NO_ISSUE, 'has never gone in', [NEVER, NEVER]],
  [NO_ISSUE, 'has never gone in, and has no times', [{}, {}]],
  [EXIT, 'is inside', [IN, IN]],
  [NO_ISSUE, 'is out', [OUT, OUT]],
  [EXIT, 'has corrected the declaration while inside', [{}, IN, {}]],
  [NO_ISSUE, 'has come out since correcting the declaration', [{}, IN, { exit_time: 2 }]],
  [EXIT, 'is inside, but only by the row', [IN, NEVER]],
  [EXIT, 'is inside, but only by the declaration', [NEVER, IN]],
  [NO_ISSUE, 'is out, but only by the row', [OUT, IN]],
  [NO_ISSUE, 'is out, but only by the declaration', [IN, OUT]],
  [EXIT, 'has gone in again, by the row', [IN_AGAIN, OUT]],
  [EXIT, 'has gone in again, by the declaration', [OUT, IN_AGAIN]],
  [EXIT, 'has gone in again, and the first exit is still in the row', [{ entry_time: 3, exit_time: 2 }, {}]],
  [EXIT, 'is inside, and the row has no role', [{ role: '' }, IN]],
  [EXIT, 'is inside, and has no row', [null, IN]],
  [NO_ISSUE, 'is out, and has no row', [null, OUT]],
  [NO_ISSUE, 'has never gone in, and has no row', [null, NEVER]],
  [RELOAD, 'has no row, and a declaration without times', [null, {}]],
  [RELOAD, 'is only in the team', [null]],
  // The closing photo has to show Kumar outside.
  [NO_ISSUE, 'is inside, but has no account any more', [{ ...IN, role_user_id: '' }, IN]],
])('closingNeeds() returns %s if Kumar %s', (issue, _, kumar) => {
  // Without an issue the result is undefined. It becomes an empty string here, which is what
  // `NO_ISSUE` matches.
  expect(closingNeeds(running(kumar))?.text ?? '').toMatch(issue);
});

test('asks for a reload before closing if the team or the permit could not be loaded', () => {
  // Kumar's entry was only in the row, so without the list nobody seems to be inside. The missing
  // list itself has to raise the doubt.
  expect(closingNeeds({ ...running([IN, NEVER]), roles: undefined })?.text).toMatch(RELOAD);
  // Here the declaration still shows Kumar inside, and a known person inside comes before the
  // request to reload.
  expect(closingNeeds({ ...running([IN, IN]), roles: undefined })?.text).toMatch(EXIT);
  const withoutEntrants = { record: { permit_status: 'ACCEPTED' }, roles: [{ role: 'ES' }] } as OpenPermit;
  expect(closingNeeds(withoutEntrants)?.text).toMatch(RELOAD);
  expect(closingNeeds()?.text).toMatch(RELOAD);
});

test.each<[PermitStatus, isUnknown: boolean]>([
  ['APPROVED', false],
  ['ACCEPTED', true],
  ['TERMINATED', true],
  ['CANCELLED', false],
])(
  'a permit that is %s, without its list of roles, may have people inside: %s',
  (permit_status, isUnknown) => {
    // Kumar is out and Jamal never went in, so no recorded entry can cause the danger. The missing
    // list and the status decide alone.
    const { record } = running([OUT, OUT]);
    const dangers = dangersOf({ record: { ...record, permit_status } });
    expect(dangers.includes("Can't tell whether everyone is out")).toBe(isUnknown);
  },
);

test('returns a row for each role holder, with the name and whether this person is inside', () => {
  const summaries = (open: OpenPermit) =>
    crewOf(open).map((row) => `${row.role} ${nameOf(row.holder)}${isInside(row) ? ' inside' : ''}`);
  // The row has neither a role nor a name. The role comes from the matching declaration, the name
  // from the team.
  const permit = running([{ role: '' }, IN]);
  // Jamal is missing from the team and his row has no name, hence the substitute. The order counts
  // too: entrants without a row come after the listed ones.
  const team = ['ES Aminah', 'AE Name not known', 'AE Kumar inside'];
  expect(summaries(permit)).toEqual(team);
  expect(summaries(running([null, IN]))).toEqual(team);
  // Aminah is known from the list of roles alone, so she drops out without it. Both entrants are
  // rebuilt from their declarations.
  expect(summaries({ ...permit, roles: undefined })).toEqual(team.slice(1));
});
