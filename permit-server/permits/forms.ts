/*
 * Creates permits and keeps their forms and role holders in step. While a permit is a draft,
 * `saveForms` derives its rows anew from the forms after each save; from then on the rows belong
 * to the workflow events. `missingParts` reads both, so it depends on the rows being up to date.
 */
import { byId } from '../api.ts';
import { createRecord, must, rests, saveSections } from '../workflow.ts';
import type { World } from '../world.ts';
import { type Role, confinedSpaceEvents, highRiskEvents } from './events.ts';
import type { Permit, PermitForms } from './permit.ts';

export function newPermit(world: World, person: string, permit_type: number, category?: number): Permit {
  // The category matters for high-risk permits only; a confined space ignores it.
  const highRisk = category === 2 ? 'PermitHighRiskHighVoltage' : 'PermitHighRisk';
  const permit: Permit = {
    ...(permit_type === 1
      ? createRecord(world, 'CS', confinedSpaceEvents, person)
      : createRecord(world, 'HR', highRiskEvents, person)),
    permit_type,
    kind: permit_type === 1 ? 'PermitConfinedSpace' : highRisk,
    review_comment: [],
    evaluate_comment: [],
    activity_logs: [{ activity_type: 'CREATE', created_at: world.now() }],
    permit_forms: {},
  };
  // Saving nothing still builds the rows, so a new draft starts with its creator as the first role
  // holder.
  saveForms(permit, {});
  world.permits.push(permit);
  return permit;
}

/** Stores what a step sent. Declarations of entrants are added to the earlier ones. */
export function saveForms(permit: Permit, sent: PermitForms): void {
  const forms = permit.permit_forms;
  // Collected before `saveSections` runs, while the stored list is still intact, with earlier
  // declarations first.
  const declarations = [forms, sent].flatMap(
    (from) => from.permit_form_work_type_confined_space?.form_segment_ae ?? [],
  );
  saveSections(forms, sent);
  // A declaration in either source means that the section exists by now, which the `!` relies on.
  if (declarations.length) forms.permit_form_work_type_confined_space!.form_segment_ae = declarations;
  // Rebuilding the rows after the draft stage would wipe out the actions that events have set in
  // them.
  if (permit.status === 'DRAFT') permit.rows = roleHolders(permit);
}

/** Stores the photo of the sender's latest sign-in, which forms and decisions contain, with the sender's entry in the team. */
export function saveSignInPhoto(permit: Permit, sent: object, person: string): void {
  const team = permit.permit_forms.permit_form_team_members;
  const entrant = team?.ae_team_members?.find(({ ae_id }) => ae_id === person);
  for (const [field, photo] of Object.entries(sent)) {
    if (!field.endsWith('_last_login_fr_image_url')) continue;
    // A field such as `ae_last_login_fr_image_url` goes to the sender's own entry, others to the
    // team. If there is no such entry or team, the photo is dropped.
    Object.assign((field.startsWith('ae_') ? entrant : team) ?? {}, { [field]: photo });
  }
}

/** The role holders that a draft's forms name so far. */
function roleHolders({ _id, permit_type, created_by_id, permit_forms }: Permit): Permit['rows'] {
  const { permit_form_team_members: team, permit_form_permit_issuer: issuer } = permit_forms;
  const people: [role: Role, person?: string][] = [
    [permit_type === 1 ? 'ES' : 'REQUESTER', created_by_id],
    ['SUPERVISOR', team?.supervisor_id],
    ['AGT', team?.agt_id],
    ['SP', team?.sp_id],
    ...(team?.ae_team_members ?? []).map(({ ae_id }): [Role, string] => ['AE', ae_id]),
    ['PI', issuer?.permit_issuer_id],
  ];
  // The creator is listed first and so has index 0, the one row that must act. Ids consist of
  // permit, role and person, so they survive a rebuild, and one person can hold two roles.
  return people
    .filter((holder): holder is [Role, string] => !!holder[1])
    .map(([role, role_user_id], index) => ({
      _id: `${_id}-${role}-${role_user_id}`,
      role,
      role_user_id,
      // The creator finds the draft in the active list.
      ...(index ? rests('draft') : must('pending form completion')),
      ...(role === 'AE' && { entry_time: null, exit_time: null }),
    }));
}

/**
 * Segments that count as work. Others, such as `form_segment_miscellaneous`, do not satisfy the
 * check on their own.
 */
const HIGH_RISK_WORK = ['work_at_height', 'electrical_work', 'digging_trenching', 'hot_work', 'machinery'];

/** What a draft still needs before it can be requested. */
export function missingParts({ permit_type, kind, rows, permit_forms: forms }: Permit): string[] {
  const isThere = (form: string) => Object.keys(forms[form] ?? {}).length > 0;
  const isHeld = (role: Role) => rows.some((row) => row.role === role);
  const isConfinedSpace = permit_type === 1;
  const team: Role[] = isConfinedSpace ? ['AGT', 'SP', 'AE'] : ['SUPERVISOR'];
  const parts: [name: string, isThere: boolean][] = [
    ['safe distances', kind !== 'PermitHighRiskHighVoltage' || isThere('permit_form_safety_distance')],
    ['project details', isThere('permit_form_project_details')],
    ['team', team.every(isHeld)],
    ['permit issuer', isHeld('PI')],
    [
      'work',
      isConfinedSpace
        ? !!forms.permit_form_work_type_confined_space?.form_segment_es
        : HIGH_RISK_WORK.some((work) =>
            isTicked(forms.permit_form_work_type_high_risk?.[`form_segment_${work}`]),
          ),
    ],
  ];
  // An empty result means that the draft is complete.
  return parts.filter(([, isThere]) => !isThere).map(([name]) => name);
}

/** Whether any value in it is true, at any depth. */
function isTicked(part: unknown): boolean {
  // `typeof null` is 'object' too, hence the fallback to {}. `{ welding_selected: true }` is
  // ticked, but `{ SSKA_approve_date: 1 }` is not, because only a real true counts.
  return part === true || (typeof part === 'object' && Object.values(part ?? {}).some(isTicked));
}

export const permitOf = (world: World, id: string) => byId(world.permits, id, 'Permit');

export const changeOf = (world: World, id: string) => byId(world.changes, id, 'Change request');
