import { expect, test } from 'vitest';
import { changeForms } from '../../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../../permit-server/world.ts';
import type { PermitChangeRecord } from '../change-requests.service';
import { recordedChange } from './recorded-permit';

const [joins] = changeForms(demoWorld());
const member = { ...joins, kind: 'PermitChangeFormAddRegisteredTeamMember' };

test.each<[string, unknown, string[]]>([
  ['nothing', null, ['Changes: Not recorded']],
  ['work of no kind', [{ permit_form_work_type_high_risk: {} }], ['Changes: Not recorded']],
  ['what nobody knows', [member, { kind: 'New' }], ['Joins the team', "Further changes: Can't be read"]],
  ['what is missing', [null, member], ['Joins the team', "Further changes: Can't be read"]],
])('whoever decides on a request for %s is told so', (_, forms, shown) => {
  const change = { permit_change_forms: forms } as PermitChangeRecord;
  const sections = recordedChange(change, [], { people: {} });
  expect(
    sections.map(({ heading, details: [{ warning }] }) => (warning ? `${heading}: ${warning}` : heading)),
  ).toEqual(shown);
});
