/*
 * Checks that onsite members who share an identity number leave the team as one, both on screen
 * and in the forms that are sent.
 */
import { expect, test } from 'vitest';
import { onsiteMember } from '../../people/field-team';
import { changesTo, leavingIn, teamForms } from './changed-team';

test('removes people with the same number together, because the server cannot tell them apart', () => {
  const [ali, abu, raj] = [
    ['Ali', '-'],
    ['Abu', '-'],
    ['Raj', 'P7'],
  ].map(([full_name, identity_number]) =>
    onsiteMember({
      full_name,
      identity_number,
      identity_number_image_url: '',
      team_member_image_url: '',
      certifications: [],
    }),
  );
  const stored = [ali, abu, raj];
  // The new list has "-" once, but the stored team has it twice, so both go. Their equal keys
  // become one removal.
  const changes = changesTo({ added: [], removed: [] }, stored, [abu, raj]);
  expect(leavingIn(changes, stored)).toEqual([ali, abu]);
  expect(teamForms(changes)).toEqual([
    { permit_change_form_type: 2, team_member_type: 2, identity_number: '-' },
  ]);
});
