import { expect, test } from 'vitest';
import type { OpenPermit } from '../../permits/open-permit';
import { supervisorControls } from './supervisor-controls';

test.each([
  ['CREATED', 'edit'],
  // Whether he has to submit it, or to acknowledge a rejection, isn't known.
  ['REJECTED', ''],
  ['APPROVED', ''],
  ['ACCEPTED', 'end'],
  ['CLOSED', 'isOver'],
  ['CANCELLED', 'isOver'],
  ['a word that is new here', 'end'],
  ['not loaded', 'end'],
])('a permit without rows that is %s offers: %s', (permit_status, offered) => {
  const open = { record: { permit_status } } as OpenPermit;
  const { leave: _, ...controls } = supervisorControls(permit_status === 'not loaded' ? undefined : open);
  const names = Object.entries(controls).filter(([, isOffered]) => isOffered);
  expect(names.map(([name]) => name).join(' ')).toBe(offered);
});
