/*
 * Checks the addresses that `UsersService` requests. Special characters in a number are encoded,
 * and filters that are left out disappear from the query, so that a search without any ends in a
 * bare "?".
 */
import { testCalls } from '../../testing/calls';
import { UsersService } from './users.service';

testCalls(UsersService, [
  [
    (users) => users.getTeamMemberById('800101-14 & 5'),
    'GET users/team-member-by-ic-passport?ic_passport=800101-14%20%26%205',
  ],
  [(users) => users.getCertificateTypes(), 'GET certificate-types/pick-list'],
  [(users) => users.findFieldTeamMembers(), 'GET users/field-team-members?'],
  [(users) => users.findFieldTeamMembers('siti'), 'GET users/field-team-members?full_name=siti'],
  [
    (users) => users.findFieldTeamMembers('siti', 'crane'),
    'GET users/field-team-members?certificate_type_id=crane&full_name=siti',
  ],
  [(users) => users.getUser('u'), 'GET users/u'],
]);
