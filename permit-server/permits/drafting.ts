import type { FastifyRequest } from 'fastify';
import { type Session, type Subject, sessionOf } from '../api.ts';
import type { World } from '../world.ts';
import { happen, may, newPermit, permitOf, save, sign } from './course.ts';
import type { Permit, PermitForms } from './permit.ts';
import { readPermit } from './record.ts';

export interface SentForms {
  permit_forms: PermitForms;
  permit_is_TP?: boolean;
  [photo: `${string}_last_login_fr_image_url`]: string;
}

/** New permits and the forms of their steps. */
export const drafting: Subject = (api, world) => {
  api.post<{ Body: { permit_type: number; permit_hr_category?: number } }>('/permit', (request) => {
    const { permit_type, permit_hr_category } = request.body;
    const { person } = sessionOf(request);
    return readPermit(world, newPermit(world, person._id, permit_type, permit_hr_category));
  });

  const draft = (request: FastifyRequest, id: string, { permit_forms, permit_is_TP }: SentForms) => {
    const permit = permitOf(world, id);
    happen(world, permit, 'drafted', sessionOf(request));
    save(permit, permit_forms);
    permit.permit_is_TP = permit_is_TP ?? permit.permit_is_TP;
    return null;
  };

  for (const step of ['safe-distance', 'project-details', 'team-members', 'permit-issuer']) {
    api.post<{ Body: SentForms & { _id: string } }>(`/permit/update-${step}-form`, (request) =>
      draft(request, request.body._id, request.body),
    );
  }
  api.post<{ Body: { _id: string; administrative_division_id: string } }>(
    '/permit/administrative-division-selection',
    (request) => {
      const { _id, ...permit_form_project_details } = request.body;
      return draft(request, _id, { permit_forms: { permit_form_project_details } });
    },
  );
  api.post<{ Body: TpAssignment }>('/permit/save-tp-permit-division-assignment', (request) => {
    const { permit_id, division_id, division_value_list, permit_issuer_id } = request.body;
    const division_values = division_value_list.map((division_value_id) => ({ division_value_id }));
    const permit_form_permit_issuer = { division_id, division_values, permit_issuer_id };
    return draft(request, permit_id, { permit_forms: { permit_form_permit_issuer } });
  });

  for (const [step, event] of [
    ['work-type', 'filled in'],
    ['work-type-ppe', 'amended'],
  ]) {
    api.post<{ Body: SentForms & { _id: string } }>(`/permit/update-${step}-form`, (request) => {
      fillIn(world, permitOf(world, request.body._id), request.body, sessionOf(request), event);
      return null;
    });
  }
};

interface TpAssignment {
  permit_id: string;
  division_id: string;
  division_value_list: string[];
  permit_issuer_id: string;
}

/** Stores somebody's part of the work; `event` happens where the permit was waiting for it. */
export function fillIn(world: World, permit: Permit, sent: SentForms, session: Session, event = 'filled in') {
  happen(world, permit, 'changed', session);
  save(permit, sent.permit_forms);
  sign(permit, sent, session.person._id);
  if (!may(permit, event, session)) return;
  happen(world, permit, event, session);
  const awaited = permit.rows.some(
    (row) => row.in_app_action_needed && row.role_action === 'to complete form',
  );
  if (!awaited && may(permit, 'all filled in', session)) happen(world, permit, 'all filled in', session);
}
