import { presentIn } from '../people/person';
import type { Detail, Section } from '../permits/record-sections.component';
import { codeOf, partOf } from './assessment';
import type { CmAssessedSegment, CmChecklistRecord } from './checklist-record';

/** What a checklist is about and who has to do with it. What it lacks stays empty. */
export function recordedChecklist(checklist: CmChecklistRecord): Section {
  const { auditee, checklist_team_members: team, company_name, checklist_type_name } = checklist;
  const project = checklist.checklist_project_details ?? {};
  const line = (label: string, value?: string | null): Detail => ({ label, lines: [value ?? ''] });
  const people = (label: string, names: (string | undefined)[]): Detail => ({
    label,
    lines: names.map((name) => name?.toUpperCase()),
  });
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
      line('LOR / REKTO / ZAV / ZIR / Order No', project.title),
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

/** What the assessor found, segment by segment. */
export function recordedAssessment({ checklist_segment }: CmChecklistRecord): Section[] {
  const { assessment, summary_finding } = checklist_segment?.qa ?? {};
  return [
    ...presentIn(assessment).map((segment) => section(segment, [{ name: 'QA', part: segment }])),
    found('Summary of Findings', summary_finding),
  ];
}

/** The same with what the inspector found, side by side. */
export function recordedInspection(checklist: CmChecklistRecord): Section[] {
  const { qa, ci } = checklist.checklist_segment ?? {};
  return [
    ...presentIn(checklist.qaci_checklist_assessment).map((segment) =>
      section(segment, [
        { name: 'QA', part: partOf(segment, 'qa') },
        { name: 'CI', part: partOf(segment, 'ci') },
      ]),
    ),
    found('QA Summary of Findings', qa?.summary_finding),
    found('CI Summary of Findings', ci?.summary_finding),
  ];
}

const found = (heading: string, text?: string | null): Section => ({
  heading,
  details: [{ label: text || '-' }],
});

interface Part {
  name: string;
  part: CmAssessedSegment;
}

/** In a line it says how many items don't comply; who answered stands beside each answer where there are two. */
function section({ name, info }: Pick<CmAssessedSegment, 'name' | 'info'>, parts: Part[]): Section {
  const [{ part: first }] = parts;
  const answerIn = ({ item }: CmAssessedSegment, place: number) => codeOf(item[place]?.cause_code[0]?.comply);
  const isAlone = parts.length === 1;
  const failed = first.item.filter((_, place) =>
    parts.some(({ part }) => answerIn(part, place) === 'NC'),
  ).length;
  return {
    heading: name,
    info,
    summary: failed ? `${failed} of ${first.item.length} NC` : `${first.item.length} items, none NC`,
    details: [
      ...first.item.map((item, place) => ({
        label: `${place + 1}. ${item.name}`,
        value: parts
          .map(({ name, part }) => (isAlone ? '' : `${name} `) + answerIn(part, place))
          .join('\u00a0· '),
      })),
      ...parts.flatMap(({ name, part: { image_urls, image_required, remark } }) => [
        ...(isAlone && image_required === false
          ? []
          : [{ label: `${image_urls?.length ? '' : 'No '}Images uploaded by ${name}`, photos: image_urls }]),
        { label: `${name} Remark:`, lines: [remark || '-'] },
      ]),
    ],
  };
}
