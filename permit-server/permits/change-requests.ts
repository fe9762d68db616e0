import { type Subject, sessionOf } from '../api.ts';
import { begin, changeOf, happen, permitOf, save } from './course.ts';
import { rests } from './events.ts';
import type { FieldTeamMember, Permit, PermitChange } from './permit.ts';

/** By the form's type, and the member's where it is about one. */
const KINDS: Record<string, string> = {
  '1 1': 'PermitChangeFormAddRegisteredTeamMember',
  '1 2': 'PermitChangeFormAddOnsiteTeamMember',
  '2 1': 'PermitChangeFormRemoveRegisteredTeamMember',
  '2 2': 'PermitChangeFormRemoveOnsiteTeamMember',
  '4': 'PermitChangeFormAddHighRiskWorkType',
};

/** Drafting and reading requests to change a running high-risk permit. */
export const changeRequests: Subject = (api, world) => {
  api.post<{ Body: Pick<PermitChange, 'permit_id' | 'permit_change_title'> }>(
    '/permit/permit-change/draft-permit-change-request',
    (request) => {
      const session = sessionOf(request);
      const { permit_id, permit_change_title } = request.body;
      const permit = permitOf(world, permit_id);
      happen(world, permit, 'modified', session);
      const change: PermitChange = {
        ...begin(world, 'PC', session.person._id),
        permit_id,
        permit_change_title,
        permit_change_forms: [],
      };
      change.rows = permit.rows.map((row) => ({
        ...row,
        _id: `${change._id}-${row.role}`,
        ...rests('draft'),
      }));
      happen(world, change, 'drafted', session);
      world.changes.push(change);
      return { _id: change._id };
    },
  );

  api.post<{ Body: Pick<PermitChange, '_id' | 'permit_change_forms'> }>(
    '/permit/permit-change/update-permit-change-request',
    (request) => {
      const change = changeOf(world, request.body._id);
      happen(world, change, 'drafted', sessionOf(request));
      const { field_team_members: team = [] } =
        permitOf(world, change.permit_id).permit_forms.permit_form_team_members ?? {};
      for (const form of request.body.permit_change_forms) {
        const { permit_change_form_type: type, team_member_type } = form;
        change.permit_change_forms.push({
          // Of a member who leaves, only his number is sent.
          ...(type === 2 && team.find((member) => isSame(member, form))),
          ...form,
          kind: KINDS[[type, team_member_type].join(' ').trim()],
        });
      }
      return null;
    },
  );
};

/** An approved change becomes part of its permit. */
export function applyChange(permit: Permit, { permit_change_forms }: PermitChange): void {
  const team = permit.permit_forms.permit_form_team_members;
  for (const { permit_change_form_type: type, kind: _, ...form } of permit_change_forms) {
    const { permit_form_work_type_high_risk = {}, ...member } = form;
    save(permit, { permit_form_work_type_high_risk });
    if (!team || type === 4) continue;
    team.field_team_members = (team.field_team_members ?? []).filter((other) => !isSame(other, form));
    if (type === 1) team.field_team_members.push(member as FieldTeamMember);
  }
}

function isSame(member: FieldTeamMember, form: Partial<FieldTeamMember>): boolean {
  return (
    member.team_member_type === form.team_member_type &&
    (form.team_member_type === 1
      ? member.team_member_id === form.team_member_id
      : member.identity_number === form.identity_number)
  );
}
