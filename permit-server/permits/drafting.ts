/*
 * Registers the calls that create a permit and save its pages, and turns each into a workflow
 * event plus a change of the stored forms. Pages of the draft go through `draft`, some after their
 * flat body has been reshaped into form sections. Work and equipment go through `fillIn`, which
 * may also move the permit on.
 */
import { type Session, type Subject, sessionOf } from '../api.ts';
import { type Calls, type Sent, applyEvent, isAllowed, serveEvents } from '../workflow.ts';
import type { World } from '../world.ts';
import { newPermit, permitOf, saveForms, saveSignInPhoto } from './forms.ts';
import type { Permit, PermitForms } from './permit.ts';
import { readPermit } from './record.ts';

interface SentForms extends Sent {
  permit_forms: PermitForms;
  permit_is_TP?: boolean;
  [photo: `${string}_last_login_fr_image_url`]: string;
}

interface TpAssignment {
  permit_id: string;
  division_id: string;
  division_value_list: string[];
  permit_issuer_id: string;
}

/** Steps that only the creator of a draft saves. */
const draftCalls: Calls = {
  'update-safe-distance-form': 'drafted',
  'update-project-details-form': 'drafted',
  'update-team-members-form': 'drafted',
  'update-permit-issuer-form': 'drafted',
};

/** Work and equipment. Other roles fill them in too, and a rejected permit is corrected there. */
const workCalls: Calls = {
  'update-work-type-form': 'filled in',
  'update-work-type-ppe-form': 'amended',
};

/** Creates permits, and stores the forms of their steps. */
export const drafting: Subject = (api, world) => {
  api.post<{ Body: { permit_type: number; permit_hr_category?: number } }>('/permit', (request) => {
    const { permit_type, permit_hr_category } = request.body;
    const { person } = sessionOf(request);
    return readPermit(world, newPermit(world, person._id, permit_type, permit_hr_category));
  });

  const find = (id: string) => permitOf(world, id);
  serveEvents<Permit, SentForms>(api, 'POST /permit', draftCalls, find, (permit, _event, sent, session) =>
    draft(world, permit, sent, session),
  );
  serveEvents<Permit, SentForms>(api, 'POST /permit', workCalls, find, (permit, event, sent, session) =>
    fillIn(world, permit, sent, session, event),
  );
  api.post<{ Body: { _id: string; administrative_division_id: string } }>(
    '/permit/administrative-division-selection',
    (request) => {
      // All fields besides `_id` become the project details, here the chosen division.
      const { _id, ...permit_form_project_details } = request.body;
      draft(world, find(_id), { permit_forms: { permit_form_project_details } }, sessionOf(request));
      return null;
    },
  );
  api.post<{ Body: TpAssignment }>('/permit/save-tp-permit-division-assignment', (request) => {
    const { permit_id, division_id, division_value_list, permit_issuer_id } = request.body;
    const division_values = division_value_list.map((division_value_id) => ({ division_value_id }));
    const permit_form_permit_issuer = { division_id, division_values, permit_issuer_id };
    draft(world, find(permit_id), { permit_forms: { permit_form_permit_issuer } }, sessionOf(request));
    return null;
  });
};

/**
 * The event comes before the saving, so nothing is stored if it throws. In the permit workflows
 * 'drafted' changes no status or role; it only states who may save, and when.
 */
function draft(world: World, permit: Permit, { permit_forms, permit_is_TP }: SentForms, session: Session) {
  applyEvent(world, permit, 'drafted', session);
  saveForms(permit, permit_forms);
  // A page that omits the flag keeps the earlier value, while an explicit false replaces it.
  permit.permit_is_TP = permit_is_TP ?? permit.permit_is_TP;
}

/** Stores a role holder's part of the work, and triggers `event` if the permit was waiting for it. */
export function fillIn(world: World, permit: Permit, sent: SentForms, session: Session, event = 'filled in') {
  // 'changed' is allowed in more states than `event`, so a part can be saved without moving the
  // permit on. In a draft, for example, 'amended' does not apply, and the work ends after the
  // saving.
  applyEvent(world, permit, 'changed', session);
  saveForms(permit, sent.permit_forms);
  saveSignInPhoto(permit, sent, session.person._id);
  if (!isAllowed(permit, event, session)) return;
  applyEvent(world, permit, event, session);
  // This has to follow the event, which takes the sender's own row off the list. The text alone is
  // not enough, since the ES gets the same one while merely waiting. With an AGT, an SP and two
  // AEs, only the fourth part leads to 'all filled in'.
  const awaited = permit.rows.some(
    (row) => row.in_app_action_needed && row.role_action === 'to complete form',
  );
  if (!awaited && isAllowed(permit, 'all filled in', session))
    applyEvent(world, permit, 'all filled in', session);
}
