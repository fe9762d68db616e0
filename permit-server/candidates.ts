/*
 * Answers who may take a role in a given state. Each route first resolves the state within the
 * user's tenant, then tests people with mayTake: the requester route tests the signed-in user, and
 * the lookups filter the tenant's people, narrow them by name or passport text and return
 * profiles.
 */
import type { FastifyRequest } from 'fastify';
import { type Subject, byId, ofOwnTenant, sessionOf } from './api.ts';
import { isCertified } from './certificates.ts';
import { type Person, matches, profile } from './people.ts';

interface Question {
  administrative_division_id: string;
  ic_passport_name?: string;
  role: string;
  permit_type: string;
}

/** Searches for people who may take a role on a permit or a checklist. */
export const candidates: Subject = (api, world) => {
  // An id that is missing, unknown or of another tenant ends in a 404 refusal, so a lookup never
  // answers it with an empty list.
  const stateOf = (request: FastifyRequest<{ Querystring: Question }>) =>
    byId(ofOwnTenant(world.states, request), request.query.administrative_division_id, 'State')._id;

  api.get<{ Querystring: Question }>('/user-role-eligibility/requester-eligible', (request) => ({
    eligible: mayTake(sessionOf(request).person, '2:REQUESTER', stateOf(request)),
  }));

  // Roles are written as number and name: role=AGT gives '1:AGT'. The last lookup takes the number
  // from the session instead of the query.
  const lookups: [name: string, role: (question: Question, permitType: number) => string][] = [
    ['eligible-users', ({ role }) => `1:${role}`],
    ['eligible-supervisors', () => '2:SUPERVISOR'],
    ['eligible-permit-issuers', ({ permit_type }) => `${permit_type}:PI`],
    ['eligible-supervisors-for-checklist', () => '3:SUPERVISOR'],
    ['eligible-PI-for-TP', (_, permitType) => `${permitType}:PI`],
  ];
  for (const [name, roleOf] of lookups) {
    api.get<{ Querystring: Question }>(`/user-role-eligibility/${name}`, (request) => {
      const { permitType } = sessionOf(request);
      const state = stateOf(request);
      return ofOwnTenant(world.people, request)
        .filter((person) => mayTake(person, roleOf(request.query, permitType), state))
        .filter((person) => matches(person, request.query.ic_passport_name))
        .map(profile);
    });
  }
};

/** Whether the person holds the role and its certificate, and may work in the state. */
export function mayTake({ roles, certificates, states }: Person, role: string, state: string): boolean {
  // For '1:AGT', the part after the colon, 'AGT', selects the certificate. A person without a list
  // of states may work in any; an empty list allows none.
  return (
    roles.includes(role) && isCertified(certificates, role.split(':')[1]) && (states?.includes(state) ?? true)
  );
}
