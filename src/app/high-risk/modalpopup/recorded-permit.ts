/*
 * Turns a permit or a change request into the sections that are shown to the user. A whole permit
 * is read part by part, and most parts go through `foldedSection`, so that one broken part costs
 * only its own section. A change request gives just the members and the work that it touches. For
 * comparing two versions, the same builders run with empty related data and the status in front.
 * What a record only refers to comes in through `Related`, and while it is missing the rows fall
 * back to general labels or stay empty.
 */
import { pluralize } from '../../core/pluralize';
import { dateText } from '../../core/dates';
import { titleCase } from '../../core/title-case';
import { HOSTS } from '../../high-risk-work/hosts';
import { recordedWork } from '../../high-risk-work/recorded-work';
import { EQUIPMENT_CHECKLIST, INSPECTED } from '../../high-risk-work/equipment-items';
import { PAGES } from '../../high-risk-work/items';
import type { HighRiskWork, SafetyDistance, UtilityStaff } from '../../high-risk-work/high-risk-work';
import { ORDER_NUMBER } from '../../orders/project-number';
import { type FieldTeamMember, type Person, faceOf, presentIn } from '../../people/person';
import { ROLE_TITLES } from '../../people/role-titles';
import type { UserRecord } from '../../people/users.service';
import {
  type PermitForms,
  type PermitRecord,
  type PermitStatus,
  type StoredProjectDetails,
  isNearHighVoltage,
  meaningOf,
} from '../../permits/permit-record';
import { type Detail, type Section, statusIn } from '../../records/section';
import type { DivisionLevel } from '../../places/divisions.service';
import { type PermitChangeRecord, changesIn } from '../change-requests.service';
import { allComments } from '../../permits/comments';
import { AVATAR, membersOf } from './recorded-members';

/** Data that a permit's record only refers to. Each part may still be missing. */
export interface Related {
  state?: string;
  /** The levels of the Permit Issuer's division, top level first. */
  levels?: DivisionLevel[];
  /** The accounts of the registered members, by id. An account that couldn't be loaded is undefined. */
  people?: Partial<Record<string, UserRecord>>;
  /** The members, by `identityOf`, in the order in which the screen has first shown them. */
  order?: string[];
  /** The latest comments, if the record itself has none. */
  comments?: string[];
}

/**
 * Both the heading of the section and the text by which `describePermit` finds it to move it to
 * the front.
 */
const HIGH_VOLTAGE = 'High Voltage';

/** All sections of a high-risk permit, in the order in which they are shown. */
export function recordedPermit(permit: PermitRecord, comments: string[], related: Related): Section[] {
  // `updated_at` has two uses: it is shown as the last update, and for an ended permit it is the
  // time at which certificates are checked. If such a permit was last updated at 100, a
  // certificate that ends at 150 has no warning, even when it is 200 now.
  const { permit_status, updated_at } = permit;
  // A permit without forms is still shown: its parts then appear as "Not recorded".
  const forms = permit.permit_forms ?? {};
  // Certificates only had to be valid until the work ended.
  const on = meaningOf(permit_status).hasEnded ? updated_at : Date.now();
  // Work gives several sections of its own, so it doesn't go through `foldedSection`, and a
  // missing one is handled here.
  const work = forms.permit_form_work_type_high_risk;
  const sections: (Section | false)[] = [
    ...commentSection(comments, permit_status),
    !!forms.permit_site_image_url && {
      heading: 'Permit Site Image',
      details: [
        {
          label: 'Taken when the work ended',
          photos: forms.permit_site_image_url,
          title: 'Permit Site Image',
        },
      ],
    },
    foldedSection('Project Details', forms.permit_form_project_details, () =>
      projectDetails(forms, related, updated_at),
    ),
    foldedSection('Supervisor & Team Members', forms.permit_form_team_members, () =>
      team(forms, related, on),
    ),
    foldedSection(ROLE_TITLES.PI, forms.permit_form_permit_issuer, () => issuer(permit, related)),
    ...(work ? recordedWork(work) : [missingSection(PAGES.work.title)]),
    isNearHighVoltage(permit) &&
      foldedSection(HIGH_VOLTAGE, forms.permit_form_safety_distance ?? {}, highVoltage),
  ];
  // The site image and high voltage are `false` where they don't apply.
  return sections.filter((section) => section !== false);
}

/** The sections by which conflicts are found: those of `recordedPermit`, without signatures, times and related data. */
export function describePermit(permit: PermitRecord): Section[] {
  // The sign-in photos become empty and the time becomes 0 in each version, so they can't differ.
  // For an ended permit, 0 is also the time for checking certificates, so none of them turns into
  // an expired one between two versions.
  const { permit_form_team_members: team, ...forms } = permit.permit_forms ?? {};
  const signatures = { requester_last_login_fr_image_url: '', supervisor_last_login_fr_image_url: '' };
  // A missing team has to stay missing. With the signatures alone it would be an object, and its
  // section would no longer say "Not recorded".
  const permit_forms = { ...forms, permit_form_team_members: team && { ...team, ...signatures } };
  const content = recordedPermit({ ...permit, permit_forms, updated_at: 0 }, allComments(forms), {});
  // Its dangers have to be the first that users read.
  const [highVoltage, others] = [true, false].map((isFirst) =>
    content.filter(({ heading }) => (heading === HIGH_VOLTAGE) === isFirst),
  );
  // Apart from high voltage, the sections keep their order: Project Details, team, High Voltage
  // becomes status, High Voltage, Project Details, team.
  return [statusIn(permit.permit_status), ...highVoltage, ...others];
}

