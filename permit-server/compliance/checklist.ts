import { Refusal, type Session, byId } from '../api.ts';
import {
  type WorkflowRecord,
  type Section,
  createRecord,
  applyEvent,
  isAllowed,
  must,
  rests,
  rowOf,
  saveSections,
} from '../workflow.ts';
import type { Person } from '../people.ts';
import type { World } from '../world.ts';
import { complianceEvents } from './events.ts';

/** A type of checklist, with the questions of each segment. */
export interface ChecklistType {
  _id: string;
  name: string;
  tenant_id: string;
  segment: {
    name: string;
    info: string;
    image_required: boolean;
    item: { name: string; cause_code: string[] }[];
  }[];
}

export type Answer = 'Yes' | 'No' | 'N/A';

export interface AssessedSegment {
  name: string;
  image_required?: boolean;
  item: { name: string; cause_code: { category: string; comply?: Answer }[] }[];
  remark?: string;
  image_urls?: string[];
}

/** The findings of the assessor, or of the inspector who checked the assessment. */
export interface Assessment {
  assessment: AssessedSegment[];
  summary_finding?: string | null;
  /** Why the verifier returned it. */
  revert_remark?: string;
}

export interface Checklist extends WorkflowRecord {
  tenant_id: string;
  /** What the steps before the assessment sent, with ids where the record has names. */
  forms: ChecklistForms;
  qa: Assessment;
  ci: Assessment;
  rework: AssessedSegment[];
  /** Orders to stop or resume work on site, and the reasons. */
  orders: { status: string; remark: string }[];
  /** The record has no status. With 'in lists, too', lists leave the checklist out as well. */
  isSilent?: boolean | 'in lists, too';
}

interface ChecklistForms extends Section {
  checklist_type_id?: string;
  checklist_type_name?: string;
  assessment_type_id?: string;
  contractor_id?: string;
  checklist_regional_info?: { division_id: string; division_value_ids: string[] };
  checklist_project_details?: Section & { service_category_id?: string };
  checklist_team_members?: {
    auditee?: Section & { team_leader_id?: string; auditee_team_members?: Section[] };
    qa?: Section & { assessor_id?: string; verifier_id?: string };
    ci?: Section & { verifier_id?: string };
  };
}

/** What a step sends: its forms, an assessment, or the rework. */
export interface Sent extends ChecklistForms {
  _id: string;
  checklist_segment?: Assessment;
  rework_segment?: AssessedSegment[];
  status?: string;
  remark?: string;
}

export function newChecklist(world: World, { _id, tenant_id }: Person): Checklist {
  const record = createRecord(world, 'CM', complianceEvents, _id);
  const checklist: Checklist = {
    ...record,
    status: 'QA CREATED',
    rows: [{ _id: `${record._id}-QA`, role: 'QA', role_user_id: _id, ...must('pending form completion') }],
    tenant_id,
    forms: {},
    qa: { assessment: [] },
    ci: { assessment: [] },
    rework: [],
    orders: [],
  };
  world.checklists.push(checklist);
  return checklist;
}

/** Applies an event, and stores what was sent with it. */
export function settle(
  world: World,
  checklist: Checklist,
  name: string,
  sent: Partial<Sent> = {},
  session?: Session,
): void {
  const { _id: _, checklist_segment, rework_segment, status, remark, ...forms } = sent;
  if (name === 'submitted' && !checklist.qa.assessment.length) {
    throw new Refusal(`${checklist.number} has not been assessed`);
  }
  if (session?.role === 'CI' && !rowOf(checklist, session)) {
    checklist.rows.push(newRow(checklist, 'CI', session.person._id));
  }
  if (name === 'accepted') {
    for (const person of reworkers(world, checklist))
      checklist.rows.push(newRow(checklist, 'REWORK', person));
  }
  const isCorrection = name === 'inspected' && isAllowed(checklist, 'inspection corrected', session);
  applyEvent(world, checklist, isCorrection ? 'inspection corrected' : name, session);
  saveSections(checklist.forms, forms);
  if (checklist_segment) {
    const assessed = session?.role === 'CI' ? checklist.ci : checklist.qa;
    Object.assign(assessed, { summary_finding: undefined }, checklist_segment);
  }
  if (rework_segment) checklist.rework = rework_segment;
  if (status) checklist.orders.push({ status, remark: remark ?? '' });
  if (name === 'returned') checklist.qa.revert_remark = remark;
  if (name === 'inspection returned') checklist.ci.revert_remark = remark;
  if (name === 'inspection cancelled') checklist.ci.revert_remark = undefined;
}

/** The ids of the people in the audited company who do the rework. */
function reworkers(world: World, { tenant_id, forms }: Checklist): string[] {
  return world.people
    .filter((person) => person.tenant_id === tenant_id && person.roles.includes('4:REWORK'))
    .filter((person) => !forms.contractor_id || person.contractor_id === forms.contractor_id)
    .map(({ _id }) => _id);
}

const newRow = ({ _id }: Checklist, role: string, role_user_id: string) => ({
  _id: `${_id}-${role}-${role_user_id}`,
  role,
  role_user_id,
  ...rests('assigned'),
});

export const checklistOf = (world: World, id: string) => byId(world.checklists, id, 'Checklist');
