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
  /** Who of the permit's team was removed. */
  removed: MemberKey[];
}

export interface EnteredTeam extends ChangedTeam, Declared {
  /** What he has sent so far to have it all changed, answered or not; */
  sent?: PermitChangeForm[];
  /** and the request by which he knows that it was handed in. */
  handedIn?: string;
}

/** What is entered about the team; the phone keeps it until another request is begun: this one may be rejected. */
export function changedTeam(): FormDraft<EnteredTeam> {
  return formDraft<EnteredTeam>({
    form: 'changed-team',
    recordId: wizard().record,
    fromRecord: () => ({ added: [], removed: [], ticked: false, agreed: false }),
    expire: (team) => ({ ...team, ticked: false, agreed: false }),
  });
}

/** By what the server knows a member. */
type MemberKey =
  { team_member_type: 1; team_member_id: string } | { team_member_type: 2; identity_number: string };

const keyOf = (member: FieldTeamMember | MemberKey): MemberKey =>
  member.team_member_type === 1
    ? { team_member_type: 1, team_member_id: member.team_member_id }
    : { team_member_type: 2, identity_number: member.identity_number };

const isAmong = (members: (FieldTeamMember | MemberKey)[], member: FieldTeamMember | MemberKey) =>
  members.some((other) => JSON.stringify(keyOf(other)) === JSON.stringify(keyOf(member)));

/** Whom of the permit's team nobody has touched. */
const stayingIn = ({ added, removed }: ChangedTeam, stored: FieldTeamMember[]) =>
  stored.filter((member) => !isAmong([...removed, ...added], member));

/** The team as it would be. Whoever joined by an earlier request is in it once. */
export function teamWith(team: ChangedTeam, stored: FieldTeamMember[]): FieldTeamMember[] {
  return [...stayingIn(team, stored), ...team.added];
}

/** What has changed where these are the members now. Whoever was only added, and is dropped again, leaves no trace. */
export function changesTo(
  team: ChangedTeam,
  stored: FieldTeamMember[],
  members: FieldTeamMember[],
): ChangedTeam {
  const staying = stayingIn(team, stored).filter((member) => isAmong(members, member));
  return {
    added: members.filter((member) => !isAmong(staying, member)),
    removed: stored.filter((member) => !staying.includes(member)).map(keyOf),
  };
}

/** Who leaves the team. Whoever was removed and taken back only joins, with his new photo. */
export function leavingIn({ added, removed }: ChangedTeam, stored: FieldTeamMember[]): FieldTeamMember[] {
  return stored.filter((member) => isAmong(removed, member) && !isAmong(added, member));
}

/** What is still to be asked for: whoever has left the permit's team meanwhile can't leave it again. */
export function changesFor({ permit_forms }: PermitRecord, team: ChangedTeam): ChangedTeam {
  const stored = presentIn(permit_forms?.permit_form_team_members?.field_team_members);
  return { ...team, removed: team.removed.filter((member) => isAmong(stored, member)) };
}

/** As they are sent: the server takes additions first. */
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