/** The same for a change request. After a rejection, the comment may be all that has changed. */
export function describeChange(change: PermitChangeRecord): Section[] {
  return [statusIn(change.permit_change_status), ...recordedChange(change, allComments(change), {})];
}

/** Only what a request would change in a permit. The sections have no summary, so they aren't folded. */
export function recordedChange(change: PermitChangeRecord, comments: string[], related: Related): Section[] {
  // `isWhole` is false if a part of the request couldn't be understood, such as an unknown kind of
  // form or a null entry.
  const { added, removed, work, isWhole } = changesIn(change);
  // Drops sections that the request doesn't really fill. Otherwise a form with empty work would
  // count as a change, and the warning that no changes are recorded wouldn't appear.
  const isAdded = (section: Section, form: HighRiskWork) =>
    section.details.length > 0 &&
    (section.heading !== EQUIPMENT_CHECKLIST.title || !!form[EQUIPMENT_CHECKLIST.key]);
  // A request is about the team from now on, so certificates are checked against the current time.
  // An empty team gets no heading.
  const members = (heading: string, team: FieldTeamMember[]) =>
    team.length ? [{ heading, details: membersOf(team, related, Date.now()) }] : [];
  const changes: Section[] = [
    ...members('Joins the team', added),
    ...members('Leaves the team', removed),
    ...work.flatMap((form) =>
      recordedWork(form, HOSTS.change)
        .filter((section) => isAdded(section, form))
        .map(({ heading, details }) => ({ heading, details })),
    ),
  ];
  // The user must not confirm changes without knowing that some aren't shown.
  if (!isWhole) changes.push(unreadableSection('Further changes'));
  else if (!changes.length) changes.push(missingSection('Changes'));
  // The comments are added only here, so that the test for an empty list above counts nothing but
  // changes.
  return [...commentSection(comments, change.permit_change_status), ...changes];
}

/** The comments, in red while they are the reason for a rejection. */
function commentSection(comments: string[], status: PermitStatus): Section[] {
  const isRejection = meaningOf(status).mayBeCorrected;
  // For a rejection, `wrong` repeats the whole label, which marks all of the comment.
  const details = comments
    .map((comment) => titleCase(comment))
    .map((label) => ({ label, wrong: isRejection ? [label] : undefined }));
  return details.length ? [{ heading: 'Comment', details }] : [];
}

type Content = Omit<Section, 'heading'>;

/** A folded section. If it is missing or can't be read, it says so, and the other sections are still shown. */
function foldedSection<Part>(
  heading: string,
  part: Part,
  read: (part: NonNullable<Part>) => Content,
): Section {
  // Only a part that isn't there at all ends here. An empty object goes on to `read`, whose rows
  // then show what is missing in it.
  if (!part) return missingSection(heading);
  // Callers pass a function instead of finished content, so that an error while reading is thrown
  // inside this `try`.
  try {
    return { heading, ...read(part) };
  } catch {
    return unreadableSection(heading);
  }
}

function missingSection(heading: string): Section {
  // The heading is repeated as the label, so that the warning itself names what is missing.
  return { heading, summary: '', details: [{ label: heading, warning: 'Not recorded' }] };
}

function unreadableSection(heading: string): Section {
  // Unlike a missing part, this is marked as a danger: there is data here that the user doesn't
  // get to see.
  return { heading, summary: '', details: [{ label: heading, warning: "Can't be shown", isDanger: true }] };
}

function projectDetails(forms: PermitForms, { state }: Related, changedAt: number): Content {
  const project: Partial<StoredProjectDetails> = forms.permit_form_project_details ?? {};
  const { requester_id, requester_last_login_fr_image_url: face } = forms.permit_form_team_members ?? {};
  // 5400 seconds give "1.5 hours", and a missing duration gives "0 hours".
  const duration = `${(project.estimated_working_duration_seconds ?? 0) / 3600} hours`;
  // Without a latitude, neither the text nor the `place` of the coordinate row is set.
  const place = project.project_coordinates?.lat ? project.project_coordinates : undefined;
  // The letter may be stored as one document or as a list. Wrapping and flattening makes a list of
  // either: one document gives a list of one, and a missing one gives an empty list. The first
  // address that isn't empty is used.
  const letter = [project.additional_documents_image_url ?? []]
    .flat()
    .map((each) => each?.document_image_url)
    .find((url) => url);
  // The state joins the summary once its name has loaded: first "2 hours", then "2 hours,
  // Selangor". The Requestor's photo is the one from the sign-in, else the one of the account,
  // else the avatar.
  return {
    summary: [duration, titleCase(state)].filter((text) => text).join(', '),
    details: [
      personIn(ROLE_TITLES.REQUESTER, requester_id, face?.trim() || faceOf(requester_id) || AVATAR),
      { label: 'State', lines: [titleCase(state)] },
      { label: ORDER_NUMBER, lines: [titleCase(project.project_title)] },
      { label: 'Work Location', lines: [titleCase(project.project_location)] },
      { label: 'Coordinate', lines: [place && `POINT (${place.lat} , ${place.long})`], place },
      { label: 'Permission Letter', photos: letter, value: letter ? undefined : 'Photo N/A' },
      { label: 'Last Update', lines: [dateText(changedAt)] },
      { label: 'Duration', lines: [duration] },
    ],
  };
}

