/*
 * Turns a checklist record, or an assessment read from it, into the sections that a screen shows.
 * The functions get all their data as arguments and change none of it. recordedAssessment and
 * recordedInspection read the answers with readAssessment and hand each segment to section, which
 * lays out the answers of one or two people in the same way. describeChecklist reuses
 * recordedChecklist and adds the findings and answers as one long list of details, made for
 * comparing rather than for reading.
 */
import { ORDER_NUMBER } from '../orders/project-number';
import { presentIn } from '../people/person';
import { type Detail, type Section, statusIn } from '../records/section';
import { type Assessment, type Segment, codeOf, nonCompliance, partOf, readAssessment } from './assessment';
import type { CmAnswer, CmChecklistRecord } from './checklist-record';

/** The details of a checklist and its people. Missing ones stay empty. */
export function recordedChecklist(checklist: CmChecklistRecord): Section {
  const { auditee, checklist_team_members: team, company_name, checklist_type_name } = checklist;
  const project = checklist.checklist_project_details ?? {};
  // A missing value becomes an empty line, so the label stays: line('Mode', undefined) gives {
  // label: 'Mode', lines: [''] }.
  const line = (label: string, value?: string | null): Detail => ({ label, lines: [value ?? ''] });
  const people = (label: string, names: (string | undefined)[]): Detail => ({
    label,
    lines: names.map((name) => name?.toUpperCase()),
  });
  // The names come from these two lists, but whether they appear at all depends on another one:
  // team.auditee.auditee_team_members must have an entry.
  const members = [
    ...presentIn(auditee?.onsite_team_members),
    ...presentIn(auditee?.registered_team_members),
  ];
  return {
    heading: 'Details Checklist',
    summary: [company_name, checklist_type_name].filter(Boolean).join(' · '),
    details: [
      line('Checklist Number', checklist.checklist_number),
      line('Company Name', company_name),
      ...(project.order_number_category ? [line('Project Category', project.order_number_category)] : []),
      line(ORDER_NUMBER, project.title),
      line('Assessment Type', checklist.assessment_type_id?.name),
      line('Roll call', project.roll_call),
      line('Service Category', project.service_category),
      line('Mode', project.mode),
      line('Checklist Type', checklist_type_name),
      line('Detail of Work', project.work_detail),
      line('Input cab_dp', project.cab_dp),
      people('Verifier', [team?.qa?.verifier_id?.full_name]),
      people('Auditee Team Leader', [team?.auditee?.team_leader_id?.full_name]),
      ...(team?.auditee?.auditee_team_members?.length
        ? [
            people(
              'Auditee Team Member',
              members.map(({ full_name }) => full_name),
            ),
          ]
        : []),
    ],
  };
}

/** The questions of an assessment, without answers. */
export function questionSections({ segments }: Assessment): Section[] {
  return segments.map(({ name, info, items }) => ({
    heading: name,
    info,
    summary: `${items.length} items`,
    details: items.map((item, index) => ({ label: `${index + 1}. ${item.name}` })),
  }));
}

/** The assessor's findings by segment. */
export function recordedAssessment({ checklist_segment }: CmChecklistRecord): Section[] {
  // Without any findings this is an empty object, and the summary below becomes '-'.
  const qa = checklist_segment?.qa ?? {};
  return [
    ...readAssessment(qa).segments.map((segment) => section([{ by: 'QA', segment }])),
    findings('Summary of Findings', qa.summary_finding),
  ];
}

/** The assessor's and the inspector's findings, side by side. */
export function recordedInspection(checklist: CmChecklistRecord): Section[] {
  const { qa, ci } = checklist.checklist_segment ?? {};
  // The answers of both people come from this one list. checklist_segment supplies only the two
  // summaries.
  const both = presentIn(checklist.qaci_checklist_assessment);
  const partsOf = (who: 'qa' | 'ci') =>
    readAssessment({ assessment: both.map((segment) => partOf(segment, who)) }).segments;
  // Both calls of partsOf go through the same list, so a segment of the inspector is found by the
  // index of the assessor's.
  const inspected = partsOf('ci');
  return [
    ...partsOf('qa').map((segment, index) =>
      section([
        { by: 'QA', segment },
        { by: 'CI', segment: inspected[index] },
      ]),
    ),
    findings('QA Summary of Findings', qa?.summary_finding),
    findings('CI Summary of Findings', ci?.summary_finding),
  ];
}

/** Everything that other users may change, to compare two versions of a checklist. Only the differences are shown. */
export function describeChecklist(record: CmChecklistRecord, rework?: Assessment): Section[] {
  const { qa, ci } = record.checklist_segment ?? {};
  const answers = ({ segments }: Assessment): Detail[] =>
    segments.map(({ name, items, remark, photos }) => ({
      label: name,
      value: items.map(({ name, answer }) => `${name}: ${codeOf(answer)}`),
      lines: [remark],
      photos: photos.map(({ url }) => url),
    }));
  // A missing part still gives its first two details, with empty values. QA and CI use the same
  // labels, so only the order tells them apart: QA comes first.
  const details = [qa, ci].flatMap((found) => [
    { label: 'Summary of Findings', value: found?.summary_finding ?? '' },
    { label: 'Revert Remark by Verifier', value: found?.revert_remark ?? '' },
    ...answers(readAssessment(found ?? {})),
  ]);
  const reworkDetails = rework ? answers(rework) : [];
  return [
    statusIn(record.checklist_status),
    recordedChecklist(record),
    { heading: '', details: [...details, ...reworkDetails] },
  ];
}

/**
 * An empty text counts as missing, just like null, and is shown as '-'.
 */
export const findings = (heading: string, text?: string | null): Section => ({
  heading,
  details: [{ label: text || '-' }],
});

/** A segment with the answers of one or two people. If there are two, each answer names its author. */
function section(parts: { by: string; segment: Segment }[]): Section {
  // The first person's segment supplies the heading, the info and the names of the items. The
  // other answers are looked up by index, so each further segment needs at least as many items, or
  // the lookup throws.
  const [{ segment }] = parts;
  const { items } = segment;
  // A single author's photos are left out if image_required is exactly false; undefined still
  // shows them. With two authors they are always shown.
  const isSingle = parts.length === 1;
  // The values and the wrong answers are both built here, so that they can be compared as text: an
  // inspector's 'No' gives the same string in value and in wrong. The no-break space keeps the
  // author and the answer on one line.
  const answerOf = (by: string, answer?: CmAnswer) => (isSingle ? '' : `${by}\u00a0`) + codeOf(answer);
  const warnings = nonCompliance(parts.map(({ segment }) => segment));
  return {
    heading: segment.name,
    info: segment.info,
    summary: warnings.length ? '' : `${items.length} items, none NC`,
    warnings,
    details: [
      ...items.map(({ name }, index) => ({
        label: `${index + 1}. ${name}`,
        value: parts.map(({ by, segment }) => answerOf(by, segment.items[index].answer)),
        wrong: parts.map(({ by }) => answerOf(by, 'No')),
      })),
      ...(isSingle && segment.image_required === false ? [] : parts).map(({ by, segment: { photos } }) => ({
        label: `${photos.length ? '' : 'No '}Images uploaded by ${by}`,
        photos: photos.map(({ url }) => url),
      })),
      ...parts.map(({ by, segment: { remark } }) => ({ label: `${by} Remark:`, lines: [remark || '-'] })),
    ],
  };
}
