import { type Subject, found } from '../api.ts';
import { certificateTypes, isCertified } from '../certificates.ts';
import type { World } from '../world.ts';
import { applyChange } from './change-requests.ts';
import { changeOf, permitOf } from './forms.ts';
import type { Permit } from './permit.ts';

interface Question {
  _id: string;
  role_name: string;
}

/** Whether a permit's team has the certificates that the work requires. If not, the field is missing, not false. */
export const eligibility: Subject = (api, world) => {
  api.get<{ Querystring: Question }>('/permit/permit-team-members-role-eligibility-check', ({ query }) => ({
    certificate_available: isEligible(world, permitOf(world, query._id), query.role_name) || undefined,
  }));
  api.get<{ Querystring: Question }>(
    '/permit/permit-change/permit-change-team-members-role-eligibility-check',
    ({ query }) => {
      const change = changeOf(world, query._id);
      const changed = structuredClone(permitOf(world, change.permit_id));
      applyChange(changed, change);
      return { certificate_available: isEligible(world, changed, query.role_name) || undefined };
    },
  );
};

/**
 * In a confined space, all role holders need their role's certificate. For other work, one certified field team member is
 * enough.
 */
function isEligible(world: World, { rows, permit_forms }: Permit, work: string): boolean {
  const holds = (need: string, id?: string) =>
    world.people.some(({ _id, certificates }) => _id === id && isCertified(certificates, need));
  if (work === 'CONFINEDSPACE_PERMITTYPE') {
    return rows.every(({ role, role_user_id }) => holds(role, role_user_id));
  }
  const type = found(
    certificateTypes.find(({ needed_for }) => needed_for === work),
    `Certificate for ${work}`,
  );
  const team = permit_forms.permit_form_team_members?.field_team_members ?? [];
  return team.some(
    ({ team_member_id, certifications = [] }) =>
      holds(work, team_member_id) ||
      certifications.some(
        (paper) => paper.certification_type_id === type._id && paper.certification_expiry_date > world.now(),
      ),
  );
}
