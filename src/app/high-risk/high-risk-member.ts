import { dateText } from '../core/dates';
import type { Certification, FieldTeamMember, OnsiteTeamMember } from '../people/person';

/** The ids of those with an account: a record may have nothing else of them. */
export function accountsIn(members: FieldTeamMember[]): string[] {
  const ids = members.flatMap((member) => (member.team_member_type === 1 ? member.team_member_id : []));
  return [...new Set(ids)];
}

/** Somebody in the field team as high-risk records have him: with a line that sums up his certificates. */
export function highRiskMember(member: FieldTeamMember): object {
  if (member.team_member_type === 1) return { ...member, kind: undefined };

  const certifications = highRiskCertificates(member);
  return {
    ...member,
    certification_info: certifications
      .map((each) => `${each.certification_type_name}(${each.cert_expireddateformatted})`)
      .join(),
    certifications,
  };
}

/** Each is kept with the first day on which it doesn't count any more; the server relies on that. */
export function highRiskCertificates({ certifications }: OnsiteTeamMember): Certification[] {
  return certifications.map((certificate) => {
    const firstDayWithout = shifted(certificate.certification_expiry_date, 1);
    return {
      ...certificate,
      certification_expiry_date: firstDayWithout,
      cert_expireddateformatted: dateText(firstDayWithout, 'day'),
    };
  });
}

/** A certificate that was kept so, with its last day again: people read that. */
export function withLastDay(certificate: Certification): Certification {
  const { certification_expiry_date: firstDayWithout } = certificate;
  return { ...certificate, certification_expiry_date: firstDayWithout && shifted(firstDayWithout, -1) };
}

function shifted(time: number, days: number): number {
  const day = new Date(time);
  return day.setDate(day.getDate() + days);
}
