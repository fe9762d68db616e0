import { dateText } from '../core/dates';
import type { Certification, FieldTeamMember, OnsiteTeamMember } from '../people/person';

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

/** Each is kept with the day after its last one; everybody who reads it relies on that. */
export function highRiskCertificates({ certifications }: OnsiteTeamMember): Certification[] {
  return certifications.map((certificate) => {
    const firstDayWithout = new Date(certificate.certification_expiry_date);
    firstDayWithout.setDate(firstDayWithout.getDate() + 1);
    return {
      ...certificate,
      certification_expiry_date: +firstDayWithout,
      cert_expireddateformatted: dateText(+firstDayWithout, 'day'),
    };
  });
}
