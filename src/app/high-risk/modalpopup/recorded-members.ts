/*
 * Lays out the members of a team as rows for a section of the record. `membersOf` orders the
 * members by their place in a list of identities, splits them into those with an account and those
 * registered on site, and gives each row the identity of its member. Each on-site member is
 * directly followed by the certificates in his own record, checked against the time `on`. Account
 * data may arrive later than the members, so rows can be built before it is there.
 */
import { dateText } from '../../core/dates';
import { titleCase } from '../../core/title-case';
import {
  type Certification,
  type FieldTeamMember,
  type OnsiteTeamMember,
  faceOf,
  presentIn,
} from '../../people/person';
import type { Detail } from '../../records/section';
import { withLastDay } from '../high-risk-member';
import type { Related } from './recorded-permit';

export const AVATAR = 'assets/avatar.png';

/**
 * The registered members, then those registered on site with their certificates. They are sorted, because the server may return
 * them in another order each time: each member keeps the same number.
 */
export function membersOf(
  members: FieldTeamMember[],
  { people, order = members.map(identityOf).sort() }: Related,
  on: number,
  list = '',
): Detail[] {
  // A member that isn't in `order` gets -1 and comes before the known ones. The default order
  // holds each identity, so this needs an `order` from the caller.
  const indexOf = (member: FieldTeamMember) => order.indexOf(identityOf(member));
  const sorted = members.toSorted((one, other) => indexOf(one) - indexOf(other));
  // Each kind is numbered on its own. In the order lina, K1, jamal, the rows are Member 1 (lina),
  // Member 2 (jamal) and On-site member 1 (K1).
  const registered = sorted.filter((member) => member.team_member_type === 1);
  const onsite = sorted.filter((member) => member.team_member_type === 2);
  return [
    ...grouped(
      `${list}Registered Team Members`,
      registered.map((member, index) => {
        const user = people?.[member.team_member_id];
        const [name, number] = [user?.full_name || member.name, user?.ic || member.id];
        // Before any accounts are there, `people` is undefined and there is no warning. After
        // that, an id whose account is undefined gives "No name", and an id without an entry gives
        // "No name yet". Either is shown only if both name and number are empty.
        const missing = people && (member.team_member_id in people ? 'No name' : 'No name yet');
        const photo = member.team_member_image_url || user?.face_image_url || faceOf(user) || AVATAR;
        return {
          label: `Member ${index + 1}`,
          name: titleCase(name) || 'Member',
          personId: identityOf(member),
          lines: [titleCase(name), number],
          warning: name || number ? undefined : missing,
          photos: photo,
          title: 'Registered Member',
        };
      }),
    ),
    ...grouped(
      `${list}On-Site Team Members`,
      onsite.flatMap((member, index) => [
        {
          label: `On-site member ${index + 1}`,
          name: titleCase(member.full_name) || 'On-site member',
          personId: identityOf(member),
          lines: [titleCase(member.full_name), member.identity_number],
          photos: member.team_member_image_url,
          title: 'On-Site Member',
        },
        ...certificatesOf(member, on),
      ]),
    ),
  ];
}

/** Identifies a member. Members registered on site have no account, and two may have given the same number. */
export function identityOf(member: FieldTeamMember): string {
  // The name is part of the key: "K1 Ravi" and "K1 Lina" are two members, while two with the same
  // number and name share one place in the order.
  return member.team_member_type === 1
    ? `${member.team_member_id}`
    : `${member.identity_number} ${member.full_name}`;
}

function certificatesOf(member: OnsiteTeamMember, on: number): Detail[] {
  const held = presentIn(member.certifications).map((certificate) =>
    certified(certificate, titleCase(member.full_name), on),
  );
  const details = held.length ? held : [{ label: 'Registered Certification', lines: ['None'] }];
  // The holder's identity is on the certificate too, so that a comparison notices when the same
  // certificate moves to another member.
  return details.map((detail) => ({ ...detail, personId: identityOf(member) }));
}

function certified(certificate: Certification, holder: string, on: number): Detail {
  // The check uses the stored `end`, not the day that is displayed. A certificate whose `end`
  // equals `on` has expired; one without an end gets no warning.
  const { certification_expiry_date: end, certification_number, certification_type_name } = certificate;
  const { certification_expiry_date: lastDay } = withLastDay(certificate);
  return {
    label: certification_type_name,
    lines: [`Certificate No. ${certification_number ?? ''}`, `Expiry Date ${dateText(lastDay, 'day')}`],
    photos: certificate.certification_image_url,
    title: 'Certificate',
    // The warnings of a folded section don't show whose certificates they are about.
    warning: end && end <= on ? `The certificate${holder && ` of ${holder}`} has expired` : undefined,
    isDanger: true,
  };
}

function grouped(group: string, [first, ...others]: Detail[]): Detail[] {
  // Only the first row carries the group's title. An empty list gives no rows, and so no title
  // either.
  return first ? [{ ...first, group }, ...others] : [];
}
