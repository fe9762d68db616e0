import { HOT_WORK } from '../../confined-work/hot-work';
import { permitWarnings } from '../../confined-work/warnings';
import { pluralize } from '../../core/pluralize';
import { dateText } from '../../core/dates';
import { OFFLINE } from '../../high-risk-work/offline';
import { recordedWork } from '../../high-risk-work/recorded-work';
import type {
  OfflineConfinedSpacePermit,
  OfflineHighRiskPermit,
  OfflinePermitRecord,
} from '../../offline-store/offline-permit';
import { ROLE_TITLES } from '../../people/role-titles';

/** A part of a captured permit as the reviewer sees it, and the step that opens from it. */
interface Reviewed {
  title: string;
  path: string;
  /** The content in one line. */
  summary: string;
  /** What is unsafe. */
  warnings: string[];
}

type Content = [title: string, path: string, summary: (string | undefined)[], warnings?: string[]];

/**
 * `areReadingsOld` comes from the steady clock: the phone's own clock can be changed. It is left out for a stored permit, whose
 * readings expire like those of any recorded permit.
 */
export function reviewed(permit: OfflinePermitRecord, areReadingsOld?: boolean): Reviewed[] {
  const contents = permit.permit_type === 1 ? confinedSpace(permit, areReadingsOld) : highRisk(permit);
  return contents.map(([title, path, summary, warnings = []]) => {
    return { title, path: `offline-${path}`, summary: summary.filter(Boolean).join(', '), warnings };
  });
}

function confinedSpace(
  { permit_forms: forms }: OfflineConfinedSpacePermit,
  areUnsentReadingsOld?: boolean,
): Content[] {
  const { permit_form_project_details: project, permit_form_team_members: team } = forms;
  const { permit_form_work_type_confined_space } = forms;
  const { form_segment_es, form_segment_agt: test, ...work } = permit_form_work_type_confined_space;
  // Without the step, it is unknown whether there is hot work.
  const hotWork = form_segment_es && HOT_WORK.filter(({ key }) => form_segment_es[key]);
  const kinds = hotWork?.map(({ name, offline = name }) => offline).join(', ');
  const readAt = dateText(test.second_reading_datetime);
  const entrants = work.form_segment_ae.flatMap((declared) => declared ?? []);
  const warnings = (role: 'AGT' | 'AE') => {
    const permit = { permit_forms: { permit_form_work_type_confined_space } };
    return permitWarnings(permit, { about: { role }, areUnsentReadingsOld });
  };
  return [
    [ROLE_TITLES.ES, 'cs-es-new-permit', [project?.project_title, kinds === '' ? 'No hot work' : kinds]],
    [
      ROLE_TITLES.AGT,
      'cs-agt-pgd-calibration',
      [team?.agt.full_name, readAt && `2nd reading at ${readAt}`],
      warnings('AGT'),
    ],
    [ROLE_TITLES.SP, 'cs-sp-capture-record', [team?.sp.full_name, work.form_segment_sp?.input_rajah]],
    [ROLE_TITLES.AE, 'cs-ae-health', entrants.map(({ ae_full_name }) => ae_full_name), warnings('AE')],
  ];
}

function highRisk({ permit_forms: forms }: OfflineHighRiskPermit): Content[] {
  const { permit_form_project_details: project, permit_form_team_members: team } = forms;
  const { permit_issuer, division_values = [] } = forms.permit_form_permit_issuer ?? {};
  const { safe, not_safe } = forms.permit_form_safety_distance ?? {};
  const kept = safe?.distance_list?.map(({ type, distance, unit }) => `${type} ${distance} ${unit}`);
  const [work, equipment, measures] = recordedWork(forms.permit_form_work_type_high_risk, OFFLINE);
  const recorded = ({ summary, details }: typeof work): [string[], string[]] => [
    [summary!],
    details.flatMap(({ label, warning }) => (warning ? `${label}: ${warning}` : [])),
  ];
  const hours = project && `${project.estimated_working_duration_seconds / 3600} Hour`;
  const members = team && pluralize(team.field_team_members.length, 'team member');
  return [
    [
      'Project Details',
      'hr-requestor-new-permit',
      [
        project?.project_title,
        project?.project_location,
        hours,
        kept && `Safety Distance: ${kept.join(', ') || 'None'}`,
      ],
      not_safe && ['Minimum safety criteria is not fulfilled'],
    ],
    ['Supervisor and Team Members', 'hr-requestor-add-member', [team?.supervisor.full_name, members]],
    [
      `${ROLE_TITLES.PI} (PI)`,
      'hr-requestor-add-pi',
      [permit_issuer?.full_name, division_values[0]?.division_value_name],
    ],
    ['Work Category', 'hr-requestor-add-work', ...recorded(work)],
    ['Personal Protective Equipment (PPE)', 'hr-requestor-add-ppe', ...recorded(equipment)],
    ['Safety Measures (Optional)', 'hr-requestor-add-ppe-safety-measure', ...recorded(measures)],
  ];
}
