import { expect, test } from 'vitest';
import type { OpenPermit } from '../../permits/open-permit';
import { supervisorControls } from './supervisor-controls';

test.each([
  ['CREATED', 'edit'],
  // It is unknown whether the Entry Supervisor has to submit it, or to acknowledge a rejection.
  ['REJECTED', ''],
  ['APPROVED', ''],
  ['ACCEPTED', 'end'],
  ['CLOSED', 'isOver'],
  ['CANCELLED', 'isOver'],
  ['an unknown status', 'end'],
  ['not loaded', 'end'],
])('offers the right actions for a permit without role assignments (%s): %s', (permit_status, offered) => {
  const open = { record: { permit_status } } as OpenPermit;
  const { leave: _, ...controls } = supervisorControls(permit_status === 'not loaded' ? undefined : open);
  const names = Object.entries(controls).filter(([, isOffered]) => isOffered);
  expect(names.map(([name]) => name).join(' ')).toBe(offered);
});
