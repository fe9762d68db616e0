/*
 * Serves the client's calls about compliance checklists. A draft is created first; later PUT calls
 * are translated into workflow events, which settle applies to the stored checklist together with
 * the data sent. The remaining routes read checklists, keep a personal cart of them, and supply
 * the types and people that the forms offer. Records live in the shared world, so a change shows
 * up in the next read.
 */
import type { FastifyRequest } from 'fastify';
import { type Subject, byId, ofOwnTenant, sessionOf } from '../api.ts';
import { type Calls, rowsOf, serveEvents } from '../workflow.ts';
import { matches, profile } from '../people.ts';
import { type Checklist, type Sent, checklistOf, newChecklist, settle } from './checklist.ts';
import { readChecklist, toRework } from './record.ts';

/**
 * Maps the last part of a PUT address to an event, whose name must be a key of complianceEvents.
 * For 'update-stop-work' the body decides: 'STOP WORK' gives 'stopped', 'RESUME WORK' gives
 * 'resumed', and any other status gives 'stopped for good'.
 */
const calls: Calls = {
  'update-regional-info': 'changed',
  'update-checklist-details': 'changed',
  'update-team-members': 'changed',
  'update-assessment-segment': 'changed',
  'update-stop-work': ({ status }) =>
    status === 'STOP WORK' ? 'stopped' : status === 'RESUME WORK' ? 'resumed' : 'stopped for good',
  'submit-checklist-request': 'submitted',
  'cancel-checklist-qa': 'cancelled',
  'update-inspection-segment': 'inspected',
  'inspect-checklist-request': 'handed in',
  'cancel-checklist-ci': 'inspection cancelled',
  'submit-rework-segment': 'reworked',
};

/**
 * Query values arrive as text, so assignment_active counts as set just for the exact text "true".
 */
interface ListQuery {
  user_role: string;
  assignment_active: string;
  /** Several values are separated by commas. */
  in_app_action_needed: string;
}

/**
 * The times are numbers in text form and are converted before they are compared with created_at.
 * The two id fields are each compared as one id, not split at commas.
 */
interface Period {
  from_date_time: string;
  to_date_time: string;
  division_ids: string;
  division_value_ids: string;
}

/**
 * filter_user_ids lists, separated by commas, the people to leave out of the result.
 */
interface PeopleQuery {
  checklist_id: string;
  ic_passport_name: string;
  filter_user_ids?: string;
}

