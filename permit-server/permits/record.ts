/*
 * Turns stored permits, change requests and role rows into the objects that the client reads. Each
 * function spreads the stored object first and then overrides single fields, so the order inside
 * the literals matters. People and companies are looked up in the world at every read, which is
 * why a closed account shows up at once in old permits too.
 */
import type { RoleRow } from '../workflow.ts';
import { faceImage, profile } from '../people.ts';
import { asStored, joined } from '../store.ts';
import type { World } from '../world.ts';
import { permitOf } from './forms.ts';
import type { Permit, PermitChange } from './permit.ts';

/** A permit as the client reads it: with people and places instead of the ids in its forms. */
export function readPermit(world: World, permit: Permit) {
  const forms = permit.permit_forms;
  // Either form may still be missing in a draft, and its part of the answer is then left
  // undefined. The project's document addresses always go out as an array: a single address `a`
  // becomes `[a]`, an array stays as it is, and a missing value becomes `[]`.
  const { permit_form_project_details: project, permit_form_permit_issuer: issuer } = forms;
  // Members of type 1 refer to an account and are joined with its profile, while those of type 2
  // carry their own details and pass unchanged. If the account of a type 1 member was closed,
  // spreading null adds nothing and only the image address remains.
  const team = joined(forms.permit_form_team_members?.field_team_members ?? []);
  // In each entrant's declaration the null times come before the spread, so a stored `entry_time`
  // or `exit_time` replaces them and a missing one reads as null.
  const work = forms.permit_form_work_type_confined_space;
  return asStored({
    _id: permit._id,
    kind: permit.kind,
    permit_number: permit.number,
    permit_status: permit.status,
    permit_is_TP: permit.permit_is_TP,
    created_at: permit.created_at,
    updated_at: permit.updated_at,
    activity_logs: permit.activity_logs,
    ...companyOf(world, permit.created_by_id),
    permit_division_obj: issuer && {
      name: world.divisions.find(({ _id }) => _id === issuer.division_id)?.name,
      division_value_list: issuer.division_values?.map((value) => ({ _id: value.division_value_id })),
    },
    registered_team_members: team
      .filter((member) => member.team_member_type === 1)
      .map((member) => ({
        ...readPerson(world, member.team_member_id),
        team_member_image_url: member.team_member_image_url,
      })),
    onsite_team_members: team.filter((member) => member.team_member_type === 2),
    is_face_respirator: work?.form_segment_es?.face_respirator_selected,
    approve_hotwork_date: work?.form_segment_es?.agreed_hot_work_at,
    permit_forms: {
      ...forms,
      review_comment: permit.review_comment,
      evaluate_comment: permit.evaluate_comment,
      permit_form_project_details: project && {
        ...project,
        administrative_division_id:
          world.states.find(({ _id }) => _id === project.administrative_division_id) ?? null,
        additional_documents_image_url: [project.additional_documents_image_url ?? []].flat(),
      },
      permit_form_team_members: readTeam(world, permit),
      permit_form_permit_issuer: issuer && {
        ...issuer,
        permit_issuer_id: readPerson(world, issuer.permit_issuer_id),
      },
      permit_form_work_type_confined_space: work && {
        ...work,
        form_segment_ae: work.form_segment_ae?.map((declaration) => ({
          entry_time: null,
          exit_time: null,
          ...declaration,
        })),
      },
    },
  });
}

/**
 * Replaces the ids of role holders and entrants with people, leaving the other fields of the team
 * form as stored.
 */
function readTeam(world: World, { permit_forms: { permit_form_team_members: team } }: Permit) {
  if (!team) return undefined;
  // A permit fills in only some of these, such as `es_id` for a confined space or `requester_id`
  // for high-risk work. The others come out undefined.
  const holders = ['es_id', 'agt_id', 'sp_id', 'requester_id', 'supervisor_id'] as const;
  return {
    ...team,
    ...Object.fromEntries(holders.map((holder) => [holder, readPerson(world, team[holder])])),
    field_team_members: team.field_team_members && joined(team.field_team_members),
    ae_team_members: team.ae_team_members?.map((entrant) => ({
      ...entrant,
      ae_id: readPerson(world, entrant.ae_id),
    })),
  };
}

export function readChange(world: World, change: PermitChange) {
  // If the creator's account was closed, `created_by_id` is still an object, with null for both
  // contractor and tenant.
  return asStored({
    _id: change._id,
    permit_change_number: change.number,
    permit_change_status: change.status,
    permit_change_title: change.permit_change_title,
    created_by_id: { ...readPerson(world, change.created_by_id), ...companyOf(world, change.created_by_id) },
    review_comment: change.review_comment,
    evaluate_comment: change.evaluate_comment,
    permit_change_forms: change.permit_change_forms,
  });
}

/** A permit's row in a list. */
export function readRow(world: World, permit: Permit, row: RoleRow) {
  // Leaves `active` out of the answer by copying the other fields. Deleting it from `row` would
  // change the stored row.
  const { active: _, ...shown } = row;
  return {
    ...shown,
    permit_id: permit._id,
    permit_number: permit.number,
    permit_status: permit.status,
    role_user_fullname: readPerson(world, row.role_user_id)?.full_name,
    created_at: permit.created_at,
    updated_at: permit.updated_at,
  };
}

/**
 * Starts from the row of the changed permit, so the client gets the number and status of both. The
 * dates are then overridden with those of the change request.
 */
export function readChangeRow(world: World, change: PermitChange, row: RoleRow) {
  return {
    ...readRow(world, permitOf(world, change.permit_id), row),
    kind: 'PermitChangeRoleAssignment',
    permit_change_id: change._id,
    permit_change_number: change.number,
    permit_change_status: change.status,
    created_at: change.created_at,
    updated_at: change.updated_at,
  };
}

/** Null if the account was closed. */
function readPerson(world: World, id?: string) {
  // Undefined means that no one was named, as opposed to the null for a closed account.
  if (!id) return undefined;
  const person = world.people.find(({ _id }) => _id === id);
  return person ? { ...profile(person), face_image_base64: faceImage(world) } : null;
}

/** The contractor and tenant of the permit's creator. Without a contractor, the client shows the tenant. */
function companyOf(world: World, creator: string) {
  // Both fields fall back to null instead of undefined, so they stay present when the answer is
  // written as JSON.
  const person = world.people.find(({ _id }) => _id === creator);
  return { contractor_id: person?.contractor ?? null, tenant_id: person?.tenant ?? null };
}
