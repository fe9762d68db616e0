/*
 * Connects the routes for site checklists with their workflow. Requests that change a checklist
 * are turned into named events, which `serveEvents` passes to `settleSite` with the checklist and
 * the session. Reading goes through `readSiteChecklist`, which reshapes the record and imitates
 * the document store, so responses differ from the records in `world.siteChecklists`.
 */
import { type Subject, ofOwnTenant, sessionOf } from '../api.ts';
import { type Calls, rowsOf, serveEvents } from '../workflow.ts';
import { asStored, joined } from '../store.ts';
import type { World } from '../world.ts';
import { type Sent, type SiteChecklist, newSiteChecklist, settleSite, siteChecklistOf } from './checklist.ts';

/**
 * A review chooses its event by the status sent: anything but "APPROVED", even a missing status,
 * counts as a rejection.
 */
const calls: Calls = {
  'update-checklist-details': 'described',
  'update-checklist-segment': 'submitted',
  'review-checklist': ({ checklist_status }) => (checklist_status === 'APPROVED' ? 'approved' : 'rejected'),
};

/** Checklists of the equipment that a crew has on site, and their review by its supervisor. */
export const siteChecklists: Subject = (api, world) => {
  api.post('/ssta-sska/draft-checklist-request', (request) =>
    readSiteChecklist(newSiteChecklist(world, sessionOf(request).person._id)),
  );
  // Each key of `calls` becomes a route, such as `PUT /ssta-sska/review-checklist`. The checklist
  // is found by the `_id` in the body.
  serveEvents<SiteChecklist, Sent>(
    api,
    'PUT /ssta-sska',
    calls,
    (id) => siteChecklistOf(world, id),
    (checklist, event, sent, session) => settleSite(world, checklist, event, sent, session),
  );
  // Lists only rows that are active for the user in the role of this session. A supervisor
  // therefore doesn't see a checklist whose row still rests.
  api.get('/ssta-sska/get-checklist-list', (request) =>
    rowsOf(world.siteChecklists, sessionOf(request), true).map(({ record, row }) => ({
      checklist_id: record._id,
      checklist_number: record.number,
      checklist_type: record.checklist_type,
      checklist_status: record.status,
      role_action: row.role_action,
      created_at: record.created_at,
    })),
  );
  api.get<{ Querystring: { _id: string } }>(
    '/ssta-sska/checklist-team-members-role-eligibility-check',
    // If the team isn't eligible, the field is missing, not false.
    ({ query }) => ({
      certificate_available: isEligible(world, siteChecklistOf(world, query._id)) || undefined,
    }),
  );
  // Fastify prefers the fixed paths above to this parameter, in whatever order they are
  // registered.
  api.get<{ Params: { id: string } }>('/ssta-sska/:id', ({ params }) => [
    readSiteChecklist(siteChecklistOf(world, params.id)),
  ]);
  api.get<{ Querystring: { checklist_config_type: string } }>('/ssta-sska-config', (request) =>
    ofOwnTenant(world.siteChecklistConfigs, request).filter(
      ({ type }) => type === request.query.checklist_config_type,
    ),
  );
};

function readSiteChecklist(checklist: SiteChecklist) {
  const { _id, number, status, created_at, checklist_type, checklist_details, review_comment } = checklist;
  // Joined once and then reused, because each call of `joined` may reverse the order. The three
  // team lists below thus agree.
  const team = checklist_details.field_team_members && joined(checklist_details.field_team_members);
  // Without a team, `asStored` returns `registered_team_members` as null, as its name has 23
  // characters, an odd number, but omits `field_team_members`, which has 18.
  return asStored({
    _id,
    checklist_number: number,
    checklist_status: status,
    created_at,
    checklist_type,
    checklist_details: { ...checklist_details, field_team_members: team },
    review_comment,
    checklist_segment: checklist.checklist_segment,
    is_qualified_TA: checklist.is_qualified_TA,
    registered_team_members: team
      ?.filter((member) => member.team_member_type === 1)
      .map(({ name, ...member }) => ({ ...member, full_name: name })),
    onsite_team_members: team?.filter((member) => member.team_member_type === 2),
  });
}

/** False if all certificates of the Supervisor or of a registered member have expired. Having none is allowed. */
export function isEligible({ people }: World, { checklist_details }: SiteChecklist): boolean {
  const { supervisor_id, field_team_members } = checklist_details;
  const ids = [supervisor_id, ...(field_team_members ?? []).map(({ team_member_id }) => team_member_id)];
  // Ids that match no person are ignored, among them a supervisor who isn't chosen yet. If nobody
  // is left, the team is eligible.
  const crew = people.filter(({ _id }) => ids.includes(_id));
  // One valid certificate is enough for a person, even beside expired ones, but a single person
  // without a valid one among theirs makes the team ineligible.
  return crew.every(
    ({ certificates }) => !certificates.length || certificates.some(({ status }) => status === 'VALID'),
  );
}
