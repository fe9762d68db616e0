import { ORDER_NUMBER } from '../orders/project-number';
import { presentIn, textsIn } from '../people/person';
import type { Detail, Section } from '../records/section';
import { type SsChecklistRecord, type SsChecklistSegment, typeName } from './checklist';
import { availableIn, hasAvailable, itemsOf, lacksPhoto, lacksQuantity, photosOf } from './equipment';

/** What a checklist says, for who reads it or decides on it. Each segment tells in a line what it holds and lacks. */
export function recordedSiteChecklist(record: SsChecklistRecord): Section[] {
  const segments = presentIn(record.checklist_segment).map(recordedSegment);
  const nothing = { heading: 'Equipment', details: [{ label: 'Nothing listed yet' }] };
  return [...recordedReview(record), recordedDetails(record), ...(segments.length ? segments : [nothing])];
}

/** What the Supervisor has said about it so far. */
export function recordedReview({ review_comment }: SsChecklistRecord): Section[] {
  const comments = textsIn(review_comment);
  return comments.length ? [{ heading: 'Comments', details: comments.map((label) => ({ label })) }] : [];
}

/** For which work it is, and who does that. */
export function recordedDetails(record: SsChecklistRecord): Section {
  const { order_number_category, checklist_title, type_work } = record.checklist_details ?? {};
  const fact = (label: string, value = ''): Detail => ({ label, lines: [value] });
  const team = (label: string, members: SsChecklistRecord['onsite_team_members']): Detail[] =>
    members
      ? [{ label, lines: presentIn(members).map(({ full_name }) => (full_name ?? '').toUpperCase()) }]
      : [];
  const names = [...presentIn(record.registered_team_members), ...presentIn(record.onsite_team_members)];
  return {
    heading: 'Details',
    summary:
      [type_work, ...names.map(({ full_name }) => full_name)].filter(Boolean).join(', ') ||
      'Nothing saved yet',
    details: [
      fact('Type', typeName(record.checklist_type)),
      ...(order_number_category ? [fact('Project Category', order_number_category)] : []),
      fact(ORDER_NUMBER, checklist_title),
      ...(type_work ? [fact('Type of Work', type_work)] : []),
      ...team('Registered Field Team', record.registered_team_members),
      ...team('On-site Field Team', record.onsite_team_members),
    ],
  };
}

function recordedSegment(segment: SsChecklistSegment): Section {
  const { name, remark, image_required } = segment;
  const photos = photosOf(segment);
  const equipmentsData = itemsOf(segment);
  const answered = { equipmentsData, image_required, photos: photos.length };
  const isEmpty = !hasAvailable(answered);
  const items = equipmentsData.map((item): Detail => ({
    label: item.name,
    value: [item.available ? 'Yes' : 'No', `${item.quantity || 0}`],
    warning: lacksQuantity(item) ? 'Quantity missing' : undefined,
  }));
  const proof: Detail = {
    label: 'Photos',
    title: name,
    photos,
    inSight: true,
    warning: lacksPhoto(answered) ? 'None, though needed' : undefined,
  };
  return {
    heading: name,
    summary: availableIn(answered),
    details: [
      ...(isEmpty ? [{ label: name, warning: 'Nothing available' }] : []),
      ...(items.length ? [{ label: 'Equipment', value: ['Avail', 'Qty'] }] : []),
      ...items,
      ...(remark ? [{ label: remark }] : []),
      ...(photos.length || proof.warning ? [proof] : []),
    ],
  };
}
