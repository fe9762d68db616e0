import { expect, test } from 'vitest';
import { changeForms } from '../../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../../permit-server/world.ts';
import type { PermitRecord } from '../../permits/permit-record';
import { changesBetween } from '../../records/section';
import type { PermitChangeRecord } from '../change-requests.service';
import { recordedChange, recordedPermit, tellPermit } from './recorded-permit';

const [joins] = changeForms(demoWorld());
const member = { ...joins, kind: 'PermitChangeFormAddRegisteredTeamMember' };

test.each<[string, unknown, string[]]>([
  ['nothing', null, ['Changes: Not recorded']],
  ['work of no kind', [{ permit_form_work_type_high_risk: {} }], ['Changes: Not recorded']],
  ['what nobody knows', [member, { kind: 'New' }], ['Joins the team', "Further changes: Can't be read"]],
  ['what is missing', [null, member], ['Joins the team', "Further changes: Can't be read"]],
])('whoever decides on a request for %s is told so', (_, forms, shown) => {
  const change = { permit_change_forms: forms } as PermitChangeRecord;
  const sections = recordedChange(change, [], {});
  expect(
    sections.map(({ heading, details: [{ warning }] }) => (warning ? `${heading}: ${warning}` : heading)),
  ).toEqual(shown);
});

test('whoever corrects a permit learns why it was rejected again, not who has signed in', () => {
  const rejected = (face: string, ...evaluate_comment: string[]) => {
    const permit_form_team_members = { supervisor_last_login_fr_image_url: face };
    const permit_forms = { evaluate_comment, permit_form_team_members };
    return tellPermit({ permit_status: 'REJECTED', permit_forms } as PermitRecord);
  };
  const news = changesBetween(
    rejected('monday', 'no barrier'),
    rejected('tuesday', 'no barrier', 'no cones'),
  );
  expect(news).toBe('Permit Issuer: No Cones');
});

test('whoever is missing is told, and not counted', () => {
  const permit_form_team_members = { supervisor_id: null, field_team_members: [joins, joins] };
  const permit_forms = { permit_form_team_members, permit_form_project_details: {} };
  const [project, team] = recordedPermit({ permit_forms } as unknown as PermitRecord, [], {});
  expect(team.summary).toBe('2 people');
  for (const { details } of [project, team]) expect(details[0].warning).toBe('Not recorded');
});

test('what is null hides no safeguard near high voltage', () => {
  const not_safe = { supervision: { staff_id: 'TN-20417' }, cable_shutdown: null };
  const permit_forms = { permit_form_safety_distance: { safe: null, not_safe } };
  const permit = { kind: 'PermitHighRiskHighVoltage', permit_forms } as PermitRecord;
  const { details } = recordedPermit(permit, [], {}).at(-1)!;
  expect(details.map(({ label }) => label)).toEqual(['Safe distance', 'Supervisor']);
});
