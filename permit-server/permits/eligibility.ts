import type { Subject } from '../api.ts';
import { certificateTypes } from '../certificates.ts';
import type { World } from '../world.ts';
import { applyChange } from './change-requests.ts';
import { changeOf, permitOf } from './course.ts';
import type { Permit } from './permit.ts';

interface Question {
  _id: string;
  role_name: string;
}

/** Whether a permit's team has the certificates that the work asks for. */
export const eligibility: Subject = (api, world) => {
  api.get<{ Querystring: Question }>('/permit/permit-team-members-role-eligibility-check', ({ query }) => ({
    certificate_available: isEligible(world, permitOf(world, query._id), query.role_name),
  }));
  api.get<{ Querystring: Question }>(
    '/permit/permit-change/permit-change-team-members-role-eligibility-check',
    ({ query }) => {
      const change = changeOf(world, query._id);
      const changed = structuredClone(permitOf(world, change.permit_id));
      applyChange(changed, change);
      return { certificate_available: isEligible(world, changed, query.role_name) };
    },
  );
};

/** In a confined space everybody needs the certificate of his role; other work needs one member who has its own. */
function isEligible(world: World, { rows, permit_forms }: Permit, work: string): boolean {
  const typeFor = (need: string) => certificateTypes.find(({ needed_for }) => needed_for === need)?._id;
  const held = (id?: string) =>
    world.people
      .filter(({ _id }) => _id === id)
      .flatMap(({ certificates }) => certificates.filter(({ status }) => status === 'VALID'))
      .map((certificate) => certificate.certificate_type_id);

  const holders = rows.filter(({ role }) => role !== 'PI');
  if (work === 'CONFINEDSPACE_PERMITTYPE') {
    return holders.every(({ role, role_user_id }) => held(role_user_id).includes(typeFor(role)!));
  }
  const members = permit_forms.permit_form_team_members?.field_team_members ?? [];
  const shownOnSite = members
    .flatMap(({ certifications = [] }) => certifications)
    .filter((paper) => paper.certification_expiry_date > world.now())
    .map((paper) => paper.certification_type_id);
  return [
    ...holders.flatMap(({ role_user_id }) => held(role_user_id)),
    ...members.flatMap(({ team_member_id }) => held(team_member_id)),
    ...shownOnSite,
  ].includes(typeFor(work)!);
}
