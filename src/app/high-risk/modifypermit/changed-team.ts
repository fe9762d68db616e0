import { type FormDraft, formDraft } from '../../core/ui/form-draft';
import { type FieldTeamMember, presentIn } from '../../people/person';
import type { PermitRecord } from '../../permits/permit-record';
import type { PermitChangeForm } from '../change-requests.service';
import type { Declared } from '../declaration.component';
import { highRiskCertificates } from '../high-risk-member';
import { wizard } from '../wizard';

/** How a change request changes a permit's field team. */
export interface ChangedTeam {
  added: FieldTeamMember[];
  /** The members who were removed from the permit's team. */
  removed: MemberKey[];
}

export interface EnteredTeam extends ChangedTeam, Declared {
  /** All changes as they were sent last, with or without a response. */
  sent?: PermitChangeForm[];
  /** The id of the request, once it is known to be submitted. */
  handedIn?: string;
}

/** The draft of the team's changes. The phone keeps it until the next request is started, because this one may be rejected. */
export function changedTeam(): FormDraft<EnteredTeam> {
  return formDraft<EnteredTeam>({
    form: 'changed-team',
    recordId: wizard().recordId,
    fromRecord: () => ({ added: [], removed: [], ticked: false, agreed: false }),
    expire: (team) => ({ ...team, ticked: false, agreed: false }),
  });
}

/** What identifies a member on the server. */
type MemberKey =
  { team_member_type: 1; team_member_id: string } | { team_member_type: 2; identity_number: string };

const keyOf = (member: FieldTeamMember | MemberKey): MemberKey =>
  member.team_member_type === 1
    ? { team_member_type: 1, team_member_id: member.team_member_id }
    : { team_member_type: 2, identity_number: member.identity_number };

const isAmong = (members: (FieldTeamMember | MemberKey)[], member: FieldTeamMember | MemberKey) =>
  members.some((other) => JSON.stringify(keyOf(other)) === JSON.stringify(keyOf(member)));

/** The members of the permit's team who were neither removed nor added again. */
const stayingIn = ({ added, removed }: ChangedTeam, stored: FieldTeamMember[]) =>
  stored.filter((member) => !isAmong([...removed, ...added], member));

/** The team with the changes. A member who has already joined through an earlier request is in it once. */
export function teamWith(team: ChangedTeam, stored: FieldTeamMember[]): FieldTeamMember[] {
  return [...stayingIn(team, stored), ...team.added];
}

/** The changes that lead to these members. A new member who was removed again is in neither list. */
export function changesTo(
  team: ChangedTeam,
  stored: FieldTeamMember[],
  members: FieldTeamMember[],
): ChangedTeam {
  const before = stayingIn(team, stored);
  const countIn = (list: FieldTeamMember[], member: FieldTeamMember) =>
    list.filter((other) => isAmong([other], member)).length;
  // The server can't tell people with the same number apart, such as "-": they only leave together.
  const staying = before.filter((member) => countIn(members, member) >= countIn(before, member));
  const leaving = stored.filter((member) => !staying.includes(member)).map(keyOf);
  return {
    added: members.filter((member) => !isAmong(before, member)),
    removed: leaving.filter((member, index) => !isAmong(leaving.slice(0, index), member)),
  };
}

/** The members who leave the team. One who was removed and added again only joins, with a new photo. */
export function leavingIn({ added, removed }: ChangedTeam, stored: FieldTeamMember[]): FieldTeamMember[] {
  return stored.filter((member) => isAmong(removed, member) && !isAmong(added, member));
}

/** The changes that are still possible: members who have left the permit's team meanwhile can't be removed again. */
export function changesFor({ permit_forms }: PermitRecord, team: ChangedTeam): ChangedTeam {
  const stored = presentIn(permit_forms?.permit_form_team_members?.field_team_members);
  return { ...team, removed: team.removed.filter((member) => isAmong(stored, member)) };
}

/** The changes as they are sent. The server expects additions first. */
export function teamForms({ added, removed }: ChangedTeam): PermitChangeForm[] {
  const [registered, onsite] = [1, 2].map((type) =>
    added.filter(({ team_member_type }) => team_member_type === type).map(addition),
  );
  const leaving = removed
    .filter((member) => !isAmong(added, member))
    .sort((one, other) => one.team_member_type - other.team_member_type);
  return [
    ...registered,
    ...onsite,
    ...leaving.map((member) => ({ permit_change_form_type: 2 as const, ...member })),
  ];
}

function addition(member: FieldTeamMember): PermitChangeForm {
  if (member.team_member_type === 1) {
    const { team_member_type, team_member_id, team_member_image_url } = member;
    return { permit_change_form_type: 1, team_member_type, team_member_id, team_member_image_url };
  }
  const {
    full_name,
    team_member_image_url,
    identity_number,
    identity_number_type,
    identity_number_image_url,
  } = member;
  return {
    permit_change_form_type: 1,
    team_member_type: 2,
    full_name,
    team_member_image_url,
    identity_number,
    identity_number_type,
    identity_number_image_url,
    certifications: highRiskCertificates(member),
  };
}
