/*
 * Turns a permit record into headed sections of details, for reading and for finding conflicts.
 * `RECORDED_PARTS` picks the builder for a role, and each builder takes its part of the record
 * through `partsOf` and tolerates gaps in it. `permitContent` runs the same builders and relabels
 * their details, so a change in what a builder outputs also changes what counts as a conflict.
 */
import { dateText } from '../core/dates';
import { titleCase } from '../core/title-case';
import { type Person, presentIn, textsIn } from '../people/person';
import { GASES, calibrationWarning, isOutOfRange, isTaken } from '../confined-work/gas';
import { HOT_WORK } from '../confined-work/hot-work';
import { ORDER_NUMBER } from '../orders/project-number';
import type { OpenPermit } from '../permits/open-permit';
import type { PermitRecord } from '../permits/permit-record';
import { directedPosition, storedPosition } from '../places/site';
import { type Detail, type Section, statusIn } from '../records/section';
import { partsOf } from '../confined-work/confined-space-work';
import { ROLE_TITLES } from '../people/role-titles';
import { bestOf } from '../photos/recognition';
import { STAND_BY_PHOTOS, TOOLS, TRAFFIC_CONTROL, UNRECOGNISED_CONE } from '../confined-work/stand-by-photos';
import type { TrafficControlSign } from '../confined-work/traffic-signs.service';
import { SINGLE_ROLES, type TeamRole } from './crew';

/** What the sections need besides the permit. */
interface PartOptions {
  /** The entrant whose declaration is shown. */
  userId: string;
  /** The traffic-control sign that the stand-by person chose. */
  sign?: Partial<TrafficControlSign>;
}

/** The sections with what each role has recorded in a permit. */
export const RECORDED_PARTS: Record<TeamRole, (permit: PermitRecord, options: PartOptions) => Section[]> = {
  ES: entrySupervisor,
  AGT: gasTester,
  SP: standByPerson,
  AE: entrant,
};

/**
 * The content of a permit, by which conflicts are found. Each detail has the title of its role as its label, so that a conflict
 * message names the role whose part has changed.
 */
export function permitContent({ record }: OpenPermit): Section[] {
  const { form_segment_ae, form_segment_sp } = partsOf(record);
  // The stored choice of sign stands in for the loaded sign, so a different choice is noticed
  // without a request.
  const options = { userId: '', sign: { remark: form_segment_sp?.input_rajah } };
  // `updated_at` is fixed at 0 because the stand-by person's part prints it, and any save would
  // otherwise look like a change to that part. The original label moves into the lines:
  // "Supervisor" with the line "A" becomes the role's title with the lines "Supervisor" and "A".
  const part = (role: TeamRole) =>
    RECORDED_PARTS[role]({ ...record, updated_at: 0 }, options).map(({ heading, details }) => ({
      heading,
      details: details.map(({ label, lines = [], ...detail }) => ({
        ...detail,
        label: ROLE_TITLES[role],
        lines: [label, ...lines],
      })),
    }));
  // The entrant's builder shows a single chosen person, so all declarations are listed here
  // instead, together with the entry and exit times that the builder doesn't show.
  const entrants = form_segment_ae.map(({ ae_id, is_healthy, entry_time, exit_time }) => ({
    label: ROLE_TITLES.AE,
    lines: [ae_id, yesOrNo(is_healthy), dateText(entry_time), dateText(exit_time)],
  }));
  // Each comment is a label without lines.
  const comments = textsIn(record.permit_forms?.evaluate_comment).map((label) => ({ label }));
  return [
    statusIn(record.permit_status),
    { heading: 'Comments', details: comments },
    ...SINGLE_ROLES.flatMap(part),
    { heading: 'Entrants', details: entrants },
  ];
}

/**
 * Combines the project details, which exist apart from the supervisor's own part, with that part.
 * Rows wrapped in `when` vanish without a value, while the others stay with an empty line.
 */
