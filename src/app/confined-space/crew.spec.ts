import { expect, test } from 'vitest';
import type { AeDeclaration } from '../confined-work/confined-space-work';
import { nameOf } from '../people/person';
import type { OpenPermit } from '../permits/open-permit';
import type { RoleAssignment } from '../permits/permit-record';
import { closingNeeds, crewOf, isInside } from './crew';

/** Kumar's row in the list, if he has one, and each of his declarations. */
type Kumar = [row: Partial<RoleAssignment> | null, ...declared: Partial<AeDeclaration>[]];

/** A running permit with one more entrant, who has never gone in. */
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
  const ae_id = row?.role_user_id === '' ? null : { _id: 'kumar', full_name: 'Kumar' };
  const permit_forms = {
    permit_form_team_members: { ae_team_members: [null, { ae_id }] },
    permit_form_work_type_confined_space: { form_segment_ae },
  };
  return { record: { permit_status: 'ACCEPTED', permit_forms }, roles } as unknown as OpenPermit;
}

const NEVER = { entry_time: null, exit_time: null };
const IN = { entry_time: 1, exit_time: null };
const OUT = { entry_time: 1, exit_time: 2 };
const IN_AGAIN = { entry_time: 3, exit_time: null };

const NOTHING = /^$/;
const EXIT = /every entrant must be out/;
const LOOK = /Can't tell whether everyone is out/;

test.each<[needs: RegExp, who: string, kumar: Kumar]>([
  [NOTHING, 'he has never gone in', [NEVER, NEVER]],
  [NOTHING, 'he has never gone in, and nobody notes that', [{}, {}]],
  [EXIT, 'he is inside', [IN, IN]],
  [NOTHING, 'he is out', [OUT, OUT]],
  [EXIT, 'he has corrected his declaration inside', [{}, IN, {}]],
  [NOTHING, 'he has come out since he corrected it', [{}, IN, { exit_time: 2 }]],
  [EXIT, 'only his row says that he is inside', [IN, NEVER]],
  [EXIT, 'only his declaration says that he is inside', [NEVER, IN]],
  [NOTHING, 'only his row says that he is out', [OUT, IN]],
  [NOTHING, 'only his declaration says that he is out', [IN, OUT]],
  [EXIT, 'he has gone in again, by his row', [IN_AGAIN, OUT]],
  [EXIT, 'he has gone in again, by his declaration', [OUT, IN_AGAIN]],
  [EXIT, 'his first exit still stands there', [{ entry_time: 3, exit_time: 2 }, {}]],
  [EXIT, 'his row lacks his role', [{ role: '' }, IN]],
  [EXIT, 'the list lacks him', [null, IN]],
  [NOTHING, 'the list lacks him, and he is out', [null, OUT]],
  [NOTHING, 'the list lacks him, and he has never gone in', [null, NEVER]],
  [LOOK, 'the list lacks him, and his declaration his times', [null, {}]],
  [LOOK, 'only the team names him', [null]],
  // The closing photo has to show that he is out.
  [NOTHING, 'nobody can record his exit, for his account is gone', [{ ...IN, role_user_id: '' }, IN]],
])('closing needs %s where %s', (needs, _, kumar) => {
  expect(closingNeeds(running(kumar))?.text ?? '').toMatch(needs);
});

test('closing needs a look where the team or the permit could not be loaded', () => {
  expect(closingNeeds({ ...running([IN, NEVER]), roles: undefined })?.text).toMatch(LOOK);
  expect(closingNeeds({ ...running([IN, IN]), roles: undefined })?.text).toMatch(EXIT);
  const nobody = { record: { permit_status: 'ACCEPTED' }, roles: [{ role: 'ES' }] } as OpenPermit;
  expect(closingNeeds(nobody)?.text).toMatch(LOOK);
  expect(closingNeeds()?.text).toMatch(LOOK);
});

test('everybody has a row with his name, and with who is inside', () => {
  const told = (open: OpenPermit) =>
    crewOf(open).map((row) => `${row.role} ${nameOf(row.holder)}${isInside(row) ? ' inside' : ''}`);
  const permit = running([{ role: '' }, IN]);
  const team = ['ES Aminah', 'AE Name not known', 'AE Kumar inside'];
  expect(told(permit)).toEqual(team);
  expect(told(running([null, IN]))).toEqual(team);
  expect(told({ ...permit, roles: undefined })).toEqual(team.slice(1));
});
