/*
 * Turns a checklist record into the sections that its readers see. The comments and the work come
 * first, then a note or warning if no equipment is available at all, then a section for each
 * segment. Everything is computed from the arguments, without shared state, so the same record
 * always gives the same sections. What counts as a missing quantity or photo is decided by the
 * functions in equipment, which also hold back the form, so the record and the form agree.
 */
import { ORDER_NUMBER } from '../orders/project-number';
import { presentIn, textsIn } from '../people/person';
import type { Detail, Section } from '../records/section';
import { type ChecklistDetails, type ScreenSegment, type SsChecklistRecord, typeName } from './checklist';
import { availableIn, hasAvailable, lacksPhoto, lacksQuantity, storedSegment } from './equipment';

/** A checklist as its readers see it. Each segment's summary line tells what is available, and what is missing there. */
export function recordedSiteChecklist(record: SsChecklistRecord, supervisor?: string): Section[] {
  // Brings recorded segments into the shape of the form's segments, because the checks below read
  // `equipmentsData` and `images`, not the recorded `equipment` and `image_urls`.
  const segments = presentIn(record.checklist_segment).map(storedSegment);
  return [
    ...recordedWork(record, supervisor),
    ...lackingEquipment(segments),
    ...segments.map(recordedSegment),
  ];
}

/** Warns if there is no available equipment at all. Single segments may have none. */
function lackingEquipment(segments: ScreenSegment[]): Section[] {
  // An empty list gets a plain note, a list with nothing ticked gets a warning, and one available
  // item anywhere is enough for no section.
  const heading = 'Equipment';
  if (!segments.length) return [{ heading, details: [{ label: 'Nothing listed yet' }] }];
  if (segments.some(hasAvailable)) return [];
  return [{ heading, summary: '', details: [{ label: heading, warning: 'Nothing available' }] }];
}

/** The label of each field. Fields without one aren't shown, or are shown by name elsewhere. */
const NAMES: Record<keyof ChecklistDetails, string> = {
  order_number_category: 'Project Category',
  checklist_title: ORDER_NUMBER,
  type_work: 'Type of Work',
  supervisor_id: 'Supervisor',
  field_team_members: '',
  vendor_number: '',
  type_work_id: '',
  checklist_location: '',
  checklist_coordinate: '',
  administrative_division_id: '',
  division_id: '',
  division_value_ids: '',
};

/** The comments, the work, its team and its Supervisor, by name or id. */
export function recordedWork(record: SsChecklistRecord, supervisor?: string): Section[] {
  // Only a rejection marks the comments as wrong. In other states they are listed plainly.
  const isRejected = record.checklist_status === 'REJECTED';
  const comments = textsIn(record.review_comment).map((label) => ({
    label,
    wrong: isRejected ? [label] : undefined,
  }));
  // The argument replaces the recorded id even when it is undefined, so a caller that passes
  // nothing gets no Supervisor line.
  const details = { ...record.checklist_details, supervisor_id: supervisor };
  // The lines follow the order of NAMES. Empty fields are dropped except the order number, which
  // stays as an empty line: with only `type_work` filled in, two facts remain.
  const facts = (Object.keys(NAMES) as (keyof ChecklistDetails)[])
    .filter((field) => NAMES[field] && (details[field] || field === 'checklist_title'))
    .map((field): Detail => ({ label: NAMES[field], lines: [(details[field] ?? '') as string] }));
  // A team that was never recorded is left out, but an empty one keeps its label without names.
  const teams = [
    { label: 'Registered Field Team', members: record.registered_team_members },
    { label: 'On-site Field Team', members: record.onsite_team_members },
  ].flatMap(({ label, members }) =>
    members ? [{ label, names: presentIn(members).map(({ full_name }) => full_name ?? '') }] : [],
  );
  const responsible = supervisor && `Supervisor: ${supervisor}`;
  // Type "Cabling", members Ali and Siti and Supervisor Tan give "Cabling, Ali, Siti, Supervisor:
  // Tan". Empty parts are filtered out below, so no stray commas appear.
  const summary = [details.type_work, ...teams.flatMap(({ names }) => names), responsible];
  return [
    ...(comments.length ? [{ heading: 'Comments', details: comments }] : []),
    {
      heading: 'Details',
      summary: summary.filter(Boolean).join(', ') || 'Nothing saved yet',
      details: [
        { label: 'Type', lines: [typeName(record.checklist_type)] },
        ...facts,
        ...teams.map(({ label, names }) => ({ label, lines: names.map((name) => name.toUpperCase()) })),
      ],
    },
  ];
}

function recordedSegment(segment: ScreenSegment): Section {
  const { name, remark, equipmentsData, images = [] } = segment;
  // A ticked item without a quantity reads "Yes", "0" and carries the warning; an unticked one
  // reads "No", "0" without it.
  const items = equipmentsData.map((item): Detail => ({
    label: item.name,
    value: [item.available ? 'Yes' : 'No', `${item.quantity || 0}`],
    warning: lacksQuantity(item) ? 'Quantity missing' : undefined,
  }));
  // Built in any case, but listed below only if there are photos or a needed one is missing.
  const proof: Detail = {
    label: 'Photos',
    title: name,
    photos: images.map(({ url }) => url),
    alwaysVisible: true,
    warning: lacksPhoto(segment) ? 'Missing' : undefined,
  };
  return {
    heading: name,
    summary: hasAvailable(segment) ? availableIn(segment) : 'Nothing available',
    details: [
      ...(items.length ? [{ label: 'Equipment', value: ['Avail', 'Qty'] }] : []),
      ...items,
      ...(remark ? [{ label: remark }] : []),
      ...(images.length || proof.warning ? [proof] : []),
    ],
  };
}