function entrySupervisor(permit: PermitRecord): Section[] {
  const forms = permit.permit_forms ?? {};
  const project = forms.permit_form_project_details;
  const { project_coordinates: site, project_location } = project ?? {};
  // Without a usable position, the coordinate stays blank and the detail gets no `place`. The
  // address is independent of it and falls back to the project location, also when it is an empty
  // string.
  const position = storedPosition(site?.lat, site?.long);
  const team = forms.permit_form_team_members;
  const work = partsOf(permit).form_segment_es ?? {};
  const names = (people: { full_name?: string }[] | null | undefined) =>
    presentIn(people).map((person) => person.full_name?.toUpperCase());
  // `filter` returns a new array, so sorting it leaves the shared `HOT_WORK` in its own order.
  const kinds = HOT_WORK.filter(({ key }) => work[key]).sort((a, b) => a.listed - b.listed);
  // For the respirator, the permit decides whether the row appears and the supervisor's part gives
  // the answer, so a missing answer reads "No".
  return [
    {
      heading: 'List of Work',
      details: [
        ...when(project?.order_number_category, (category) => ({
          label: 'Project Category',
          lines: [category],
        })),
        { label: 'Company', lines: [permit.contractor_id?.name ?? ''] },
        { label: ORDER_NUMBER, lines: [project?.project_title] },
        { label: 'Confined Space Number', lines: [project?.confined_space_number] },
        { label: 'Supervisor', lines: [project?.kq_supervisor] },
        { label: 'Supervisor Mobile Number', lines: [project?.kq_contact_number] },
        {
          label: 'Site Location',
          lines: [
            `Coordinate : ${position ? directedPosition(position) : ''}`,
            `Address : ${site?.address || project_location || ''}`,
          ],
          place: position && site,
        },
        {
          label: `${ROLE_TITLES.PI}- PI`,
          lines: [forms.permit_form_permit_issuer?.permit_issuer_id?.full_name],
        },
        {
          label: `${ROLE_TITLES.AE} - AE`,
          lines: presentIn(team?.ae_team_members).map(({ ae_id }) => ae_id?.full_name),
        },
        { label: `${ROLE_TITLES.SP} - SP`, lines: [team?.sp_id?.full_name] },
        { label: `${ROLE_TITLES.AGT} - AGT`, lines: [team?.agt_id?.full_name] },
        { label: 'Registered Field Teams', lines: names(permit.registered_team_members) },
        { label: 'On-site Field Teams', lines: names(permit.onsite_team_members) },
      ],
    },
    {
      heading: 'Type of Work',
      details: [
        { label: 'Work type', lines: kinds.map(({ name }, index) => `${index + 1}. ${name}`) },
        ...when(work.fire_extinguisher_selected, (ready) => ({
          label: 'Ready to use Portable Fire Extinguisher',
          lines: [yesOrNo(ready)],
        })),
        ...when(permit.is_face_respirator, () => ({
          label: 'Ready to wear "Half Face Respirator with Cartridge',
          lines: [yesOrNo(work.face_respirator_selected)],
        })),
        ...when(work.fire_extinguisher_image_url, (photos) => ({
          label: 'Fire Extinguisher Photo',
          photos,
          found: work.fire_extinguisher_image_recognition,
        })),
        ...when(work.face_respirator_image_url, (photos) => ({
          label: 'Half Face Respirator Photo',
          photos,
        })),
        ...when(permit.approve_hotwork_date, () => ({
          label: 'Confirmation Supervisor for Hotwork',
          lines: [project?.kq_supervisor],
        })),
        { label: 'Team Photo', photos: work.team_image_url },
      ],
    },
  ];
}

function gasTester(permit: PermitRecord): Section[] {
  const test = partsOf(permit).form_segment_agt ?? {};
  // Builds one reading from members named after `which`: "first" reads `first_reading_datetime`
  // and `first_reading_image_url`, while `name` is only for display.
  const reading = (which: 'first' | 'second', name: string): Section => ({
    heading: `${name} Reading`,
    details: [
      { label: 'Reading Time', lines: [dateText(test[`${which}_reading_datetime`])] },
      ...GASES.map((gas) => {
        // `gas[which]` is the name of a member, such as `first_intake_oxygen`, and not the value
        // itself.
        const value = test[gas[which]];
        // `isTaken` separates zero from a missing value: 0 gives "0ppm", and no value gives an
        // empty line. An oxygen value of 19.4 gives "19.4%" with the warning.
        return {
          label: `${gas.label} :`,
          lines: [isTaken(value) ? `${value}${gas.unit}` : ''],
          warning: isOutOfRange(gas, value) ? 'Input out of safe range' : undefined,
          isDanger: true,
        };
      }),
      { label: `${name} Gas Reading Photo`, photos: test[`${which}_reading_image_url`] },
    ],
  });
  return [
    {
      heading: 'Initial Atmospheric Test',
      details: [
        {
          label: 'PGD Calibration Expiry Date',
          lines: [dateText(test.PGD_calibration_expiry_date)],
          warning: calibrationWarning(test.PGD_calibration_expiry_date),
          isDanger: true,
        },
        { label: 'Calibration Sticker Photo', photos: test.PGD_calibration_expiry_date_image_url },
        { label: 'PGD Accessory Photo', photos: test.PGD_accessories_image_url },
      ],
    },
    reading('first', 'First'),
    reading('second', 'Second'),
  ];
}

