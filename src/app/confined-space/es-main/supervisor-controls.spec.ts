import { expect, test } from 'vitest';
import type { AeDeclaration } from '../../confined-work/confined-space-work';
import type { OpenPermit } from '../../permits/open-permit';
import type { RoleAssignment } from '../../permits/permit-record';
import { supervisorControls } from './supervisor-controls';

/** A running permit with one more entrant, who has never gone in. */
function running(row?: Partial<RoleAssignment>, ...declared: Partial<AeDeclaration>[]): OpenPermit {
  const roles = row && [
    { role: 'ES', role_user_id: 'aminah' },
    { role: 'AE', role_user_id: 'jamal', entry_time: null, exit_time: null },
    { role: 'AE', role_user_id: 'kumar', ...row },
  ];
  const form_segment_ae = [
    { ae_id: 'jamal', entry_time: null, exit_time: null },
    ...declared.map((times) => ({ ae_id: 'kumar', ...times })),
  ];
  const permit_forms = { permit_form_work_type_confined_space: { form_segment_ae } };
  return { record: { permit_status: 'ACCEPTED', permit_forms }, roles } as OpenPermit;
}

const UNKNOWN = /somebody may be inside/;
const EXIT = /recorded exit/;

test.each<[who: string, permit: OpenPermit | undefined, needs: string | RegExp]>([
  ['nobody has gone in', running({}, { entry_time: null, exit_time: null }), ''],
  ['one is inside', running({ entry_time: 1 }, { entry_time: 1, exit_time: null }), EXIT],
  ['he is out again', running({ entry_time: 1, exit_time: 2 }, { entry_time: 1, exit_time: 2 }), ''],
  ['he has corrected his declaration inside', running({ entry_time: 1 }, { entry_time: 1 }, {}), EXIT],
  ['only his declaration says that he is inside', running({}, { entry_time: 1 }), EXIT],
  ['his account is gone, so that no exit can be recorded', running({ entry_time: 1, role_user_id: '' }), ''],
  ['the team could not be loaded', running(), UNKNOWN],
  ['the permit could not be loaded', undefined, UNKNOWN],
])('work can be ended where %s', (_, permit, needs) => {
  const { end, closingNeeds } = supervisorControls(permit);
  expect(end).toBe(true);
  expect(closingNeeds).toMatch(needs || /^$/);
});

test.each([
  ['CREATED', 'edit'],
  // Whether he has to submit it, or to acknowledge a rejection, isn't known.
  ['REJECTED', ''],
  ['APPROVED', ''],
  ['ACCEPTED', 'end'],
  ['CLOSED', 'isOver'],
  ['CANCELLED', 'isOver'],
  ['a word that is new here', 'end'],
])('a permit without rows that is %s offers: %s', (permit_status, offered) => {
  const {
    closingNeeds: _,
    leave: __,
    ...controls
  } = supervisorControls({
    record: { permit_status },
  } as OpenPermit);
  const names = Object.entries(controls).filter(([, isOffered]) => isOffered);
  expect(names.map(([name]) => name).join(' ')).toBe(offered);
});
