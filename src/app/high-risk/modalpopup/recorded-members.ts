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

/** The registered members, then those registered on site with their certificates. */
export function membersOf(members: FieldTeamMember[], { people }: Related, on: number, list = ''): Detail[] {
  const registered = members.filter((member) => member.team_member_type === 1);
  const onsite = members.filter((member) => member.team_member_type === 2);
  return [
    ...grouped(
      `${list}Registered Team Members`,
      registered.map((member, index) => {
        const user = people?.[member.team_member_id];
        const [name, number] = [user?.full_name || member.name, user?.ic || member.id];
        const missing = people && (member.team_member_id in people ? 'No name' : 'No name yet');
        const photo = member.team_member_image_url || user?.face_image_url || faceOf(user) || AVATAR;
        return {
          label: `Member ${index + 1}`,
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
          lines: [titleCase(member.full_name), member.identity_number],
          photos: member.team_member_image_url,
          title: 'On-Site Member',
        },
        ...certificatesOf(member, on),
      ]),
    ),
  ];
}

function certificatesOf({ certifications }: OnsiteTeamMember, on: number): Detail[] {
  const held = presentIn(certifications).map((certificate) => certified(certificate, on));
  return held.length ? held : [{ label: 'Registered Certification', lines: ['None'] }];
}

function certified(certificate: Certification, on: number): Detail {
  const { certification_expiry_date: end, certification_number, certification_type_name } = certificate;
  const { certification_expiry_date: lastDay } = withLastDay(certificate);
  return {
    label: certification_type_name,
    lines: [`Certificate No. ${certification_number ?? ''}`, `Expiry Date ${dateText(lastDay, 'day')}`],
    photos: certificate.certification_image_url,
    title: 'Certificate',
    warning: end && end <= on ? 'The certificate has expired' : undefined,
  };
}

function grouped(group: string, [first, ...others]: Detail[]): Detail[] {
  return first ? [{ ...first, group }, ...others] : [];
}
