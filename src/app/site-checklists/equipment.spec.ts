/*
 * Checks how equipment is judged at two moments: `missing` names what a form still lacks while it
 * is filled in, and `recordedSiteChecklist` turns a stored record into sections with summaries and
 * warnings. `item` and `poles` build the input for them.
 */
import { expect, test } from 'vitest';
import { warningsIn } from '../records/section';
import type { ScreenSegment, SsEquipmentItem } from './checklist';
import { missing } from './equipment';
import { recordedSiteChecklist } from './recorded-site-checklist';

const item = (name: string, available: boolean, quantity: number | string): SsEquipmentItem => ({
  name,
  available,
  quantity,
});
/**
 * This segment requires a photo and has none unless a case passes one.
 */
const poles = (items: SsEquipmentItem[], photos: string[] = []): ScreenSegment => ({
  name: 'Poles',
  image_required: true,
  equipmentsData: items,
  images: photos.map((url) => ({ url })),
});

const QUALIFIED = 'Agree that you are qualified to climb the pole';

// An unticked item doesn't count, whatever its quantity: 3 ladders that aren't available still
// leave nothing ticked. For ticked ones 0 and -1 are refused, 1.5 and the typed `1,5` pass, and
// `1,500` isn't accepted as a number. In the last row only the declaration is missing.
test.each<[isUndeclared: boolean, segments: ScreenSegment[], missing: string]>([
  [false, [], 'Tick what is available on site'],
  [false, [poles([item('Ladder', false, 3)], ['photo'])], 'Tick what is available on site'],
  [false, [poles([item('Ladder', true, 0)], ['photo'])], 'Poles - Ladder: how many?'],
  [false, [poles([item('Ladder', true, -1)], ['photo'])], 'Poles - Ladder: how many?'],
  [false, [poles([item('Ladder', true, 1)])], 'Poles - Photo needed'],
  [false, [poles([item('Ladder', true, 1.5)], ['photo'])], ''],
  [false, [poles([item('Ladder', true, '1,5')], ['photo'])], ''],
  [false, [poles([item('Ladder', true, '1,500')], ['photo'])], 'Poles - Ladder: enter a number'],
  // A segment needs no photo while none of its equipment is available.
  [false, [poles([]), { name: 'Tools', equipmentsData: [item('Rope', true, 1)] }], ''],
  [true, [poles([item('Ladder', true, 1)], ['photo'])], QUALIFIED],
])('without the declaration: %s, for %j, reports "%s"', (isUndeclared, segments, expected) => {
  // `missing` returns nothing for a complete form, which the table writes as an empty text.
  expect(missing(segments, isUndeclared)?.text ?? '').toBe(expected);
});

test('summarises what is available and missing in each segment, even if the record is incomplete', () => {
  // The destructuring relies on the order of the sections: the review, the details, then one for
  // each segment.
  const [review, details, ...segments] = recordedSiteChecklist({
    _id: 'c1',
    checklist_status: 'SUBMITTED',
    checklist_type: '2',
    checklist_details: null,
    review_comment: 'One rope is too few',
    checklist_segment: [
      { name: 'Poles', image_required: true, equipment: [item('Ladder', true, 2), item('Rope', true, 0)] },
      { name: 'Tools', equipment: null, image_urls: ['an empty box'] },
    ],
  });
  expect(review.details).toEqual([{ label: 'One rope is too few' }]);
  expect(details.details[0]).toEqual({ label: 'Type', lines: ['SSKA'] });
  // The rope is available with quantity 0, so it is named without a number.
  expect(segments.map(({ summary }) => summary)).toEqual(['2 Ladder, Rope', 'Nothing available']);
  const warnings = segments.map(({ details }) => details.flatMap(({ warning }) => warning ?? []));
  // The rope lacks its quantity and `Poles` its required photo. `Tools` gets no warning although
  // it is empty, because `Poles` has something available.
  expect(warnings).toEqual([['Quantity missing', 'Missing'], []]);
});

test('warns that nothing is available only if that is true of all segments', () => {
  // Gives each item a segment of its own, so two items test two segments.
  const warnings = (...items: SsEquipmentItem[]) =>
    warningsIn(
      recordedSiteChecklist({
        _id: 'c1',
        checklist_status: 'SUBMITTED',
        checklist_segment: items.map((item) => ({ name: item.name, equipment: [item] })),
      }),
    );
  expect(warnings(item('Ladder', false, 0), item('Rope', true, 1))).toEqual([]);
  // The rope's quantity of 1 doesn't help, since it isn't available. One warning stands for both
  // segments.
  expect(warnings(item('Ladder', false, 0), item('Rope', false, 1))).toEqual([
    'Equipment: Nothing available',
  ]);
});