function team(forms: PermitForms, related: Related, on: number): Content {
  const { supervisor_id, supervisor_last_login_fr_image_url, field_team_members } =
    forms.permit_form_team_members ?? {};
  const members = presentIn(field_team_members);
  // Only members registered on site have certificates in the record itself.
  const certificates = members.flatMap((member) =>
    member.team_member_type === 2 ? presentIn(member.certifications) : [],
  );
  // The Supervisor counts as one of the people, but the Requestor doesn't: 2 members and a
  // Supervisor are "3 people". Certificates are mentioned only if there are some.
  const content = [pluralize(members.length + (supervisor_id ? 1 : 0), 'person', 'people')];
  if (certificates.length) content.push(pluralize(certificates.length, 'certificate'));
  return {
    summary: content.join(', '),
    details: [
      personIn(ROLE_TITLES.SUPERVISOR, supervisor_id, supervisor_last_login_fr_image_url?.trim()),
      ...membersOf(members, related, on, 'List of '),
      {
        label: 'Certified by Requestor',
        lines: [INSPECTED, 'Agree'],
      },
    ],
  };
}

function issuer({ permit_division_obj, permit_forms }: PermitRecord, { levels }: Related): Content {
  const { division_values, permit_issuer_id: person } = permit_forms?.permit_form_permit_issuer ?? {};
  // Values and levels belong together by position: the first value takes the name of the top
  // level. Until the levels have loaded, each value is labelled "Division".
  return {
    summary: titleCase(person?.full_name),
    details: [
      { label: 'Division', lines: [permit_division_obj?.name] },
      ...(division_values ?? []).map((value, level) => ({
        label: titleCase(levels?.[level]?.name) || 'Division',
        lines: [titleCase(value?.division_value_name)],
      })),
      {
        label: 'Name',
        lines: [titleCase(person?.full_name)],
        warning: person ? undefined : 'Not recorded',
        contact: person,
      },
    ],
  };
}

/** The agreements for work near high voltage. */
function highVoltage({ safe, not_safe }: SafetyDistance): Content {
  // The infrastructure type decides whether a safe distance counts as recorded. Without it, one
  // red row stands in for the details: the criteria aren't fulfilled if there are `not_safe`
  // agreements, and nothing is recorded if there are none.
  const kept = safe?.infrastructure_type
    ? [
        { label: 'Infra Category', lines: [safe.infra_category] },
        { label: 'Infrastructure Type', lines: [safe.infrastructure_type] },
        { label: 'Voltage Level', lines: [safe.voltage_level] },
        { label: 'Installation Type', lines: [safe.cable_installation_type] },
        {
          label: 'Installation',
          lines: presentIn(safe.distance_list).map(
            ({ type, distance, unit }) => `${type} ${distance} ${unit}`,
          ),
        },
      ]
    : [
        {
          label: 'Safe distance',
          warning: not_safe ? 'Minimum safety criteria is not fulfilled' : 'Not recorded',
          isDanger: true,
        },
      ];
  // One of the two values is enough for a row, and the other then stays blank after its label.
  // With neither, there is no row, which is what callers get when they pass `{}` for a null entry.
  const staff = (label: string, { staff_id, contact_number }: UtilityStaff): Detail[] =>
    staff_id || contact_number
      ? [{ label, lines: [`Staff ID ${staff_id ?? ''}`, `Contact Number ${contact_number ?? ''}`] }]
      : [];
  // `length` works for one address as well as for a list, so an empty text and an empty list both
  // give no row.
  const photos = (label: string, addresses?: string | string[]): Detail[] =>
    addresses?.length ? [{ label, photos: addresses }] : [];
  // The photos and staff don't depend on the branch above: they are shown even if a safe distance
  // is recorded too.
  return {
    summary: safe?.voltage_level ?? '',
    details: [
      ...kept,
      ...photos('Approval Letter', not_safe?.approval_letter),
      ...photos('Others', not_safe?.others),
      ...staff('Supervisor', not_safe?.supervision ?? {}),
      ...staff('Supervisor of the cable shutdown', not_safe?.cable_shutdown ?? {}),
    ],
  };
}

function personIn(label: string, person: Person | null | undefined, photos?: string): Detail {
  // The photo is kept without a person, so a photo from the sign-in is still shown beside the
  // warning.
  return person
    ? { label, lines: [person.full_name, person.ic], photos }
    : { label, warning: 'Not recorded', photos };
}