function standByPerson(permit: PermitRecord, { sign }: PartOptions): Section[] {
  const record = partsOf(permit).form_segment_sp;
  // The statement below, that the tools have been inspected, is only true of a recorded part.
  if (!record) return [{ heading: 'Tools', details: [{ label: 'Not filled in yet' }] }];
  // Each family's key leads to two members: `traffic_control_front` to
  // `traffic_control_front_image_url` for the photos and to
  // `traffic_control_front_image_recognition` for the results.
  const photographed = (families: typeof STAND_BY_PHOTOS) =>
    families.map((family): Detail => {
      const found = record[`${family.key}_image_recognition`];
      // An absent and an empty result are treated alike, so a traffic-control photo has at least
      // the "Unrecognised" entry.
      const cones = found?.length ? bestOf(found) : [UNRECOGNISED_CONE];
      // `includes` compares by identity, so the families must be the very objects in
      // `TRAFFIC_CONTROL`. Other families show their results only if they are graded.
      return {
        label: `${family.viewed ?? family.label} Photo`,
        photos: record[`${family.key}_image_url`],
        found: TRAFFIC_CONTROL.includes(family) ? cones : family.graded && found,
      };
    });
  // The sign's row is left out while no sign is loaded. The inspection carries its own approval
  // date, but the traffic-control statement carries the time of the permit's last update.
  return [
    {
      heading: 'Tools',
      details: [
        {
          label: 'Certified by SP',
          lines: [
            'Tools have been inspected and meet the specification of KQ.',
            dateText(record.SSKL_approve_date, 'second'),
          ],
        },
        ...photographed(TOOLS),
        ...when(sign, ({ name = '', remark, image_url }) => ({
          label: name,
          lines: [remark],
          photos: image_url,
        })),
        ...photographed(TRAFFIC_CONTROL),
        {
          label: 'Confirmation on Traffic Control Layout.',
          lines: [
            'Complied with Safe Working Instruction: Working on the Road',
            dateText(permit.updated_at, 'second'),
          ],
        },
      ],
    },
  ];
}

function entrant(permit: PermitRecord, { userId }: PartOptions): Section[] {
  // Takes the first match, so the order in which `partsOf` returns the declarations decides which
  // one is shown.
  const declaration = partsOf(permit).form_segment_ae.find(({ ae_id }) => ae_id === userId);
  // Members may lack a person, and reading `_id` from one of those would throw. The photo comes
  // from the same member as the name, so the two belong together.
  const member = presentIn(permit.permit_forms?.permit_form_team_members?.ae_team_members).find(
    ({ ae_id }) => !!ae_id && ae_id._id === declaration?.ae_id,
  );
  const person: Partial<Person> = member?.ae_id ?? {};
  // Without a declaration the health line stays empty, because "Unhealthy" would claim an answer
  // that nobody gave.
  return [
    {
      heading: 'Declaration of Health Status',
      details: [
        {
          label: ORDER_NUMBER,
          lines: [permit.permit_forms?.permit_form_project_details?.project_title],
        },
        { label: 'Name', lines: [person.full_name], photos: member?.ae_last_login_fr_image_url },
        { label: 'Passport / IC Number', lines: [person.ic] },
        {
          label: 'Declaration of Health Status',
          lines: [declaration && (declaration.is_healthy ? 'Healthy' : 'Unhealthy')],
        },
      ],
    },
    {
      heading: 'Certificates',
      details: presentIn(person.certificates).map(({ certificate_type_name, expire_date, status }) => ({
        label: certificate_type_name,
        lines: [`Expiry Date: ${expire_date ?? ''}`, `Status: ${titleCase(status)}`],
      })),
    },
  ];
}

/** Returns the detail, or nothing if the record has no value for it. */
function when<T>(value: T, detail: (value: NonNullable<T>) => Detail): Detail[] {
  // Goes by truthiness: false, 0 and an empty string give no row, but an empty array still does.
  // The result is an array, so callers can spread it into their details.
  return value ? [detail(value)] : [];
}

/**
 * A missing answer counts as "No".
 */
const yesOrNo = (answer: unknown) => (answer ? 'Yes' : 'No');
