import { expect, test } from 'vitest';
import { changeForms } from '../../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../../permit-server/world.ts';
import type { PermitRecord } from '../../permits/permit-record';
import { changesBetween } from '../../records/section';
import type { PermitChangeRecord } from '../change-requests.service';
import { recordedChange, recordedPermit, describePermit } from './recorded-permit';

const [joins] = changeForms(demoWorld());
const member = { ...joins, kind: 'PermitChangeFormAddRegisteredTeamMember' };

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
  const rejected = (face: string, ...evaluate_comment: string[]) => {
    const permit_form_team_members = { supervisor_last_login_fr_image_url: face };
    const permit_forms = { evaluate_comment, permit_form_team_members };
    return describePermit({ permit_status: 'REJECTED', permit_forms } as PermitRecord);
  };
  const changes = changesBetween(
    rejected('monday', 'no barrier'),
    rejected('tuesday', 'no barrier', 'no cones'),
  );
  expect(changes).toBe('Permit Issuer: No Cones');
});

test('shows missing people as "Not recorded", and counts only the others', () => {
  const permit_form_team_members = { supervisor_id: null, field_team_members: [joins, joins] };
  const permit_forms = { permit_form_team_members, permit_form_project_details: {} };
  const [project, team] = recordedPermit({ permit_forms } as unknown as PermitRecord, [], {});
  expect(team.summary).toBe('2 people');
  for (const { details } of [project, team]) expect(details[0].warning).toBe('Not recorded');
});

test('shows the safeguards near high voltage if others are null', () => {
  const not_safe = { supervision: { staff_id: 'TN-20417' }, cable_shutdown: null };
  const permit_forms = { permit_form_safety_distance: { safe: null, not_safe } };
  const permit = { kind: 'PermitHighRiskHighVoltage', permit_forms } as PermitRecord;
  const { details } = recordedPermit(permit, [], {}).at(-1)!;
  expect(details.map(({ label }) => label)).toEqual(['Safe distance', 'Supervisor']);
});
