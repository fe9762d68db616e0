/*
 * Checks which sections a permit or a change request gives, and which differences between two
 * versions of a permit are reported. The records hold little more than the fields under test and
 * are cast to the full types. Tests of differences send both versions through `describePermit` and
 * compare the results; the others read the sections directly. The related data is empty
 * throughout, so the expected texts are the ones shown before anything else has loaded.
 */
import { expect, test } from 'vitest';
import { changeForms } from '../../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../../permit-server/world.ts';
import { isEquivalent } from '../../core/merging';
import type { PermitRecord } from '../../permits/permit-record';
import { changesBetween, comparableSections } from '../../records/section';
import type { PermitChangeRecord } from '../change-requests.service';
import { recordedChange, recordedPermit, describePermit } from './recorded-permit';

/**
 * This form also serves as a team member further down, where it is put into a team twice.
 */
const [joins] = changeForms(demoWorld());
const member = { ...joins, kind: 'PermitChangeFormAddRegisteredTeamMember' };

// Each row has a name, the stored forms and the expected headings. A heading is followed by the
// warning of its section's first detail, if there is one.
test.each<[string, unknown, string[]]>([
  ['no changes', null, ['Changes: Not recorded']],
  ['work without content', [{ permit_form_work_type_high_risk: {} }], ['Changes: Not recorded']],
  [
    'an unknown kind of change',
    [member, { kind: 'New' }],
    ['Joins the team', "Further changes: Can't be shown"],
  ],
  ['an empty change', [null, member], ['Joins the team', "Further changes: Can't be shown"]],
])('warns about a change request with %s', (_, forms, shown) => {
  const change = { permit_change_forms: forms } as PermitChangeRecord;
  const sections = recordedChange(change, [], {});
  expect(
    sections.map(({ heading, details: [{ warning }] }) => (warning ? `${heading}: ${warning}` : heading)),
  ).toEqual(shown);
});

test('reports a new reason for a rejection as a change, but not a new sign-in photo', () => {
  // Both the photo and the comments differ between the two calls, so the result shows which of
  // them counts.
  const rejected = (face: string, ...evaluate_comment: string[]) => {
    const permit_form_team_members = { supervisor_last_login_fr_image_url: face };
    const permit_forms = { evaluate_comment, permit_form_team_members };
    return describePermit({ permit_status: 'REJECTED', permit_forms } as PermitRecord);
  };
  const changes = changesBetween(
    rejected('monday', 'no barrier'),
    rejected('tuesday', 'no barrier', 'no cones'),
  );
  // "no barrier" is in both versions and the photos are blanked, which leaves the added comment,
  // in title case.
  expect(changes).toBe('Permit Issuer: No Cones');
});

test('finds no change if the team is in another order, but finds a certificate that now belongs to another member', () => {
  const certificate = { certification_type_name: 'Tower Climbing', certification_number: 'C-77' };
  // Both on-site members are called Ravi, so only the number tells their identities apart.
  const onsite = (identity_number: string, ...certifications: object[]) => ({
    team_member_type: 2,
    full_name: 'Ravi',
    identity_number,
    certifications,
  });
  const registered = (team_member_id: string) => ({ team_member_type: 1, team_member_id });
  const contentOf = (...field_team_members: object[]) => {
    const permit_forms = { permit_form_team_members: { field_team_members } };
    return comparableSections(describePermit({ permit_forms } as unknown as PermitRecord));
  };
  const team = [registered('jamal'), registered('lina'), onsite('K1', certificate), onsite('K2')];
  const before = contentOf(...team);
  // Without an `order`, the identities are sorted: K1 Ravi, K2 Ravi, jamal, lina. The reversed
  // team therefore gets the same numbers.
  expect(changesBetween(before, contentOf(...team.toReversed()))).toBe('');

  // K1 now has the row "None" and K2 has the certificate. The text of the certificate itself is
  // the same as before.
  const moved = contentOf(...team.slice(0, 2), onsite('K1'), onsite('K2', certificate));
  expect(isEquivalent(before, moved)).toBe(false);
  expect(changesBetween(before, moved)).toContain('Tower Climbing');
  // Its record may have nothing else about a member with an account.
  const replaced = contentOf(registered('jamal'), registered('siti'), ...team.slice(2));
  // Siti takes lina's place as Member 2, and neither has a name or number here. Just the
  // `personId` differs, and the row is reported by its fallback name.
  expect(changesBetween(before, replaced)).toBe('Member');
});

test('finds no change if the levels of a division are in another order', () => {
  const contentOf = (...names: string[]) => {
    const division_values = names.map((division_value_name) => ({ division_value_name }));
    const permit_forms = { permit_form_permit_issuer: { division_values } };
    return comparableSections(describePermit({ permit_forms } as unknown as PermitRecord));
  };
  // Swapping the two levels is no change, but Klang instead of Shah Alam is one. It is reported as
  // "Division", the label of a level whose own name isn't loaded.
  const before = contentOf('Selangor', 'Shah Alam');
  expect(isEquivalent(before, contentOf('Shah Alam', 'Selangor'))).toBe(true);
  expect(changesBetween(before, contentOf('Selangor', 'Klang'))).toBe('Division');
});

test('shows missing people as "Not recorded", and counts only the others', () => {
  // A null Supervisor adds nobody to the count: 2 members + 0 = "2 people".
  const permit_form_team_members = { supervisor_id: null, field_team_members: [joins, joins] };
  const permit_forms = { permit_form_team_members, permit_form_project_details: {} };
  // There are no comments and no site image, so these two sections come first. The empty project
  // details still count as present, so their rows are built.
  const [project, team] = recordedPermit({ permit_forms } as unknown as PermitRecord, [], {});
  expect(team.summary).toBe('2 people');
  // The first row is the Requestor in one section and the Supervisor in the other.
  for (const { details } of [project, team]) expect(details[0].warning).toBe('Not recorded');
});

test('shows the safeguards near high voltage if others are null', () => {
  // The null `cable_shutdown` must neither add a row nor make the whole section unreadable.
  const not_safe = { supervision: { staff_id: 'TN-20417' }, cable_shutdown: null };
  const permit_forms = { permit_form_safety_distance: { safe: null, not_safe } };
  const permit = { kind: 'PermitHighRiskHighVoltage', permit_forms } as PermitRecord;
  // High voltage is the last section of `recordedPermit`, after the work.
  const { details } = recordedPermit(permit, [], {}).at(-1)!;
  expect(details.map(({ label }) => label)).toEqual(['Safe distance', 'Supervisor']);
});
