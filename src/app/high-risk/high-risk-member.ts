import { dateText } from '../core/dates';
import type { Certification, FieldTeamMember, OnsiteTeamMember } from '../people/person';

/** The ids of the members with an account. A record may have no other data about them. */
export function accountsIn(members: FieldTeamMember[]): string[] {
  const ids = members.flatMap((member) => (member.team_member_type === 1 ? member.team_member_id : []));
  return [...new Set(ids)];
}

/** A member of the field team as the server expects it for high-risk permits, with a summary of the certificates. */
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

/** The certificates as the server expects them: with the first day on which they are no longer valid. */
export function highRiskCertificates({ certifications }: OnsiteTeamMember): Certification[] {
  return certifications.map((certificate) => {
    const firstInvalidDay = shifted(certificate.certification_expiry_date, 1);
    return {
      ...certificate,
      certification_expiry_date: firstInvalidDay,
      cert_expireddateformatted: dateText(firstInvalidDay, 'day'),
    };
  });
}

/** The reverse: a stored certificate with its last valid day, as screens show it. */
export function withLastDay(certificate: Certification): Certification {
  const { certification_expiry_date: firstInvalidDay } = certificate;
  return { ...certificate, certification_expiry_date: firstInvalidDay && shifted(firstInvalidDay, -1) };
}

function shifted(time: number, days: number): number {
  const day = new Date(time);
  return day.setDate(day.getDate() + days);
}
