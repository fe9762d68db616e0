/*
 * Turns stored checklists into what the client displays or has to rework. readChecklist replaces
 * ids with names, profiles and small objects, and bothAnswers pairs the assessor's answers with
 * the inspector's. toRework selects the failed items of one category. They build new objects and
 * leave the stored checklist unchanged.
 */
import { profile } from '../people.ts';
import { asStored, joined } from '../store.ts';
import type { World } from '../world.ts';
import type { Answer, AssessedSegment, Assessment, Checklist } from './checklist.ts';

/** A checklist as the client reads it: with names instead of the ids in its forms, and both assessments side by side. */
export function readChecklist(world: World, checklist: Checklist) {
  const { forms, qa, ci } = checklist;
  const { checklist_project_details: project, checklist_team_members: team } = forms;
  // A missing or unknown id gives undefined, so a half-filled draft can be read too.
  const named = (list: { _id: string; name: string }[], id?: string) => list.find(({ _id }) => _id === id);
  const person = (id?: string) => {
    const found = world.people.find(({ _id }) => _id === id);
    return found && profile(found);
  };
  const type = world.checklistTypes.find(({ _id }) => _id === forms.checklist_type_id);
  // The info text is kept with the checklist type, not in the answers, so it is looked up by the
  // segment's name.
  const infoOf = (name: string) => type?.segment.find((segment) => segment.name === name)?.info;
  const withInfo = ({ assessment, ...rest }: Assessment) => ({
    ...rest,
    assessment: assessment.map((segment) => ({ ...segment, info: infoOf(segment.name) })),
  });
  // Members of type 2 are returned as they were entered, while those of type 1 are looked up by id
  // and returned as profiles.
  const members = joined(team?.auditee?.auditee_team_members ?? []);
  const tenant = named(world.tenants, checklist.tenant_id);
  // The forms come first so that the keys after them replace theirs. Some keys, such as
  // assessment_type_id, keep their name but then hold an object. The company is the contractor or,
  // without one, the tenant.
  return asStored({
    ...forms,
    _id: checklist._id,
    checklist_number: checklist.number,
    checklist_status: checklist.isSilent ? undefined : checklist.status,
    created_at: checklist.created_at,
    tenant_id: tenant && { _id: tenant._id, name: tenant.name },
    company_name: project && (named(world.contractors, forms.contractor_id)?.name ?? tenant?.name),
    assessment_type_id: named(world.assessmentTypes, forms.assessment_type_id),
    checklist_project_details: project && {
      ...project,
      service_category: named(world.serviceCategories, project.service_category_id)?.name,
    },
    checklist_team_members: team && {
      auditee: team.auditee && { ...team.auditee, team_leader_id: person(team.auditee.team_leader_id) },
      qa: team.qa && {
        ...team.qa,
        assessor_id: person(team.qa.assessor_id),
        verifier_id: person(team.qa.verifier_id),
      },
      ci: team.ci && { ...team.ci, verifier_id: person(team.ci.verifier_id) },
    },
    auditee: {
      onsite_team_members: members.filter(({ team_member_type }) => team_member_type === 2),
      registered_team_members: members
        .filter(({ team_member_type }) => team_member_type === 1)
        .map(({ team_member_id }) => person(String(team_member_id))),
    },
    checklist_segment: { qa: withInfo(qa), ci: withInfo(ci) },
    qaci_checklist_assessment: qa.assessment.map((segment, index) => ({
      ...bothAnswers(segment, ci.assessment[index]),
      info: infoOf(segment.name),
    })),
  });
}

/**
 * Pairs answers by position: if code 1 of item 0 is 'No' in qa and 'Yes' in ci, the result has
 * qa_comply 'No' and ci_comply 'Yes'. Both lists must therefore keep the same order. Without an
 * inspection, the ci values are undefined and its images an empty list.
 */
function bothAnswers(qa: AssessedSegment, ci?: AssessedSegment) {
  return {
    name: qa.name,
    image_required: qa.image_required,
    item: qa.item.map(({ name, cause_code }, item) => ({
      name,
      cause_code: cause_code.map(({ category, comply }, code) => ({
        category,
        qa_comply: comply,
        ci_comply: ci?.item[item]?.cause_code[code]?.comply,
      })),
    })),
    qa_remark: qa.remark,
    qa_image_urls: qa.image_urls ?? [],
    ci_remark: ci?.remark,
    ci_image_urls: ci?.image_urls ?? [],
  };
}

/** The items to rework: those that don't comply, according to the inspector or, without an inspection, the assessor. */
export function toRework({ qa, ci }: Checklist, category: string): AssessedSegment[] {
  // One inspected segment is enough for the inspection to replace the whole assessment; the two
  // are never mixed.
  const assessed = ci.assessment.length ? ci.assessment : qa.assessment;
  // 'N/A' and unanswered codes don't count as failures. "satisfies" makes the compiler check that
  // 'No' is a possible answer.
  const fails = ({ cause_code }: AssessedSegment['item'][number]) =>
    cause_code.some((code) => code.category === category && code.comply === ('No' satisfies Answer));
  // A segment with three items of which one fails keeps that one, with all its codes; a segment
  // without failures disappears.
  return assessed
    .map((segment) => ({ ...segment, item: segment.item.filter(fails) }))
    .filter(({ item }) => item.length);
}
