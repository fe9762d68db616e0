/*
 * Checks how the team of an earlier permit is turned into members of a new one, and when the
 * entries for an on-site member are complete. The first test compares whole members; the others
 * cover absent fields and a number made of punctuation.
 */
import { expect, test } from 'vitest';
import { copiedFieldTeam, missingEntries } from './field-team';

test('copies an earlier field team with its stored photos and certificates', () => {
  // The owner id differs from the member's number "P7" on purpose: copying must keep the stored
  // certification as it is, not derive the owner again.
  const certifications = [
    {
      cert_expireddateformatted: '01/02/27',
      certification_expiry_date: 1801411200000,
      certification_image_url: 'https://old.example/certificate.jpg',
      certification_number: 'G-1',
      certification_owner_id: 'an earlier number',
      certification_type_id: 'type-1',
      certification_type_name: 'Gas Tester',
    },
  ];
  // Ali has a photo and Mei has none, which must become an empty text. The third user has a photo
  // but no name, so `copiedFieldTeam` leaves that entry out.
  const permit = {
    registered_team_members: [
      { _id: 'u1', full_name: 'Ali', ic: '80', team_member_image_url: 'https://old.example/ali.jpg' },
      { _id: 'u2', full_name: 'Mei', ic: '81' },
      { _id: 'closed-account', team_member_image_url: 'https://old.example/left.jpg' },
    ],
    onsite_team_members: [
      {
        full_name: 'RAJ',
        identity_number: 'P7',
        identity_number_image_url: 'https://old.example/passport.jpg',
        team_member_image_url: 'https://old.example/raj.jpg',
        certifications,
      },
    ],
  };
  const registered = { team_member_type: 1, kind: 'RegisteredTeamMembers' };
  // The order matters: registered members come first. The on-site member has no id in the record,
  // so "P7" also becomes `team_member_id`.
  expect(copiedFieldTeam(permit)).toEqual([
    {
      ...registered,
      name: 'Ali',
      id: '80',
      team_member_id: 'u1',
      team_member_image_url: 'https://old.example/ali.jpg',
    },
    { ...registered, name: 'Mei', id: '81', team_member_id: 'u2', team_member_image_url: '' },
    {
      team_member_type: 2,
      full_name: 'RAJ',
      identity_number_type: 1,
      identity_number: 'P7',
      team_member_id: 'P7',
      identity_number_image_url: 'https://old.example/passport.jpg',
      team_member_image_url: 'https://old.example/raj.jpg',
      certification_info: '',
      certifications,
    },
  ]);
});

test('uses empty texts for what an earlier record lacks', () => {
  expect(copiedFieldTeam({})).toEqual([]);
  // A null list is treated like an absent one, and without `full_name` the username serves as the
  // name.
  const [member] = copiedFieldTeam({
    registered_team_members: [{ _id: 'u1', username: 'ali' }],
    onsite_team_members: null,
  });
  expect(member).toMatchObject({ name: 'ali', id: '', team_member_image_url: '' });
});

test('requires an identity number with a letter or digit', () => {
  // Name and image are present, so the issue can only come from "-", of which `comparable` leaves
  // nothing.
  const entries = { full_name: 'RAJ', identity_number: '-', identity_number_image_url: '/passport.jpg' };
  expect(missingEntries(entries)).toMatchObject({ target: 'NRIC/Passport' });
  expect(missingEntries({ ...entries, identity_number: 'P7' })).toBeUndefined();
});
