/*
 * Serves the routes that draft a change request and add forms to it, and merges an approved change
 * into its permit. A draft starts with copies of the permit's role rows, and each save appends
 * forms to it. The permit's forms stay as they are until applyChange runs, which decide in
 * decisions.ts calls on approval. Members are matched through isSame, both when a removal is
 * filled in and when the team is altered.
 */
import { type Session, type Subject, sessionOf } from '../api.ts';
import { type Section, createRecord, applyEvent, rests } from '../workflow.ts';
import type { World } from '../world.ts';
import { changeRequestEvents } from './events.ts';
import { changeOf, permitOf } from './forms.ts';
import type { ChangeForm, FieldTeamMember, Permit, PermitChange } from './permit.ts';

/** By `permit_change_form_type` and, if the change is about a member, `team_member_type`. */
const KINDS: Record<string, string> = {
  '1 1': 'PermitChangeFormAddRegisteredTeamMember',
  '1 2': 'PermitChangeFormAddOnsiteTeamMember',
  '2 1': 'PermitChangeFormRemoveRegisteredTeamMember',
  '2 2': 'PermitChangeFormRemoveOnsiteTeamMember',
  '4': 'PermitChangeFormAddHighRiskWorkType',
};

/** Drafts of requests to change a running high-risk permit. */
export const changeRequests: Subject = (api, world) => {
  api.post<{ Body: { permit_id: string; permit_change_title: string } }>(
    '/permit/permit-change/draft-permit-change-request',
    (request) => {
      const { permit_id, permit_change_title } = request.body;
      const permit = permitOf(world, permit_id);
      return { _id: newChange(world, permit, permit_change_title, sessionOf(request))._id };
    },
  );
  api.post<{ Body: { _id: string; permit_change_forms: ChangeForm[] } }>(
    '/permit/permit-change/update-permit-change-request',
    (request) => {
      const { _id, permit_change_forms } = request.body;
      addChangeForms(world, changeOf(world, _id), permit_change_forms, sessionOf(request));
      return null;
    },
  );
};

export function newChange(world: World, permit: Permit, title: string, session: Session): PermitChange {
  // The event is applied to the permit before anything is created, so a throw here leaves no
  // change request behind.
  applyEvent(world, permit, 'modified', session);
  const record = createRecord(world, 'PC', changeRequestEvents, session.person._id);
  const change: PermitChange = {
    ...record,
    rows: permit.rows.map((row) => ({ ...row, _id: `${record._id}-${row.role}`, ...rests('draft') })),
    permit_id: permit._id,
    permit_change_title: title,
    permit_change_forms: [],
    review_comment: [],
    evaluate_comment: [],
  };
  applyEvent(world, change, 'drafted', session);
  world.changes.push(change);
  return change;
}

/** Adds the forms to those of earlier saves. */
export function addChangeForms(
  world: World,
  change: PermitChange,
  forms: ChangeForm[],
  session: Session,
): void {
  // This comes before the loop, so a save that is refused adds none of its forms.
  applyEvent(world, change, 'drafted', session);
  const team = permitOf(world, change.permit_id).permit_forms.permit_form_team_members;
  for (const form of forms) {
    const { permit_change_form_type, team_member_type } = form;
    // The sent form is spread last, so its fields win over those of the stored member. The key for
    // `kind` is trimmed because join turns a missing member type into an empty string: 4 without a
    // type gives "4 " and then "4", while 2 and 1 give "2 1".
    change.permit_change_forms.push({
      // To remove a member, the client sends only an id: the other fields come from the permit's team.
      ...(permit_change_form_type === 2 && team?.field_team_members?.find((member) => isSame(member, form))),
      ...form,
      kind: KINDS[[permit_change_form_type, team_member_type].join(' ').trim()],
    });
  }
}

/** Applies an approved change to its permit. */
export function applyChange(permit: Permit, { permit_change_forms }: PermitChange): void {
  const team = permit.permit_forms.permit_form_team_members;
  for (const { permit_change_form_type: type, kind: _, ...form } of permit_change_forms) {
    const { permit_form_work_type_high_risk: work, ...member } = form;
    const before = permit.permit_forms.permit_form_work_type_high_risk;
    // For a form without work, withAdded returns the stored section, so member changes leave it as
    // it was.
    permit.permit_forms.permit_form_work_type_high_risk = withAdded(before, work) as Section;
    if (!team || type === 4) continue;
    // The filter runs for additions too: adding somebody who is already in the team replaces the
    // entry instead of duplicating it.
    team.field_team_members = (team.field_team_members ?? []).filter((other) => !isSame(other, form));
    if (type === 1) team.field_team_members.push(member as FieldTeamMember);
  }
}

/** Merges added work into the stored work. Nothing is removed: fields that the change leaves out stay, and lists grow. */
function withAdded(stored: unknown, added: unknown): unknown {
  // Added items come first: [3] merged into [1, 2] gives [3, 1, 2].
  if (Array.isArray(added)) return [...added, ...((stored as unknown[] | undefined) ?? [])];
  // A falsy value never overwrites a stored one: false sent for a stored true leaves true, and
  // false is kept only where nothing was stored.
  if (!added || typeof added !== 'object') return added || (stored ?? added);
  const before = (stored ?? {}) as Section;
  const parts = Object.entries(added).map(([name, part]) => [name, withAdded(before[name], part)]);
  return { ...before, ...Object.fromEntries(parts) };
}

function isSame(member: FieldTeamMember, form: Partial<FieldTeamMember>): boolean {
  // The stored member's type selects the field that identifies it, and both types must agree.
  const key = member.team_member_type === 1 ? 'team_member_id' : 'identity_number';
  return member.team_member_type === form.team_member_type && member[key] === form[key];
}
