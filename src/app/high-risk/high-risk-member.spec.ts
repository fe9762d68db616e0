/*
 * Follows a certificate's expiry there and back: one day is added for the server and taken off
 * again for screens.
 */
import { expect, test } from 'vitest';
import { certification, onsiteMember } from '../people/field-team';
import { highRiskCertificates, highRiskMember, withLastDay } from './high-risk-member';

test('sends certificates with a summary and their first invalid day, and shows their last valid day', () => {
  // Months count from 0, so this is 31 December 2026. The day after it falls in another month and
  // year, which shows that the shift carries over.
  const lastDay = new Date(2026, 11, 31);
  const certificate = (name: string) =>
    certification(
      { _id: `type-${name}`, name, certNo: 'T-1', certExpiry: +lastDay, imgUrl: '/c.jpg' },
      'a1234567',
    );
  const member = onsiteMember({
    full_name: 'Ravi a/l Kumar',
    identity_number: 'a1234567',
    identity_number_image_url: '/ic.jpg',
    team_member_image_url: '/selfie.jpg',
    certifications: [certificate('Tower'), certificate('Scaffold')],
  });

  // The empty object only requires that a second certificate is there.
  expect(highRiskMember(member)).toMatchObject({
    certification_info: 'Tower(01/01/2027),Scaffold(01/01/2027)',
    certifications: [{ certification_expiry_date: +new Date(2027, 0, 1) }, {}],
  });
  // Screens show the day that was entered.
  expect(highRiskCertificates(member).map(withLastDay)).toMatchObject([
    { certification_expiry_date: +lastDay },
    { certification_expiry_date: +lastDay },
  ]);
});