/** Assessments of work sites, their inspection, and the rework that follows. */
export const compliance: Subject = (api, world) => {
  // Each call stores a new checklist, owned by the signed-in assessor, before it is read back.
  // Repeating the call therefore creates another one.
  api.post('/qaci/draft-checklist-request', (request) =>
    readChecklist(world, newChecklist(world, sessionOf(request).person)),
  );
  serveEvents<Checklist, Sent>(
    api,
    'PUT /qaci',
    calls,
    (id) => checklistOf(world, id),
    (checklist, event, sent, session) => settle(world, checklist, event, sent, session),
  );
  api.get<{ Querystring: ListQuery }>('/qaci/get-assigned-checklist-list', (request) => {
    const { user_role, assignment_active, in_app_action_needed } = request.query;
    // Rows hold roles in capitals, such as 'QA', so the requested role is converted to match.
    const holder = { person: sessionOf(request).person, role: user_role.toUpperCase() };
    // The text "true,false" for in_app_action_needed keeps rows of both kinds, and "true" alone
    // keeps those that wait for the user.
    return rowsOf(world.checklists, holder, assignment_active === 'true')
      .filter(({ row }) => in_app_action_needed.split(',').includes(String(row.in_app_action_needed)))
      .filter(({ record }) => record.isSilent !== 'in lists, too')
      .map(({ record, row }) => ({
        checklist_id: record._id,
        checklist_number: record.number,
        created_at: record.created_at,
        checklist_status: record.status,
        role_action: row.role_action,
      }));
  });
  // Computes the items without storing them; the checklist's rework changes when
  // 'submit-rework-segment' sends it.
  api.get<{ Querystring: { _id: string; cause_code: string } }>('/qaci/rework-segment', ({ query }) => ({
    rework_segment: toRework(checklistOf(world, query._id), query.cause_code),
  }));
  api.get<{ Querystring: Period }>('/qaci/completed-assessment-list', (request) => {
    const { from_date_time, to_date_time, division_ids, division_value_ids } = request.query;
    // Both ends of the period are included. A checklist leaves this list once an inspection
    // starts, because its status then becomes 'CI CREATED'.
    return ofOwnTenant(world.checklists, request)
      .filter(({ status }) => status === 'QA COMPLETED')
      .filter(({ created_at }) => created_at >= Number(from_date_time) && created_at <= Number(to_date_time))
      .filter(({ forms: { checklist_regional_info: place } }) => {
        // Before the regional info is sent, place is undefined, and the comparison with a
        // requested division fails.
        return place?.division_id === division_ids && place.division_value_ids.includes(division_value_ids);
      })
      .map((checklist) => ({
        _id: checklist._id,
        checklist_number: checklist.number,
        created_at: checklist.created_at,
        qa_assessor_user: assessorOf(checklist),
      }));
  });
  // Fixed addresses such as '/qaci/rework-segment' win over this parameter in Fastify's router,
  // whatever the order of registration.
  api.get<{ Params: { id: string } }>('/qaci/:id', ({ params }) =>
    readChecklist(world, checklistOf(world, params.id)),
  );

  /** Null once the assessor's account is closed. */
  const assessorOf = ({ created_by_id }: Checklist) => {
    const assessor = world.people.find(({ _id }) => _id === created_by_id);
    return assessor ? { _id: assessor._id, full_name: assessor.full_name } : null;
  };
  // Limits the shared list of carts to the user's own entries; the cart routes below go through
  // it.
  const cartOf = (request: FastifyRequest) =>
    world.carts.filter(({ person_id }) => person_id === sessionOf(request).person._id);
  api.post<{ Body: { checklist_ids: string[] } }>('/qaci-cart', (request) => {
    for (const checklist_id of request.body.checklist_ids) {
      // The cart is read anew for each id, so an id that occurs twice in one request is added
      // once, as is one already selected.
      if (cartOf(request).some((entry) => entry.checklist_id === checklist_id)) continue;
      const { person } = sessionOf(request);
      world.carts.push({
        _id: `cart-${person.username}-${checklist_id}`,
        person_id: person._id,
        checklist_id,
      });
    }
    return null;
  });
  api.get('/qaci-cart', (request) =>
    cartOf(request).map(({ _id, checklist_id }) => {
      const checklist = world.checklists.find((known) => known._id === checklist_id);
      // Ids aren't checked when they are added. An entry without a known checklist still returns
      // its own _id, with which the client can delete it.
      if (!checklist) return { _id, checklist_id: null };
      const checklist_team_members = { qa: { assessor_id: assessorOf(checklist) } };
      const { number: checklist_number, created_at } = checklist;
      return {
        _id,
        checklist_id: { _id: checklist_id, checklist_number, created_at, checklist_team_members },
      };
    }),
  );
  api.delete<{ Params: { id: string } }>('/qaci-cart/:id', (request) => {
    // byId refuses an entry that isn't the user's before anything is removed. It returns the very
    // object held in world.carts, so indexOf finds it and can't yield -1, which would make splice
    // remove the last entry.
    world.carts.splice(world.carts.indexOf(byId(cartOf(request), request.params.id, 'Selection')), 1);
    return null;
  });

  api.get('/assessment-type', (request) => ofOwnTenant(world.assessmentTypes, request));
  // Leaves out the questions, which the next route returns for one type.
  api.get('/qaci-checklist-type', (request) =>
    ofOwnTenant(world.checklistTypes, request).map(({ _id, name }) => ({ _id, name })),
  );
  // An unknown type gives an empty list, not a refusal.
  api.get<{ Querystring: { type_id: string } }>('/qaci-checklist-config', (request) =>
    ofOwnTenant(world.checklistTypes, request)
      .filter(({ _id }) => _id === request.query.type_id)
      .map(({ segment }) => ({ segment })),
  );
  api.get('/service-category', () => world.serviceCategories);
  api.get('/qaci-mode', () => [
    { name: 'On Site', stop_work_enabled: true },
    { name: 'Remote', stop_work_enabled: false },
  ]);

  api.get<{ Querystring: PeopleQuery }>('/user-role-eligibility/eligible-team-leaders', (request) => {
    const { checklist_id, ic_passport_name, filter_user_ids = '' } = request.query;
    const { contractor_id } = checklistOf(world, checklist_id).forms;
    // Offers people from the audited company. If the checklist names no contractor, those without
    // a contractor match, which are the tenant's own people.
    return ofOwnTenant(world.people, request)
      .filter((person) => (person.contractor_id ?? '') === (contractor_id ?? ''))
      .filter(
        (person) => matches(person, ic_passport_name) && !filter_user_ids.split(',').includes(person._id),
      )
      .map(profile);
  });
  // Leaves out the signed-in user, so that nobody is offered as verifier of their own work.
  // Holding either 4:QA or 4:CI is enough.
  api.get<{ Querystring: PeopleQuery }>('/user-role-eligibility/eligible-verifiers', (request) =>
    ofOwnTenant(world.people, request)
      .filter(({ _id, roles }) => _id !== sessionOf(request).person._id && /4:(QA|CI)/.test(roles.join(' ')))
      .filter((person) => matches(person, request.query.ic_passport_name))
      .map(profile),
  );
};
