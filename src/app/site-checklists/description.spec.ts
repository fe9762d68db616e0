/*
 * Checks the functions behind the form of a draft's first steps: the way from record to form and
 * back, the step that "Edit" opens, and the merging of two phones' forms. They work on plain
 * objects, so no Angular setup is needed.
 */
import { expect, test } from 'vitest';
import type { SsChecklistRecord } from './checklist';
import { STEPS, describedIn, detailsRequest, mergeDescriptions, stepToEdit } from './description';

const details = {
  order_number_category: 'Dalvo',
  vendor_number: '100200',
  checklist_title: 'LOR-1',
  checklist_location: [2.5, 101.68685] as [number, number],
  type_work_id: 'w1',
  type_work: 'Civil Work',
  administrative_division_id: 'state-johor',
  checklist_coordinate: { lat: 'N 2.50', long: 'W 101.68685', address: null },
  division_value_ids: ['v1', 'v2'],
  division_id: 'd1',
  supervisor_id: 's1',
};
const draft = (more: Partial<SsChecklistRecord>): SsChecklistRecord => ({
  _id: 'c1',
  checklist_type: 1,
  checklist_status: 'CREATED',
  ...more,
});

// In the form a null team becomes an empty list, which `detailsRequest` turns back into null,
// while undefined stays undefined. The type goes in as the number 1 and returns as text.
test.each([undefined, null])('sends a stored draft back unchanged, with a team of %s', (team) => {
  const stored = { ...details, field_team_members: team };
  const request = detailsRequest('c1', describedIn(draft({ checklist_type: 1, checklist_details: stored })));
  expect(request).toEqual({ _id: 'c1', checklist_type: '1', checklist_details: stored });
});

const checklist_segment = [{ name: 'Tools' }];
// A null team leads on to the equipment, since only undefined means that the team step is still
// open. The last two records are no drafts, because of a segment or the rejection, so their
// missing team doesn't matter.
test.each<[Partial<SsChecklistRecord>, step: string]>([
  [{}, STEPS.information],
  [{ checklist_status: 'PENDING' }, STEPS.information],
  [{ checklist_details: { ...details, checklist_location: [] as never } }, STEPS.information],
  [{ checklist_details: { ...details, checklist_location: undefined } }, STEPS.information],
  [{ checklist_details: details }, STEPS.team],
  [{ checklist_details: { ...details, field_team_members: null } }, STEPS.equipment],
  [{ checklist_details: details, checklist_segment }, STEPS.equipment],
  [{ checklist_details: details, checklist_status: 'REJECTED' }, STEPS.equipment],
])('for %j, "Edit" opens %s', (record, step) => {
  expect(stepToEdit(draft(record))).toBe(step);
});

test.each([
  ["keeps another phone's newer site", 2.5, 3],
  ['keeps the site that this phone has located', 4, 4],
])('%s', (_, located, merged) => {
  const base = describedIn(draft({ checklist_details: details }));
  const at = (latitude: number) => ({ ...base, site: { ...base.site!, latitude } });
  // The base has 2.5 and the other phone 3. `accuracy` and `locatedAt` exist only here; if they
  // counted as a change, the first case would keep 2.5 instead of taking 3.
  const local = { ...base, site: { ...at(located).site, accuracy: 5, locatedAt: 1 } };
  expect(mergeDescriptions(local, base, at(3)).site!.latitude).toBe(merged);
});
