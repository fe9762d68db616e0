import { testCalls } from '../../testing/calls';
import { RoleService } from './role.service';

const ELIGIBLE = 'GET user-role-eligibility';

testCalls(RoleService, [
  [
    (roles) => roles.getEligibleUsers('AGT', 'state-1', 'p'),
    `${ELIGIBLE}/eligible-users?role=AGT&administrative_division_id=state-1&permit_id=p&ic_passport_name=`,
  ],
  [
    (roles) => roles.getEligibleSupervisorList('state-1', 'Devi a/p & co'),
    `${ELIGIBLE}/eligible-supervisors?administrative_division_id=state-1&ic_passport_name=Devi%20a%2Fp%20%26%20co`,
  ],
  [
    (roles) => roles.verifyAdminDivSelection('state-1'),
    `${ELIGIBLE}/requester-eligible?administrative_division_id=state-1`,
  ],
]);
